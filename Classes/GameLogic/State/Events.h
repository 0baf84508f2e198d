#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"
#include "Classes/NetWork/Rewards.h"

namespace Halvorn::Data {

// A red packet of the activity centre. Players grab a share of it if one of their values is high enough: level, combat
// power or recharged ingots, or their rank in one of these.
struct EventRedPacket {
  static constexpr uint32_t kUnknown = ~0u;

  uint32_t id = 0;       // 1 level, 3 combat power, 5 recharges; 2, 4 and 6 the rank in them
  bool grabbed = false;  // the player has his share

  // The player's value, and his rank in it.
  uint32_t amount = kUnknown;
  uint32_t rank = kUnknown;

  // Seconds until the event begins and ends, and until its shares can be grabbed and no longer. 0 for what has passed.
  uint32_t begins = 0;
  uint32_t ends = 0;
  uint32_t opens = 0;
  uint32_t closes = 0;

  std::vector<GameNet::_t_hongbao_oper_data> tiers;

  bool asksForRank() const { return id % 2 == 0; }
  // Returns the number that decides the player's tier.
  uint32_t own() const { return asksForRank() ? rank : amount; }
  bool isFor(const GameNet::_t_hongbao_oper_data& tier) const {
    const bool isInRange = tier.lowest <= own() && (tier.highest == 0 || own() <= tier.highest);
    return own() != kUnknown && isInRange;
  }
  // Returns the player's tier (the last one, if there are several), or null.
  const GameNet::_t_hongbao_oper_data* ownTier() const {
    const GameNet::_t_hongbao_oper_data* found = nullptr;
    for (const GameNet::_t_hongbao_oper_data& tier : tiers) {
      if (isFor(tier)) found = &tier;
    }
    return found;
  }
};

// Request contexts: what the player claims or opens.
struct ClaimedTask {
  int32_t task;  // index in EventsState::finishCount
};
struct ClaimedChest {
  uint16_t chest;  // of vitality, from 1
};
struct OpenedRedPacket {
  uint64_t uid;
};

// Events, daily tasks and invitations.
struct EventsState {
  // --- The first days
  // Day of the player's first week, 1 to 7, and the id of that day's bonus. Both are 0 after the week.
  int32_t NewCharDays = 0;
  int32_t ServerBufId = 0;
  // The same for the first week as a VIP. The bonus is also 0 if the player's VIP level is lower than the day.
  int32_t OpenVipDays = 0;
  int32_t OpenVipBufId = 0;

  // Gifts for the first seven days on which the player signs in.
  uint8_t crazyDays = 0;        // days so far
  uint8_t crazyRewardFlag = 0;  // claimed gifts: bit n for day n + 1

  // --- Daily tasks and sign-ins
  std::array<int32_t, 21> finishCount{};      // times that each daily task was done today, by task - 1
  std::array<uint8_t, 21> isReceiveReward{};  // 1 if the task's reward is claimed, by task - 1
  bool areTasksKnown = false;                 // the server has sent the daily tasks since the login
  uint8_t cMainLineRewardLen = 0;             // number of main-line tasks at the front of g_MainLineRewardID
  int32_t SignDays = 0;                       // sign-ins this month
  bool IsSigned = false;                      // the player has signed in today
  uint8_t cDayOfMonth = 0;                    // day of the last login reward
  bool CanEatChicken = false;                 // a free meal is ready

  // --- Board events
  std::vector<GameNet::_SActivityConfigInfo> ActivityConfigArray;  // the events that are open
  int64_t Activitysec = 0;  // engine::steadyClock() when this list arrived; 0 before the first one

  GameNet::TreasureHuntInfo LotteryData{};                       // the player's state in the treasure hunt
  std::vector<GameNet::_RewardBase> LotteryRewardArray;          // prizes of the last draw, until they are shown
  std::vector<GameNet::_SLotteryRankItem> LotteryRankItemArray;  // the best players in the treasure hunt

  bool isTripleActOpen = false;   // each recharge offer pays three times once
  int32_t iTripleChargeFlag = 0;  // offers that have done so: bit n for offer n + 1

  // --- The wealth god
  GameNet::WealthGodInfo sMamonInfo{};
  double wealthGodReadyAt = 0;  // engine::steadyClock() at which the cool-down ends

  // --- The world boss
  bool canSycBossTime = false;        // the server has sent the boss's state once, and can be asked for it again
  int32_t iBossId = 0;                // row in the table of world bosses
  int32_t iBossHuodongCountdown = 0;  // seconds until the boss comes
  int32_t iBossBattleCountdown = 0;   // seconds until the player can attack again
  int32_t iBossRemainHp = 0;          // the boss's life
  int32_t iBossInspireTimes = 0;      // inspirations that the player has bought, each for more damage
  std::string BossKillerName;

  // The last attack of any player. The name is empty once the attack was shown.
  std::string BossHurtName;
  int32_t BossDamage = 0;

  // All attacks of the player together.
  int32_t BossMySumDamage = 0;
  int32_t BossMyBattleTimes = 0;  // number of attacks
  int32_t BossMyRank = 0;

  // The player's last attack: damage, and the realm points and heraldry that it has earned.
  int32_t BossMyDamage = 0;
  int32_t BossMyRealm = 0;
  int32_t BossMyHeraldry = 0;

  // The player who has killed the boss, then the signed-in player, then the best players. The first two have role id 0
  // if there is no such player.
  std::vector<GameNet::_str_worldboss_info> vBossRank;
  bool IsShowDamageRank = false;  // the player has asked for this ranking, so a new one opens its popup

  // --- Invitations
  uint32_t inviteCode = 0;        // code that the player has typed for his new role, until it is sent
  int32_t inviteLowerLevel = 0;   // highest level at which a player can still enter a code
  int32_t inviteHigherLevel = 0;  // lowest level at which a player can invite others
  bool haveInviter = false;       // the player has entered a code
  std::vector<GameNet::_str_invitation_info> inviterList;  // players whom this player has invited, by level
  std::vector<int32_t> InviterAwardStatus;                 // ids of the rewards that can be claimed

  // --- Red packets of the activity centre
  std::vector<EventRedPacket> vHbActivity;
  // Rankings by red packet id. The player's own record comes first.
  std::map<uint32_t, std::vector<GameNet::_str_redpackage_info>> mHongbaoRank;
};
inline EventsState g_events;

// Ingots of the daily VIP reward, by VIP level.
inline constexpr std::array<int32_t, 21> awardInGotArry = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                                           120, 130, 150, 160, 170, 180, 200, 300, 400, 500};

}  // namespace Halvorn::Data
