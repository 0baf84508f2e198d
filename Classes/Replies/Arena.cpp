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

namespace Halvorn::GameNet {

using Data::g_arena;
using Data::g_player;

namespace {

constexpr uint32_t kAwarded = 247;

enum Award : uint8_t { MoneyWaits = 1, DropsWait = 2 };

// The player's place and the opponents, in as many packets as they take.
void Recv_NET_GS_RANK_DATA(Net::Reader& in) {
  const bool isFirst = in.U8() == 1, isLast = in.U8() == 1;
  const uint8_t count = in.U8();
  if (isFirst) {
    g_arena.isOpening = findRequestContext<Data::OpensArena>() && !isReplyLate();
    const uint32_t formerRank = g_arena.playerRankInfo.rank;
    g_arena.playerRankInfo = in.Read<_SPlayerRankInfo>();
    g_player.rank = static_cast<int32_t>(g_arena.playerRankInfo.rank);
    // The rank list is kept until the player's own place changes.
    if (g_arena.playerRankInfo.rank != formerRank) g_arena.FrontRankPlayerArray.clear();
    g_arena.arrivingOpponents.clear();
  }
  for (const _t_SRankInfo& opponent : in.Records<_t_SRankInfo>(count)) {
    g_arena.arrivingOpponents.push_back(opponent);
  }
  if (!isLast) return;
  const auto former = std::exchange(g_arena.RankPlayerArray, std::exchange(g_arena.arrivingOpponents, {}));
  const bool areOthers =
      !std::ranges::equal(former, g_arena.RankPlayerArray, {}, &_t_SRankInfo::roleId, &_t_SRankInfo::roleId);
  if (areOthers && findOpenScreen<CChallengeLayer>()) ignoreRepeatedTaps();  // who taps at once hasn't seen them
  if (std::exchange(g_arena.isOpening, false)) Game::OpenInterface(Page::Arena);
}

bool hasDrops() {
  const Data::DropState& drops = Data::g_drops;
  return !drops.DropHero.empty() || !drops.DropItem.empty() || !drops.DropSkill.empty() || !drops.DropEquip.empty();
}

// What the player's place has brought.
void Recv_NET_GS_RANK_AWARD(Net::Reader& in) {
  Data::g_drops.ChallengeRewardVector.clear();
  const auto take = [&](uint32_t& purse, Thing::Kind kind) {
    const uint32_t now = in.U32();
    if (now != purse) Data::g_drops.ChallengeRewardVector.push_back({kind, int64_t{now} - purse});
    purse = now;
  };
  take(g_player.honour, Thing::Honour);
  take(g_player.silver, Thing::Silver);
  take(g_player.ingots, Thing::Ingots);
  showTip(kAwarded);

  uint8_t& waiting = g_arena.playerRankInfo.awards;
  const uint8_t served = waiting & DropsWait ? DropsWait : waiting & MoneyWaits;
  if (!served) return;
  waiting = static_cast<uint8_t>(waiting & ~served);
  if (served == MoneyWaits) g_player.rewardDrops.clear();
  if (served == MoneyWaits || hasDrops()) Screens::openDialog(Screens::Dialog::ReceivedRewards);
}

void Recv_NET_GS_RANK_UPDATE_AWARD(Net::Reader& in) { g_arena.playerRankInfo.awards = in.U8(); }

// Whom the player is about to fight. His heroes are the other team of the battle.
void Recv_NET_GS_RANK_CHALLENGE(Net::Reader& in) {
  g_arena.RankPlayerInfo = in.Read<_t_SRankInfo>();
  Data::g_battle.mPVPBattleType = Data::BattleState::InArena;
  for (size_t place = 0; place < std::size(g_arena.RankPlayerInfo.heroes); ++place) {
    const _SRankHero& hero = g_arena.RankPlayerInfo.heroes[place];
    if (hero.id == 0) break;
    const auto life = static_cast<int32_t>(hero.life);
    setOpponent(place, {hero.id, life, life, 0, 0});
  }
}

}  // namespace

void registerArena(MessageTable& table) {
  table.Register(2, Recv_NET_GS_RANK_DATA, {1});
  table.Register(3, Recv_NET_GS_RANK_AWARD);
  table.Register(5, Recv_NET_GS_RANK_UPDATE_AWARD);
  table.Register(6, Recv_NET_GS_RANK_CHALLENGE);
}

}  // namespace Halvorn::GameNet
