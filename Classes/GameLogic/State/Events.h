#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"
#include "Classes/NetWork/Rewards.h"

namespace Halvorn::Data {

// A red packet of the activity centre, for players with a certain value: their level, say, or their rank.
struct EventRedPacket {
  static constexpr uint32_t kUnknown = ~0u;

  uint32_t id = 0;  // 1 to 6; odd ones ask for an amount, even ones for a rank
  bool grabbed = false;
  uint32_t amount = kUnknown, rank = kUnknown;           // the player's own
  uint32_t begins = 0, ends = 0, opens = 0, closes = 0;  // seconds; it can be grabbed once `opens` is 0
  std::vector<GameNet::_t_hongbao_oper_data> tiers;

  bool asksForRank() const { return id % 2 == 0; }
  uint32_t own() const { return asksForRank() ? rank : amount; }
  bool isFor(const GameNet::_t_hongbao_oper_data& tier) const {
    return own() != kUnknown && tier.lowest <= own() && (tier.highest == 0 || own() <= tier.highest);
  }
  // The last one that is for the player, or null.
  const GameNet::_t_hongbao_oper_data* ownTier() const {
    const GameNet::_t_hongbao_oper_data* found = nullptr;
    for (const auto& tier : tiers) {
      if (isFor(tier)) found = &tier;
    }
    return found;
  }
};

// What requests are about.
struct ClaimedTask {
  int32_t task;  // of the day
};
struct ClaimedChest {
  uint16_t chest;  // of vitality, from 1
};
struct OpenedRedPacket {
  uint64_t uid;
};

struct EventsState {
  // Bonuses of the first days, as character and as VIP: the day, 1 to 7, and the id of its bonus.
  int32_t NewCharDays = 0, ServerBufId = 0, OpenVipDays = 0, OpenVipBufId = 0;
  // The gifts of the first seven days: days reached, and those whose gift is claimed (bit 0 for the first day).
  uint8_t crazyDays = 0, crazyRewardFlag = 0;
  bool CanEatChicken = false;
  uint32_t inviteCode = 0;  // waits to be sent

  std::array<int32_t, 21> finishCount{};  // today's tasks: how often done
  std::array<uint8_t, 21> isReceiveReward{};
  uint8_t cMainLineRewardLen = 0;  // main-line tasks on offer, at the front of g_MainLineRewardID
  int32_t SignDays = 0;            // this month
  bool IsSigned = false;           // today
  uint8_t cDayOfMonth = 0;         // when a login reward came last
  bool areTasksKnown = false;      // the list of daily tasks has come since the login

  // The timed events that are open, and when their list came, by the clock that nobody sets; 0 before the first one.
  std::vector<GameNet::_SActivityConfigInfo> ActivityConfigArray;
  int64_t Activitysec = 0;
  GameNet::TreasureHuntInfo LotteryData{};               // the treasure hunt
  std::vector<GameNet::_RewardBase> LotteryRewardArray;  // drawn, and not yet shown
  std::vector<GameNet::_SLotteryRankItem> LotteryRankItemArray;

  bool isTripleActOpen = false;  // recharges count three times
  int32_t iTripleChargeFlag = 0;

  GameNet::WealthGodInfo sMamonInfo{};  // the god of wealth
  double wealthGodReadyAt = 0;          // when his cool-down ends, by the steady clock

  // The world boss.
  bool canSycBossTime = false;                                  // the server has told of him, and can be asked again
  int32_t iBossId = 0;                                          // his position in the table
  int32_t iBossHuodongCountdown = 0, iBossBattleCountdown = 0;  // seconds until he comes, and to the next attack
  int32_t iBossRemainHp = 0, iBossInspireTimes = 0;
  std::string BossHurtName;  // who has struck him, until it is shown
  int32_t BossDamage = 0;
  int32_t BossMySumDamage = 0, BossMyBattleTimes = 0, BossMyRank = 0;
  int32_t BossMyDamage = 0, BossMyRealm = 0, BossMyHeraldry = 0;  // what the last battle brought
  std::string BossKillerName;
  // Who has killed him, then the player, then the best. Roles of 0 for nobody.
  std::vector<GameNet::_str_worldboss_info> vBossRank;
  bool IsShowDamageRank = false;  // asked for once, each new ranking is shown

  // Invitations: up to which level one may name who has invited one, and from which one may invite.
  int32_t inviteLowerLevel = 0, inviteHigherLevel = 0;
  bool haveInviter = false;
  std::vector<GameNet::_str_invitation_info> inviterList;  // whom the player has invited, by level
  std::vector<int32_t> InviterAwardStatus;                 // rewards that can be claimed

  // The red packets of the activity centre, and who has got how much from them: the player's own record comes first.
  std::vector<EventRedPacket> vHbActivity;
  std::map<uint32_t, std::vector<GameNet::_str_redpackage_info>> mHongbaoRank;
};
inline EventsState g_events;

// Ingots that a VIP level gets every day.
inline constexpr std::array<int32_t, 21> awardInGotArry = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                                           120, 130, 150, 160, 170, 180, 200, 300, 400, 500};

}  // namespace Halvorn::Data
