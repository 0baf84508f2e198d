#include "Classes/UI/Arena/CrossRealmLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Arena/CrossRealmRankLayer.h"
#include "Classes/UI/Arena/SeasonTables.h"

namespace Halvorn {
namespace {

using Data::g_arena;
using Data::g_battle;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t title = 1476, stillFighting = 1477, notJoined = 1498, rank = 1500, allTaken = 1509, notOpen = 1511,
                   signingUp = 1520, day = 1521, notYet = 1522, noneLeft = 1523, sure = 1526, noOther = 1531,
                   closed = 1532, otherOpponent = 1586;
}

bool isOpen() { return g_arena.PVPInfo.open != 0; }
bool hasJoined() { return g_arena.PVPInfo.joined != 0; }
bool isSigningUp() { return g_arena.PVPInfo.phase <= 1; }
bool isDuelDue() { return g_battle.queue.isDue<Data::SeasonDuel>(); }
bool canFight() { return isOpen() && hasJoined() && !isSigningUp(); }

}  // namespace

CCrossRealmLayer* g_pCrossRealmLayer = nullptr;

void CCrossRealmLayer::open() {
  if (!g_pCrossRealmLayer) openPopup<CCrossRealmLayer>();
}

CCrossRealmLayer::CCrossRealmLayer() : globalPointer_(g_pCrossRealmLayer, this) {
  onClick("OnBtn_HonourShop_Click", [this](engine::Node*) { ask(85, Wait::SpinnerAtOnce); });
  onClick("OnBtn_NumberOne_Click", &CCrossRealmLayer::OnBtn_NumberOne_Click);
  onClick("OnBtn_SighUp_Click", &CCrossRealmLayer::OnBtn_SighUp_Click);
  onClick("OnBtn_RefreshRole_Click", &CCrossRealmLayer::OnBtn_RefreshRole_Click);
  onClick("OnBtn_BFight_Click", &CCrossRealmLayer::OnBtn_BFight_Click);
  onClick("OnBtn_FightLog_Click", &CCrossRealmLayer::OnBtn_FightLog_Click);
}

void CCrossRealmLayer::onNodeLoaded() {
  const Data::CHero* lead = Data::g_player.GetHeroFromDisplayList(0);
  const auto figure = lead ? heroFigure(lead->GetIconId(), Data::g_skills.pReincarnationInfo.level) : nullptr;
  if (figure) me->addChild(figure);
}

void CCrossRealmLayer::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->HideRoleInfoLayer();
  Game::g_RootScene->ShowPageBars(texts::title, 0);
}

void CCrossRealmLayer::onExit() {
  Game::g_RootScene->HideMainTopLayerX();
  CGameLayer::onExit();
}

// While a duel is shown the answer would give away its end.
void CCrossRealmLayer::requestData() {
  if (!g_battle.queue.isFighting<Data::SeasonDuel>()) Request(2, 81).Send(Wait::SpinnerAfterSecond);
}

void CCrossRealmLayer::updateLayer() {
  const GameNet::SeasonStatus& season = g_arena.PVPInfo;
  m_pBtnSignUp->setVisible(!isOpen() || !hasJoined());
  m_pBtnBeginFight->setVisible(isOpen() && hasJoined());
  if (!isOpen()) {
    setText(m_plbTimes, texts::closed, +season.days);
  } else if (season.phase == 1) {
    setText(m_plbTimes, texts::signingUp, +season.phase);
  } else {
    setText(m_plbTimes, texts::day, season.days + 1);
  }
  place->setVisible(isOpen() && hasJoined());
  rules->setVisible(!isOpen() || !hasJoined());
  if (isOpen() && hasJoined()) {
    showPlace();
  } else {
    setText(m_pTheGrade, texts::notJoined);
  }
  m_lbLeftTimes->setText(std::to_string(canFight() ? +season.fightsLeft : 0));
}

void CCrossRealmLayer::showPlace() {
  const GameNet::SeasonStatus& season = g_arena.PVPInfo;
  m_pTheGrade->setText(seasonGroupName(season.group) + "." + seasonGradeName(season.group, season.score));
  setText(m_plbCurrentRank, texts::rank, +season.rank);
  m_plbScore->setText(std::to_string(+season.score));
  showLevelReward();
}

void CCrossRealmLayer::showLevelReward() {
  const VM::ExcelRow* next = nextScoreReward(g_arena.PVPInfo.group, g_arena.PVPInfo.scoreRewards);
  const auto show = [&](const engine::Ref<engine::Node>& holder, const std::string& item) {
    if (!next) return showThing(holder, {});
    showThing(holder, {.kind = next->QueryInt(item + "Type"),
                       .id = next->QueryInt(item + "ID"),
                       .count = next->QueryInt(item + "Count")});
  };
  setShown(nextGift, next);
  show(gift0, "item1");
  show(gift1, "item2");
  m_pGift->setText(next ? formatText("%s(%d)", next->QueryString("name"), next->QueryInt("score"))
                        : GameString(texts::allTaken));
}

// --- Buttons ---

void CCrossRealmLayer::ask(uint8_t subId, Wait wait) {
  if (isWaitingForReply()) return;
  playClickSound();
  Request(2, subId).Send(wait);
}

void CCrossRealmLayer::OnBtn_NumberOne_Click() {
  playClickSound();
  openPopup<CCrossRealmRankLayer>();
}

void CCrossRealmLayer::OnBtn_SighUp_Click() {
  if (isOpen() && !hasJoined()) {
    ask(82);
    return ignoreRepeatedTaps();  // the first duel begins at the same place
  }
  playClickSound();
  showTip(texts::notOpen);
}

void CCrossRealmLayer::OnBtn_RefreshRole_Click() {
  playClickSound();
  if (!canFight()) return showTip(texts::noOther);
  if (isDuelDue()) return showTip(texts::stillFighting);
  showConfirmationBox({.text = gameText(texts::sure, +g_arena.PVPInfo.refreshCost),
                       .title = GameString(texts::otherOpponent),
                       .yes = [] { Request(2, 83).Send(Wait::SpinnerAfterSecond); }});
}

void CCrossRealmLayer::OnBtn_BFight_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (g_arena.PVPInfo.fightsLeft == 0) return showTip(texts::noneLeft);
  if (isDuelDue()) return showTip(texts::stillFighting);
  if (!canFight()) return showTip(texts::notYet);
  Request(2, 84, 1).U8(0).Send(Wait::SpinnerAfterSecond);
}

void CCrossRealmLayer::OnBtn_FightLog_Click() {
  if (canFight()) return ask(87);
  playClickSound();
  showTip(isOpen() ? texts::notYet : texts::notOpen);
}

}  // namespace Halvorn
