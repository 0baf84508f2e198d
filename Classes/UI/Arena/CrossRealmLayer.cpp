#include "Classes/UI/Arena/CrossRealmLayer.h"

#include <string>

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

enum SeasonRequest : uint8_t {
  Status = 81,
  SignUp = 82,
  ChangeOpponent = 83,
  AnnounceDuel = 84,
  ListGoods = 85,
  ListReports = 87
};

namespace texts {
constexpr uint32_t title = 1476;
constexpr uint32_t seasonClosed = 1532, signUpPhase = 1520, dayOfSeason = 1521;
constexpr uint32_t notSignedUp = 1498, rank = 1500, allRewardsReceived = 1509;
constexpr uint32_t notOpenYet = 1511, duelsNotBegun = 1522, noDuelsLeft = 1523, duelIsPending = 1477;
constexpr uint32_t changeOpponent = 1586, sureToChange = 1526, cannotChange = 1531;
}  // namespace texts

constexpr uint32_t kSignUpPhase = 1;  // value of SeasonStatus::phase until the duels begin

bool isSeasonOpen() { return g_arena.PVPInfo.open != 0; }
bool takesPart() { return isSeasonOpen() && g_arena.PVPInfo.joined != 0; }

// Returns whether the duels of the season have begun and the player takes part.
bool canFight() {
  const bool haveDuelsBegun = g_arena.PVPInfo.phase > kSignUpPhase;
  return takesPart() && haveDuelsBegun;
}

// Returns whether a duel of the player is still in the queue of battles, or is being played back.
bool isDuelPending() { return g_battle.queue.isDue<Data::SeasonDuel>(); }

// Shows one of the two items of a reward, or nothing if `reward` is null. The item has three columns in the table,
// whose names begin with `columnPrefix`.
void showRewardItem(const engine::Ref<engine::Node>& holder, const VM::ExcelRow* reward,
                    const std::string& columnPrefix) {
  Thing item;
  if (reward) {
    item.kind = reward->QueryInt(columnPrefix + "Type");
    item.id = reward->QueryInt(columnPrefix + "ID");
    item.count = reward->QueryInt(columnPrefix + "Count");
  }
  showThing(holder, item);
}

}  // namespace

CCrossRealmLayer* g_pCrossRealmLayer = nullptr;

void CCrossRealmLayer::open() {
  if (!g_pCrossRealmLayer) openPopup<CCrossRealmLayer>();
}

CCrossRealmLayer::CCrossRealmLayer() : globalPointer_(g_pCrossRealmLayer, this) {
  onClick("OnBtn_HonourShop_Click", &CCrossRealmLayer::OnBtn_HonourShop_Click);
  onClick("OnBtn_NumberOne_Click", &CCrossRealmLayer::OnBtn_NumberOne_Click);
  onClick("OnBtn_SighUp_Click", &CCrossRealmLayer::OnBtn_SighUp_Click);
  onClick("OnBtn_RefreshRole_Click", &CCrossRealmLayer::OnBtn_RefreshRole_Click);
  onClick("OnBtn_BFight_Click", &CCrossRealmLayer::OnBtn_BFight_Click);
  onClick("OnBtn_FightLog_Click", &CCrossRealmLayer::OnBtn_FightLog_Click);
}

void CCrossRealmLayer::onNodeLoaded() {
  const Data::CHero* leadHero = Data::g_player.FindLeadHero();
  if (!leadHero) return;
  const auto figure = heroFigure(leadHero->GetIconId(), Data::g_skills.pReincarnationInfo.level);
  if (figure) me->addChild(figure);
}

void CCrossRealmLayer::onEnter() {
  constexpr int kHubTab = 0;
  CGameLayer::onEnter();
  Game::g_RootScene->HideRoleInfoLayer();  // the player's card
  Game::g_RootScene->ShowPageBars(texts::title, kHubTab);
}

void CCrossRealmLayer::onExit() {
  Game::g_RootScene->HideMainTopLayerX();  // the currency bar
  CGameLayer::onExit();
}

// Requests the state of the season. While a duel is played back, requests nothing, because the new score would reveal
// how the duel ends.
void CCrossRealmLayer::requestData() {
  const bool isPlayingDuel = g_battle.queue.isFighting<Data::SeasonDuel>();
  if (!isPlayingDuel) Request(2, Status).Send(Wait::SpinnerAfterSecond);
}

