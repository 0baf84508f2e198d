#include "Classes/UI/Arena/ChallengeItemLayer.h"

#include <algorithm>
#include <string>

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
#include "Classes/Requests/People.h"
#include "Classes/UI/Arena/ChallengeLayer.h"
#include "Classes/UI/Arena/GuidedDuel.h"
#include "Classes/UI/Arena/SeasonTables.h"

namespace Halvorn {
namespace {

using Data::g_arena;
using Data::g_player;

enum SeasonRequest : uint8_t { PlayerDetails = 95 };

bool isPlayerHimself(uint32_t roleId) { return roleId == g_player.roleId; }

void showPlayerHead(const engine::Ref<engine::Node>& holder, int icon, int reincarnation, uint32_t roleId) {
  showHead(holder, {.icon = icon, .reincarnation = reincarnation});
  showTitleGlow(holder, roleId);
}

size_t playerCount(PlayerList list) {
  switch (list) {
    case PlayerList::Opponents:
      return g_arena.RankPlayerArray.size();
    case PlayerList::Best:
      return g_arena.FrontRankPlayerArray.size();
    case PlayerList::Season:
      return g_arena.CrossRankPlayerArray.size();
  }
  return 0;
}

engine::Ref<engine::Node> makeRow(PlayerList list, size_t index) {
  const auto row = createFromLayout<CChallengeItemLayer>("layout/ywd/YwdItemLayer.layout");
  switch (list) {
    case PlayerList::Opponents:
      row->showOpponent(g_arena.RankPlayerArray[index]);
      break;
    case PlayerList::Best:
      row->showBest(g_arena.FrontRankPlayerArray[index]);
      break;
    case PlayerList::Season:
      row->showInSeasonRanking(g_arena.CrossRankPlayerArray[index]);
      break;
  }
  return row;
}

// Returns the name of a server, or an empty text if it isn't in the login server's list.
std::string serverName(int32_t number) {
  const auto& servers = GameNet::g_gsServerList;
  const auto server = std::ranges::find(servers, number, &GameNet::_SGameServerInfo::number);
  return server == servers.end() ? "" : GameNet::textOf(server->name);
}

}  // namespace

// --- The list ---

engine::Ref<CChallengeListTableView> CChallengeListTableView::createAt(const engine::Ref<engine::Node>& placeholder,
                                                                       PlayerList list) {
  auto view = engine::make<CChallengeListTableView>(placeholder->size(), list);
  view->addAt(placeholder);
  return view;
}

CChallengeListTableView::CChallengeListTableView(engine::Size window, PlayerList list)
    : RowList(window, [list](int index) { return makeRow(list, static_cast<size_t>(index)); }), list_(list) {}

void CChallengeListTableView::updateItems() { setCount(static_cast<int>(playerCount(list_))); }

void CChallengeListTableView::scrollToPlayer() {
  const auto& opponents = g_arena.RankPlayerArray;
  const auto player = std::ranges::find(opponents, g_player.roleId, &GameNet::_t_SRankInfo::roleId);
  if (player == opponents.end()) return;
  const int index = static_cast<int>(player - opponents.begin());
  table().setOffset({0, -table().cellPosition(index).y});
}

// --- A player ---

CChallengeItemLayer::CChallengeItemLayer() {
  onClick("OnBtn_Click", &CChallengeItemLayer::OnBtn_Click);
  onClick("OnInfo_Click", &CChallengeItemLayer::OnInfo_Click);
}

void CChallengeItemLayer::showOpponent(const GameNet::_t_SRankInfo& player) {
  constexpr float kNameWidth = 172;
  const uint32_t roleId = player.roleId;
  opponent_ = player;
  requestDetails_ = [roleId] { GameNet::requestPlayerDetails(roleId); };

  ranked->setVisible(false);
  own->setVisible(isPlayerHimself(roleId));
  showPlayerHead(m_pNodeNew, player.icon, player.reincarnation, roleId);
  m_pNameNew->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pNameNew, kNameWidth);
  m_pLevelNew->setText(formatText("Lv.%d", +player.level));
  m_pRank->setText(std::to_string(player.rank));
  m_pZhanliNew->setText(std::to_string(player.combatPower));
  showDailyReward(static_cast<uint32_t>(player.rank), rewardIcons_, rewardAmounts_);
  m_pBtn->setVisible(!isPlayerHimself(roleId));
  thatIsYou->setVisible(isPlayerHimself(roleId));
}

