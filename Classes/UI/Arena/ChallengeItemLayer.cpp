#include "Classes/UI/Arena/ChallengeItemLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/RankPlace.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/ChallengeLayer.h"
#include "Classes/UI/Arena/GuidedDuel.h"
#include "Classes/UI/Arena/SeasonTables.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

using Data::g_arena;
using Data::g_player;
using GameNet::Request, GameNet::Wait;

constexpr uint32_t kThatIsYou = 1428;

void showPlayerHead(const engine::Ref<engine::Node>& holder, int icon, int reincarnation, uint32_t roleId) {
  showHead(holder, {.icon = icon, .reincarnation = reincarnation});
  showTitleGlow(holder, roleId);
}

}  // namespace

// --- The list ---

engine::Ref<CChallengeListTableView> CChallengeListTableView::createAt(const engine::Ref<engine::Node>& placeholder,
                                                                       PlayerList list) {
  auto table = engine::make<CChallengeListTableView>(placeholder->size(), list);
  table->addAt(placeholder);
  return table;
}

CChallengeListTableView::CChallengeListTableView(engine::Size window, PlayerList list)
    : RowList(window,
              [list](int index) -> engine::Ref<engine::Node> {
                const auto row = createFromLayout<CChallengeItemLayer>("layout/ywd/YwdItemLayer.layout");
                const auto at = static_cast<size_t>(index);
                if (list == PlayerList::Opponents) row->showOpponent(g_arena.RankPlayerArray[at]);
                if (list == PlayerList::Best) row->showBest(g_arena.FrontRankPlayerArray[at]);
                if (list == PlayerList::Season) row->showOfSeason(g_arena.CrossRankPlayerArray[at]);
                return row;
              }),
      list_(list) {}

void CChallengeListTableView::updateItems() {
  setCount(static_cast<int>(list_ == PlayerList::Opponents ? g_arena.RankPlayerArray.size()
                            : list_ == PlayerList::Best    ? g_arena.FrontRankPlayerArray.size()
                                                           : g_arena.CrossRankPlayerArray.size()));
}

void CChallengeListTableView::showOwn() {
  const auto own = std::ranges::find(g_arena.RankPlayerArray, g_player.roleId, &GameNet::_t_SRankInfo::roleId);
  if (own == g_arena.RankPlayerArray.end()) return;
  table().setOffset({0, -table().cellPosition(static_cast<int>(own - g_arena.RankPlayerArray.begin())).y});
}

// --- A player ---

CChallengeItemLayer::CChallengeItemLayer() {
  onClick("OnBtn_Click", &CChallengeItemLayer::OnBtn_Click);
  onClick("OnInfo_Click", &CChallengeItemLayer::OnInfo_Click);
}

void CChallengeItemLayer::showGround(uint32_t roleId) { own->setVisible(roleId == g_player.roleId); }

void CChallengeItemLayer::showOpponent(const GameNet::_t_SRankInfo& player) {
  opponent_ = player;
  askDetails_ = [id = player.roleId] { Request(2, 38, 5).U8(1).U32(id).Send(Wait::SpinnerAfterSecond); };
  ranked->setVisible(false);
  showGround(player.roleId);
  showPlayerHead(m_pNodeNew, player.icon, player.reincarnation, player.roleId);
  m_pNameNew->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pNameNew, 172);
  m_pLevelNew->setText(formatText("Lv.%d", +player.level));
  m_pRank->setText(std::to_string(player.rank));
  m_pZhanliNew->setText(std::to_string(player.combatPower));
  showRankAward(static_cast<uint32_t>(player.rank), awardIcons_, awards_);
  const bool isOwn = player.roleId == g_player.roleId;
  m_pBtn->setVisible(!isOwn);
  thatIsYou->setVisible(isOwn);
}

