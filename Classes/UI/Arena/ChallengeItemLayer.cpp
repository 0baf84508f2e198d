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

size_t playerCount(PlayerList list) {
  const bool isOfSeason = list == PlayerList::Season;
  return isOfSeason ? g_arena.CrossRankPlayerArray.size() : g_arena.RankPlayerArray.size();
}

engine::Ref<engine::Node> makeRow(PlayerList list, size_t index) {
  const auto row = createFromLayout<CChallengeItemLayer>("layout/ywd/YwdItemLayer.layout");
  if (list == PlayerList::Season) {
    row->showInSeasonRanking(g_arena.CrossRankPlayerArray[index]);
  } else {
    row->showOpponent(g_arena.RankPlayerArray[index]);
  }
  return row;
}

// Requests the lead hero of a player in the season's ranking.
void requestSeasonPlayer(const GameNet::_PVPRankInfo& player) {
  // The reply contains everything about the hero except for his number of rebirths. So this number is stored here, and
  // the handler of the reply doesn't change it.
  Data::g_people.DetailPlayerInfo.reincarnation = player.reincarnation;
  GameNet::Request(2, PlayerDetails, 12)
      .I32(player.serverId)
      .I32(player.group)
      .I32(player.roleId)
      .Send(GameNet::Wait::SpinnerAfterSecond);
}

// Returns the name of a server, or an empty text if it isn't in the login server's list.
std::string serverName(int32_t number) {
  const auto& servers = GameNet::g_gsServerList;
  const auto server = std::ranges::find_if(
      servers, [=](const GameNet::_SGameServerInfo& candidate) { return candidate.number == number; });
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
  const auto isPlayer = [](const GameNet::_t_SRankInfo& opponent) { return isPlayerHimself(opponent.roleId); };
  const auto player = std::ranges::find_if(opponents, isPlayer);
  if (player == opponents.end()) return;
  const int index = static_cast<int>(player - opponents.begin());
  const float bottomOfRow = table().cellPosition(index).y;
  table().setOffset({0, -bottomOfRow});  // the player's row is now the lowest one
}

// --- A row with a player ---

CChallengeItemLayer::CChallengeItemLayer() {
  onClick("OnBtn_Click", &CChallengeItemLayer::OnBtn_Click);
  onClick("OnInfo_Click", &CChallengeItemLayer::OnInfo_Click);
}

void CChallengeItemLayer::showOpponent(const GameNet::_t_SRankInfo& player) {
  constexpr float kNameWidth = 172;
  const uint32_t roleId = player.roleId;
  const bool isOwnRow = isPlayerHimself(roleId);
  opponent_ = player;
  requestDetails_ = [roleId] { GameNet::requestPlayerDetails(roleId); };

  ranked->setVisible(false);
  own->setVisible(isOwnRow);
  showPlayerHead(m_pNodeNew, {.icon = player.icon, .reincarnation = player.reincarnation}, roleId);
  m_pNameNew->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pNameNew, kNameWidth);
  m_pLevelNew->setText(formatText("Lv.%d", player.level));
  m_pRank->setText(std::to_string(player.rank));
  m_pZhanliNew->setText(std::to_string(player.combatPower));
  showDailyReward(static_cast<uint32_t>(player.rank), rewardIcons_, rewardAmounts_);
  m_pBtn->setVisible(!isOwnRow);  // the button that challenges the opponent
  thatIsYou->setVisible(isOwnRow);
}

// Shows what the rows of the arena's ranking and of the season's ranking have in common. `Player` is the type of the
// ranking's records. `roleId` is 0 for a player of another server.
template <class Player>
void CChallengeItemLayer::showRankedPlayer(const Player& player, uint32_t roleId) {
  constexpr float kNameWidth = 216;
  m_ChallengeRankLayer->setVisible(false);
  own->setVisible(isPlayerHimself(roleId));
  showPlayerHead(m_pNode, {.icon = player.icon, .reincarnation = player.reincarnation}, roleId);
  m_pName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pName, kNameWidth);
  m_pLevel->setText(formatText("Lv.%d", player.level));
  showRank(m_pSpriteRank, m_pBmfRank, player.rank);
  m_pZhanli->setText(std::to_string(player.combatPower));
}

void CChallengeItemLayer::showInArenaRanking(const GameNet::_t_SRankInfo& player) {
  const uint32_t roleId = player.roleId;
  requestDetails_ = [roleId] { GameNet::requestPlayerDetails(roleId); };
  showRankedPlayer(player, roleId);
  m_pSign->setText(GameNet::textOf(player.signature));
}

void CChallengeItemLayer::showInSeasonRanking(const GameNet::_PVPRankInfo& player) {
  requestDetails_ = [player] { requestSeasonPlayer(player); };

  // Players of different servers can have the same role id. So a player of another server gets the role id 0 here.
  // Otherwise, he could be taken for the signed-in player, for example.
  const bool isOfThisServer = player.serverId == GameNet::g_lastServerInfo.number;
  const uint32_t roleIdOnThisServer = isOfThisServer ? static_cast<uint32_t>(player.roleId) : 0;
  showRankedPlayer(player, roleIdOnThisServer);

  const bool hasGroup = player.group >= 1 && player.group <= kSeasonGroups;
  m_plbCrossParty->setText(hasGroup ? seasonGroupName(player.group) : "");
  m_plbServer->setText(serverName(player.serverId));
}

// Challenges the opponent. If the guided duel is due, begins the guided duel instead. If the player has no attempts
// left, asks whether he wants to buy some.
void CChallengeItemLayer::OnBtn_Click() {
  constexpr uint32_t kThatIsYou = 1428;
  if (isWaitingForReply()) return;
  playClickSound();
  if (isPlayerHimself(opponent_.roleId)) return showTip(kThatIsYou);
  if (isGuidedDuelDue()) return beginGuidedDuel();

  const int32_t attemptsLeft = g_player.energy;
  if (attemptsLeft <= 0) {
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

// --- Rewards and heads, shown by the rows and by the arena's page ---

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

void showPlayerHead(const engine::Ref<engine::Node>& holder, const HeroLook& leadHero, uint32_t roleId) {
  constexpr int kGlowTag = 2002;
  constexpr uint16_t kBestOfArena = 1;  // title id
  showHead(holder, leadHero);

  holder->removeChildByTag(kGlowTag);
  const bool isOfThisServer = roleId != 0;
  const bool isBestOfArena = isOfThisServer && g_arena.specialTitleOf(roleId) == kBestOfArena;
  if (isBestOfArena) UIExt::addGlow(*holder, ActionFactory::Instance->divineGlow, kGlowTag);
}

}  // namespace Halvorn
