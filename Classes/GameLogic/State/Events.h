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

  // The value that decides: 1 level, 3 combat power, 5 recharged ingots. 2, 4 and 6 stand for the ranks in these.
  uint32_t id = 0;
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
  uint8_t crazyRewardFlag = 0;  // claimed: bit n for day n + 1

  // --- Daily tasks and sign-ins
  // By daily task - 1: how often the player has done it today, and whether its reward is claimed (1 or 0).
  std::array<int32_t, 21> finishCount{};
  std::array<uint8_t, 21> isReceiveReward{};
  // The server has sent the daily tasks since the login.
  bool areTasksKnown = false;

  // Number of main-line tasks that the player is offered. They are at the front of g_MainLineRewardID.
  uint8_t cMainLineRewardLen = 0;

  int32_t SignDays = 0;        // sign-ins this month
  bool IsSigned = false;       // the player has signed in today
  uint8_t cDayOfMonth = 0;     // day of the last login reward
  bool CanEatChicken = false;  // a free meal is ready

  // --- Board events
  // The open events, and the time (engine::steadyClock()) when their list arrived, or 0 before the first list.
  std::vector<GameNet::_SActivityConfigInfo> ActivityConfigArray;
  int64_t Activitysec = 0;

  // The treasure hunt: the player's state, the prizes of the last draw until they are shown, and the best players.
  GameNet::TreasureHuntInfo LotteryData{};
  std::vector<GameNet::_RewardBase> LotteryRewardArray;
  std::vector<GameNet::_SLotteryRankItem> LotteryRankItemArray;

  // An event in which the first purchase of each recharge offer brings three times the ingots. The mask has the offers
  // that the player has already bought in this event: bit n for offer n + 1.
  bool isTripleActOpen = false;
  int32_t iTripleChargeFlag = 0;

  // --- The wealth god
  GameNet::WealthGodInfo sMamonInfo{};
  double wealthGodReadyAt = 0;  // end of the cool-down, in engine::steadyClock()

  // --- The world boss
  // The server has sent the state of the boss at least once, so the client can request it again.
  bool canSycBossTime = false;
  int32_t iBossId = 0;                // row in the table of world bosses
  int32_t iBossHuodongCountdown = 0;  // seconds until the boss comes
  int32_t iBossBattleCountdown = 0;   // seconds until the next attack
  int32_t iBossRemainHp = 0;          // the boss's life
  int32_t iBossInspireTimes = 0;      // bought bonuses for more damage
  std::string BossKillerName;

  // The last attack, by any player. The name is empty once the attack was shown.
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
  // The player has asked for this ranking, so its popup opens when a new one arrives.
  bool IsShowDamageRank = false;

  // --- Invitations
  // A new player enters the code of the player who has invited him. Until it is sent, it is here.
  uint32_t inviteCode = 0;
  bool haveInviter = false;  // the player has entered a code

  // Highest level at which a player can still enter a code, and lowest level at which he can invite others.
  int32_t inviteLowerLevel = 0;
  int32_t inviteHigherLevel = 0;

  std::vector<GameNet::_str_invitation_info> inviterList;  // players whom he has invited
  std::vector<int32_t> InviterAwardStatus;                 // ids of claimable rewards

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
