#include "Classes/UI/Events/MammonRules.h"

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

// Returns the limits and gifts of the player's VIP level, or null if the table lacks the level.
const _SMoneyTreeVipData* findVipRow() {
  return tables().moneyTreeVipData.GetMoneyTreeVipData(Data::g_player.vipLevel);
}

}  // namespace

const _MammonsBase* findWealthGodLevel(int level) {
  constexpr int kHighestLevel = 99;
  if (level < 1 || level > kHighestLevel) return nullptr;
  return tables().mammonsData.getMammonsDataByLevel(static_cast<int8_t>(level));
}

const _MammonsBase* findCurrentWealthGodLevel() { return findWealthGodLevel(Data::g_events.sMamonInfo.level); }

int64_t silverPerTap(int godLevel) { return int64_t{godLevel} * 400 + 1000; }

int64_t coolDownPrice() {
  const GameNet::WealthGodInfo& god = Data::g_events.sMamonInfo;
  const auto* vipRow = findVipRow();
  const int coolDownNumber = god.coolDownStep;  // 1 for the first cool-down of the day
  const int freeCoolDowns = vipRow ? vipRow->lastFreeCoolDownStep : 0;
  if (coolDownNumber <= freeCoolDowns) return 0;

  // On each day, the n-th payment costs n times the price in the table.
  const int64_t earlierPayments = god.clears;
  const auto* coolDown = tables().mammonsData.getMammonsColdDataByGKLevel(static_cast<int8_t>(coolDownNumber));
  return coolDown ? (earlierPayments + 1) * coolDown->price : 0;
}

const _SRedPackData* findRedPacketType(const _MammonsBase* level) {
  return level ? tables().redPackData.getRedPackDataByType(level->redPack) : nullptr;
}

int allowedRedPackets(const _MammonsBase& level) {
  const auto* vipRow = findVipRow();
  const int extraPackets = vipRow ? vipRow->extraRedPackets : 0;
  return level.redPacketsPerDay + extraPackets;
}

}  // namespace Halvorn
