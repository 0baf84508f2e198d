#include <algorithm>
#include <utility>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Opponents.h"
#include "Classes/UI/Arena/ChallengeLayer.h"

// Replies of the arena, in which the players of one server compete for ranks: a part of main id 10.
namespace Halvorn::GameNet {

using Data::g_arena;
using Data::g_player;

namespace {

// --- The player's rank and his opponents ---

void setPlayerRank(const _SPlayerRankInfo& rankInfo) {
  const bool hasRankChanged = rankInfo.rank != g_arena.playerRankInfo.rank;
  g_arena.playerRankInfo = rankInfo;
  g_player.rank = static_cast<int32_t>(rankInfo.rank);

  // The client keeps the ranking of the best players until the player's own rank changes. Screens request the ranking
  // again if it is empty.
  if (hasRankChanged) g_arena.FrontRankPlayerArray.clear();
}

// Replaces the list of opponents by the new list, once the last part of the new list has arrived.
void replaceOpponents() {
  const auto newOpponents = std::exchange(g_arena.arrivingOpponents, {});
  const auto formerOpponents = std::exchange(g_arena.RankPlayerArray, newOpponents);
  const auto haveSameRole = [](const _t_SRankInfo& a, const _t_SRankInfo& b) { return a.roleId == b.roleId; };
  const bool areSame = std::ranges::equal(formerOpponents, newOpponents, haveSameRole);

  // If the arena is open, the player may be tapping an opponent repeatedly. The next of these quick taps must not
  // challenge the new opponent at the same place, whom the player hasn't seen yet.
  if (!areSame && findOpenScreen<CChallengeLayer>()) ignoreRepeatedTaps();
}

// Handles the player's rank and the opponents whom he can challenge, which arrive in one message or several. Only the
// first message contains the rank, and only the first one has a request context.
void Recv_NET_GS_RANK_DATA(Net::Reader& in) {
  const bool isFirstMessage = in.U8() == 1;
  const bool isLastMessage = in.U8() == 1;
  const uint8_t count = in.U8();

  if (isFirstMessage) {
    g_arena.isOpening = findRequestContext<Data::OpensArena>() && !isReplyLate();
    setPlayerRank(in.Read<_SPlayerRankInfo>());
    g_arena.arrivingOpponents.clear();
  }
  for (const _t_SRankInfo& opponent : in.Records<_t_SRankInfo>(count)) {
    g_arena.arrivingOpponents.push_back(opponent);
  }
  if (!isLastMessage) return;

  replaceOpponents();
  const bool isOpening = std::exchange(g_arena.isOpening, false);
  if (isOpening) Game::OpenInterface(Page::Arena);
}

// --- Rewards for the player's rank ---
//
// A reward consists either of objects or of currencies. Objects arrive in a drop message, before the message about the
// reward. The reward popup shows g_player.rewardDrops (objects) and ChallengeRewardVector (currencies).

// Flags of _SPlayerRankInfo::awards: the rewards that the player can claim.
enum ClaimableReward : uint8_t { Currencies = 1, Objects = 2 };

// Handles a change of the rewards that the player can claim.
void Recv_NET_GS_RANK_UPDATE_AWARD(Net::Reader& in) { g_arena.playerRankInfo.awards = in.U8(); }

// Reads the new balance of a currency, and stores the change for the reward popup.
void readBalance(Net::Reader& in, uint32_t& balance, Thing::Kind currency) {
  const uint32_t newBalance = in.U32();
  const int64_t change = int64_t{newBalance} - balance;
  if (change != 0) Data::g_drops.ChallengeRewardVector.push_back({currency, change});
  balance = newBalance;
}

// Returns whether the last drop message has given the player anything.
bool hasDroppedObjects() {
  const Data::DropState& drops = Data::g_drops;
  return !drops.DropHero.empty() || !drops.DropItem.empty() || !drops.DropSkill.empty() || !drops.DropEquip.empty();
}

// Handles the reply after the player has claimed a reward. The message contains the new balances of the currencies.
void Recv_NET_GS_RANK_AWARD(Net::Reader& in) {
  constexpr uint32_t kClaimedText = 247;
  Data::g_drops.ChallengeRewardVector.clear();
  readBalance(in, g_player.honour, Thing::Honour);
  readBalance(in, g_player.silver, Thing::Silver);
  readBalance(in, g_player.ingots, Thing::Ingots);
  showTip(kClaimedText);

  // The message doesn't say which reward the player has claimed. If he could claim both, the client assumes that he has
  // claimed the one with objects.
  uint8_t& claimable = g_arena.playerRankInfo.awards;
  if (claimable & Objects) {
    claimable = static_cast<uint8_t>(claimable & ~Objects);
    if (hasDroppedObjects()) Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
  } else if (claimable & Currencies) {
    claimable = static_cast<uint8_t>(claimable & ~Currencies);
    g_player.rewardDrops.clear();  // objects from another reward
    Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
  }
}

// --- Duels ---

// Handles the announcement of a duel: the opponent's heroes become the second team. The record of the duel follows in
// another message.
void Recv_NET_GS_RANK_CHALLENGE(Net::Reader& in) {
  g_arena.RankPlayerInfo = in.Read<_t_SRankInfo>();
  Data::g_battle.mPVPBattleType = Data::BattleState::InArena;

  for (size_t index = 0; index < std::size(g_arena.RankPlayerInfo.heroes); ++index) {
    const _SRankHero& hero = g_arena.RankPlayerInfo.heroes[index];
    if (hero.id == 0) break;  // end of the list
    const auto life = static_cast<int32_t>(hero.life);
    setSecondTeamUnit(index, {.id = hero.id, .life = life, .maxLife = life});
  }
}

}  // namespace

void registerArena(MessageTable& table) {
  constexpr uint8_t kRequestOpponents = 1;  // its reply has sub id 2

  table.Register(2, Recv_NET_GS_RANK_DATA, {kRequestOpponents});
  table.Register(3, Recv_NET_GS_RANK_AWARD);
  table.Register(5, Recv_NET_GS_RANK_UPDATE_AWARD);
  table.Register(6, Recv_NET_GS_RANK_CHALLENGE);
}

}  // namespace Halvorn::GameNet