void CCrossRealmLayer::updateLayer() {
  showPhase();

  const uint32_t duelsLeft = canFight() ? g_arena.PVPInfo.fightsLeft : 0;
  m_lbLeftTimes->setText(std::to_string(duelsLeft));

  const bool isParticipant = takesPart();
  rules->setVisible(!isParticipant);
  m_pBtnSignUp->setVisible(!isParticipant);
  place->setVisible(isParticipant);
  m_pBtnBeginFight->setVisible(isParticipant);
  if (isParticipant) {
    showPlayerStatus();
  } else {
    setText(m_pTheGrade, texts::notSignedUp);
  }
}

void CCrossRealmLayer::showPhase() {
  const GameNet::SeasonStatus& season = g_arena.PVPInfo;
  if (!isSeasonOpen()) {
    const uint32_t daysUntilNextSeason = season.days;
    setText(m_plbTimes, texts::seasonClosed, daysUntilNextSeason);
  } else if (season.phase == kSignUpPhase) {
    setText(m_plbTimes, texts::signUpPhase, kSignUpPhase);  // the text contains the number of the phase
  } else {
    const uint32_t daysSinceBeginning = season.days;
    setText(m_plbTimes, texts::dayOfSeason, daysSinceBeginning + 1);
  }
}

void CCrossRealmLayer::showPlayerStatus() {
  const GameNet::SeasonStatus& season = g_arena.PVPInfo;
  const uint32_t rank = season.rank;
  m_pTheGrade->setText(seasonGroupName(season.group) + "." + seasonGradeName(season.group, season.score));
  setText(m_plbCurrentRank, texts::rank, rank);
  m_plbScore->setText(std::to_string(season.score));
  showNextReward();
}

void CCrossRealmLayer::showNextReward() {
  const int receivedRewards = g_arena.PVPInfo.scoreRewards;
  const VM::ExcelRow* reward = nextScoreReward(g_arena.PVPInfo.group, receivedRewards);
  nextGift->setVisible(reward != nullptr);
  showRewardItem(gift0, reward, "item1");
  showRewardItem(gift1, reward, "item2");
  if (reward) {
    m_pGift->setText(formatText("%s(%d)", reward->QueryString("name"), reward->QueryInt("score")));
  } else {
    setText(m_pGift, texts::allRewardsReceived);
  }
}

// --- Buttons ---

// Handles a tap on a button that only sends a request. The request has no body.
void CCrossRealmLayer::clickAndRequest(uint8_t subId, Wait wait) {
  if (isWaitingForReply()) return;
  playClickSound();
  Request(2, subId).Send(wait);
}

// Requests the goods of the season's shop. The reply opens the shop.
void CCrossRealmLayer::OnBtn_HonourShop_Click() { clickAndRequest(ListGoods, Wait::SpinnerAtOnce); }

// Opens the ranking.
void CCrossRealmLayer::OnBtn_NumberOne_Click() {
  playClickSound();
  openPopup<CCrossRealmRankLayer>();
}

// Signs the player up for the season.
void CCrossRealmLayer::OnBtn_SighUp_Click() {
  const bool canSignUp = isSeasonOpen() && !takesPart();  // participants don't see this button
  if (!canSignUp) {
    playClickSound();
    return showTip(texts::notOpenYet);
  }
  clickAndRequest(SignUp);
  ignoreRepeatedTaps();  // the button that begins a duel will be at the same place
}

// Asks the player whether he wants to pay for a weaker opponent.
void CCrossRealmLayer::OnBtn_RefreshRole_Click() {
  playClickSound();
  if (!canFight()) return showTip(texts::cannotChange);
  if (isDuelPending()) return showTip(texts::duelIsPending);
  showConfirmationBox({.text = gameText(texts::sureToChange, g_arena.PVPInfo.refreshCost),
                       .title = GameString(texts::changeOpponent),
                       .yes = [] { Request(2, ChangeOpponent).Send(Wait::SpinnerAfterSecond); }});
}

// Requests the announcement of the next duel. The reply opens a popup with the opponent.
void CCrossRealmLayer::OnBtn_BFight_Click() {
  constexpr uint8_t kOnlyAnnounce = 0;  // 1 would begin the announced duel
  if (isWaitingForReply()) return;
  playClickSound();
  if (g_arena.PVPInfo.fightsLeft == 0) return showTip(texts::noDuelsLeft);
  if (isDuelPending()) return showTip(texts::duelIsPending);
  if (!canFight()) return showTip(texts::duelsNotBegun);
  Request(2, AnnounceDuel, 1).U8(kOnlyAnnounce).Send(Wait::SpinnerAfterSecond);
}

// Requests the results of the player's last duels. The reply opens a popup with them.
void CCrossRealmLayer::OnBtn_FightLog_Click() {
  if (!canFight()) {
    playClickSound();
    return showTip(isSeasonOpen() ? texts::duelsNotBegun : texts::notOpenYet);
  }
  clickAndRequest(ListReports);
}

}  // namespace Halvorn