// Shows what both rankings have in common. `Player` is the record of one of them. `roleId` is 0 for a player of another
// server.
template <class Player>
void CChallengeItemLayer::showRankedPlayer(const Player& player, uint32_t roleId) {
  constexpr float kNameWidth = 216;
  m_ChallengeRankLayer->setVisible(false);
  own->setVisible(isPlayerHimself(roleId));
  showPlayerHead(m_pNode, player.icon, player.reincarnation, roleId);
  m_pName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pName, kNameWidth);
  m_pLevel->setText(formatText("Lv.%d", +player.level));
  showRank(m_pSpriteRank, m_pBmfRank, player.rank);
  m_pZhanli->setText(std::to_string(player.combatPower));
}

void CChallengeItemLayer::showBest(const GameNet::_t_SRankInfo& player) {
  const uint32_t roleId = player.roleId;
  requestDetails_ = [roleId] { GameNet::requestPlayerDetails(roleId); };
  showRankedPlayer(player, roleId);
  m_pSign->setText(GameNet::textOf(player.signature));
}

void CChallengeItemLayer::showInSeasonRanking(const GameNet::_PVPRankInfo& player) {
  requestDetails_ = [player] {
    // The reply doesn't contain the number of rebirths, and keeps this value.
    Data::g_people.DetailPlayerInfo.reincarnation = player.reincarnation;
    GameNet::Request(2, PlayerDetails, 12)
        .I32(player.serverId)
        .I32(player.group)
        .I32(player.roleId)
        .Send(GameNet::Wait::SpinnerAfterSecond);
  };

  // A player of another server can have the same role id as the player himself.
  constexpr uint32_t kOfOtherServer = 0;
  const bool isOfThisServer = player.serverId == GameNet::g_lastServerInfo.number;
  showRankedPlayer(player, isOfThisServer ? static_cast<uint32_t>(player.roleId) : kOfOtherServer);

  const bool hasGroup = player.group >= 1 && player.group <= kSeasonGroups;
  m_plbCrossParty->setText(hasGroup ? seasonGroupName(player.group) : "");
  m_plbServer->setText(serverName(player.serverId));
}

// Challenges the opponent. A new player first fights the guided duel. A player without attempts is offered new ones.
void CChallengeItemLayer::OnBtn_Click() {
  constexpr uint32_t kThatIsYou = 1428;
  if (isWaitingForReply()) return;
  playClickSound();
  if (isPlayerHimself(opponent_.roleId)) return showTip(kThatIsYou);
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
  if (requestDetails_) requestDetails_();
}

// --- Parts of a row that the arena's page also shows for the player himself ---

bool showDailyReward(uint32_t rank, const Parts<engine::Sprite, 3>& icons, const Parts<engine::Label, 3>& amounts) {
  for (size_t i = 0; i < icons.size(); ++i) {
    icons[i]->setVisible(false);
    amounts[i]->setVisible(false);
  }
  const SRankAward* reward = tables().rankAwardData.GetRankAwardData(rank);
  if (!reward) return false;

  struct Currency {
    const char* picture;
    int32_t amount;
  };
  const Currency currencies[]{{"texture/picture/pic_tubiao_rongyu_xiao.png", reward->honour},
                              {"texture/kit/silver.png", reward->silver},
                              {"texture/kit/ingots.png", reward->ingots}};
  size_t shownCount = 0;
  for (const auto& [picture, amount] : currencies) {
    if (amount == 0) continue;
    icons[shownCount]->setPicture(picture);
    icons[shownCount]->setVisible(true);
    amounts[shownCount]->setVisible(true);
    amounts[shownCount]->setText(formatText("*%d", amount));
    ++shownCount;
  }
  return shownCount > 0;
}

void showTitleGlow(const engine::Ref<engine::Node>& head, uint32_t roleId) {
  constexpr int kGlowTag = 2002;
  constexpr uint16_t kBestOfArena = 1;  // title id
  head->removeChildByTag(kGlowTag);
  const bool hasTitle = roleId != 0 && g_arena.specialTitleOf(roleId) == kBestOfArena;
  if (hasTitle) UIExt::addGlow(*head, ActionFactory::Instance->divineGlow, kGlowTag);
}

}  // namespace Halvorn