void CChallengeItemLayer::showBest(const GameNet::_t_SRankInfo& player) {
  askDetails_ = [id = player.roleId] { Request(2, 38, 5).U8(1).U32(id).Send(Wait::SpinnerAfterSecond); };
  m_ChallengeRankLayer->setVisible(false);
  showGround(player.roleId);
  showPlayerHead(m_pNode, player.icon, player.reincarnation, player.roleId);
  m_pName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pName, 216);
  m_pLevel->setText(formatText("Lv.%d", +player.level));
  showRank(m_pSpriteRank, m_pBmfRank, player.rank);
  m_pZhanli->setText(std::to_string(player.combatPower));
  m_pSign->setText(GameNet::textOf(player.signature));
}

void CChallengeItemLayer::showOfSeason(const GameNet::_PVPRankInfo& player) {
  askDetails_ = [player] {
    Data::g_people.DetailPlayerInfo.reincarnation = player.reincarnation;
    Request(2, 95, 12).I32(player.serverId).I32(player.group).I32(player.roleId).Send(Wait::SpinnerAfterSecond);
  };
  // Ids count by server: somebody else's may be the player's own.
  const bool isOfThisServer = player.serverId == GameNet::g_lastServerInfo.number;
  const uint32_t roleId = isOfThisServer ? static_cast<uint32_t>(player.roleId) : 0;
  m_ChallengeRankLayer->setVisible(false);
  showGround(roleId);
  showPlayerHead(m_pNode, player.icon, player.reincarnation, roleId);
  m_pName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pName, 216);
  m_pLevel->setText(formatText("Lv.%d", +player.level));
  showRank(m_pSpriteRank, m_pBmfRank, player.rank);
  m_pZhanli->setText(std::to_string(player.combatPower));
  const bool hasGroup = player.group >= 1 && player.group <= 5;
  m_plbCrossParty->setText(hasGroup ? seasonGroupName(player.group) : "");
  const auto server =
      std::ranges::find_if(GameNet::g_gsServerList, [&](const auto& known) { return known.number == player.serverId; });
  if (server != GameNet::g_gsServerList.end()) m_plbServer->setText(GameNet::textOf(server->name));
}

void CChallengeItemLayer::OnBtn_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (opponent_.roleId == g_player.roleId) return showTip(kThatIsYou);
  if (isGuidedDuelDue()) return beginGuidedDuel();
  if (g_player.energy <= 0) {
    if (auto* page = findOpenScreen<CChallengeLayer>()) page->OnBtn_BuyTime_Click();
    return;
  }
  Data::g_battle.queue.add(Data::ArenaChallenge{opponent_});
  Game::OpenInterface(Page::Battle);
}

void CChallengeItemLayer::OnInfo_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (askDetails_) askDetails_();
}

// --- What other screens show of players, too ---

bool showRankAward(uint32_t rank, const Parts<engine::Sprite, 3>& icons, const Parts<engine::Label, 3>& amounts) {
  for (size_t i = 0; i < icons.size(); ++i) {
    icons[i]->setVisible(false);
    amounts[i]->setVisible(false);
  }
  const SRankAward* award = tables().rankAwardData.GetRankAwardData(rank);
  if (!award) return false;
  const std::pair<const char*, int32_t> monies[]{{"texture/picture/pic_tubiao_rongyu_xiao.png", award->honour},
                                                 {"texture/kit/silver.png", award->silver},
                                                 {"texture/kit/ingots.png", award->ingots}};
  size_t shown = 0;
  for (const auto& [picture, amount] : monies) {
    if (amount == 0) continue;
    icons[shown]->setPicture(picture);
    icons[shown]->setVisible(true);
    amounts[shown]->setVisible(true);
    amounts[shown]->setText(formatText("*%d", amount));
    ++shown;
  }
  return shown > 0;
}

void showTitleGlow(const engine::Ref<engine::Node>& head, uint32_t roleId) {
  constexpr int kTag = 2002, kGlows = 1;
  head->removeChildByTag(kTag);
  if (roleId != 0 && g_arena.specialTitleOf(roleId) == kGlows) {
    UIExt::addGlow(*head, ActionFactory::Instance->divineGlow, kTag);
  }
}

}  // namespace Halvorn
