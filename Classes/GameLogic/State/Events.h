#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"
#include "Classes/NetWork/Rewards.h"

namespace Halvorn::Data {

// A red packet of the activity centre: a gift of which many players grab a share. Its tiers say which players get how
// much, by their level, their combat power or their recharged ingots, or by their rank in one of these.
struct EventRedPacket {
  static constexpr uint32_t kUnknown = ~0u;

  // The id says what decides the player's tier: with 1 his level, with 3 his combat power, with 5 his recharged ingots.
  // With 2, 4 and 6, his rank by one of these values decides.
  uint32_t id = 0;
  bool grabbed = false;  // whether the player has his share

  // The player's level, combat power or recharged ingots, and his rank by this value.
  uint32_t amount = kUnknown;
  uint32_t rank = kUnknown;

  // Seconds until the event begins, and until it ends. Each is 0 once its time has come.
  uint32_t begins = 0;
  uint32_t ends = 0;
  // Seconds until players can grab shares, and until they no longer can. Each is 0 once its time has come.
  uint32_t opens = 0;
  uint32_t closes = 0;

  std::vector<GameNet::_t_hongbao_oper_data> tiers;

  // Returns whether the player's rank decides his tier, and not his amount.
  bool asksForRank() const { return id % 2 == 0; }
  // Returns the player's number that decides his tier, or kUnknown.
  uint32_t decidingValue() const { return asksForRank() ? rank : amount; }
  // Returns whether the player belongs to this tier.
  bool isFor(const GameNet::_t_hongbao_oper_data& tier) const {
    if (decidingValue() == kUnknown) return false;
    const bool isHighEnough = decidingValue() >= tier.lowest;
    const bool isLowEnough = tier.highest == 0 || decidingValue() <= tier.highest;
    return isHighEnough && isLowEnough;
  }
  // Returns the player's tier, or null. If tiers overlap, returns the last one.
  const GameNet::_t_hongbao_oper_data* ownTier() const {
    const GameNet::_t_hongbao_oper_data* found = nullptr;
    for (const GameNet::_t_hongbao_oper_data& tier : tiers) {
      if (isFor(tier)) found = &tier;
    }
    return found;
  }
};

// Request contexts: what the player claims or opens with a request. The client keeps these values until the reply
// arrives.
struct ClaimedTask {
  int32_t task;  // index in EventsState::finishCount
};
struct ClaimedChest {
  uint16_t chest;  // vitality chest, from 1
};
struct OpenedRedPacket {
  uint64_t uid;
};

// Events, daily tasks and invitations.
struct EventsState {
  // --- The first days

  // Each day of a player's first week has a bonus. These are the number of the day, 1 to 7, and the id of its bonus.
  // Both are 0 after the week.
  int32_t NewCharDays = 0;
  int32_t ServerBufId = 0;
  // Day and bonus of the player's first week as a VIP. There is no bonus if his VIP level is lower than the day.
  int32_t OpenVipDays = 0;
  int32_t OpenVipBufId = 0;

  // Gifts for the first seven days on which the player signs in: the number of these days so far, and the mask of the
  // claimed gifts (bit n for day n + 1).
  uint8_t crazyDays = 0;
  uint8_t crazyRewardFlag = 0;

  // --- Daily tasks and sign-ins

  // Values indexed by the number of the daily task - 1: how often the player has done it today, and whether he has
  // claimed its reward.
  std::array<int32_t, 21> finishCount{};
  std::array<uint8_t, 21> isReceiveReward{};
  // Whether the server has sent the list of daily tasks since the login.
  bool areTasksKnown = false;

  // Number of main-line tasks that the hub offers. Their ids are at the beginning of g_MainLineRewardID.
  uint8_t cMainLineRewardLen = 0;

  int32_t SignDays = 0;        // sign-ins this month
  bool IsSigned = false;       // whether today's sign-in is done
  uint8_t cDayOfMonth = 0;     // day of the last login reward
  bool CanEatChicken = false;  // whether a free meal is ready

  // --- Board events: offers and contests for a limited time

  // The open events, and when their list arrived, in seconds of engine::steadyClock() (0 before the first list).
  std::vector<GameNet::_SActivityConfigInfo> ActivityConfigArray;
  int64_t Activitysec = 0;

  // The treasure hunt: the player's state, the prizes of his last draw until a screen has shown them, and the best
  // players.
  GameNet::TreasureHuntInfo LotteryData{};
  std::vector<GameNet::_RewardBase> LotteryRewardArray;
  std::vector<GameNet::_SLotteryRankItem> LotteryRankItemArray;

  // Whether an event runs in which the first purchase of each recharge offer brings three times the ingots, and the
  // mask of the offers that the player has bought in it (bit n for offer n + 1).
  bool isTripleActOpen = false;
  int32_t iTripleChargeFlag = 0;

  // --- The wealth god

  GameNet::WealthGodInfo sMamonInfo{};
  // End of the cool-down, in seconds of engine::steadyClock().
  double wealthGodReadyAt = 0;

  // --- The world boss: a boss that all players of a server attack together

  // Whether the client can request the state of the boss, because the server has sent this state before.
  bool canSycBossTime = false;
  int32_t iBossId = 0;                // row of the world bosses' table
  int32_t iBossHuodongCountdown = 0;  // seconds until the boss appears
  int32_t iBossBattleCountdown = 0;   // seconds until the next attack
  int32_t iBossRemainHp = 0;          // the boss's life
  int32_t iBossInspireTimes = 0;      // bought damage bonuses
  std::string BossKillerName;

  // The last attack of any player. The name is empty after a screen has shown the attack.
  std::string BossHurtName;
  int32_t BossDamage = 0;

  // All attacks of the signed-in player together.
  int32_t BossMySumDamage = 0;
  int32_t BossMyBattleTimes = 0;  // number of attacks
  int32_t BossMyRank = 0;

  // The last attack of the signed-in player: its damage, and the points and the heraldry that he has received for it.
  int32_t BossMyDamage = 0;
  int32_t BossMyRealm = 0;
  int32_t BossMyHeraldry = 0;

  // Ranking of the attackers. The first record is the player who has killed the boss, and the second one the signed-in
  // player; each has role id 0 if there is no such player. The best players follow.
  std::vector<GameNet::_str_worldboss_info> vBossRank;
  // Whether the next ranking that arrives opens in a popup, because the player has asked for it.
  bool IsShowDamageRank = false;

  // --- Invitations: a new player can enter the invitation code of another player, and both are rewarded

  // The code that the player has entered, until the client has sent it.
  uint32_t inviteCode = 0;
  bool haveInviter = false;  // whether the player has entered a code

  // The highest level at which a player can enter a code, and the lowest level at which he can invite others.
  int32_t inviteLowerLevel = 0;
  int32_t inviteHigherLevel = 0;

  // Players whom the signed-in player has invited, sorted by level. In spite of its name, it has no inviters.
  std::vector<GameNet::_str_invitation_info> inviterList;
  std::vector<int32_t> InviterAwardStatus;  // ids of claimable rewards

  // --- Red packets of the activity centre

  std::vector<EventRedPacket> vHbActivity;
  // The players of each red packet, by its id. The signed-in player comes first.
  std::map<uint32_t, std::vector<GameNet::_str_redpackage_info>> mHongbaoRank;
};
inline EventsState g_events;

// Ingots of the daily VIP reward, indexed by VIP level.
inline constexpr std::array<int32_t, 21> awardInGotArry = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                                           120, 130, 150, 160, 170, 180, 200, 300, 400, 500};

}  // namespace Halvorn::Data
