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
  const int coolDownNumber = god.coolDownStep;  // counts today's cool-downs, from 1
  const int lastFreeNumber = vipRow ? vipRow->lastFreeCoolDownStep : 0;
  if (coolDownNumber <= lastFreeNumber) return 0;

  // The second payment of a day costs twice the price in the table, the third one three times the price, and so on.
  const auto* row = tables().mammonsData.getMammonsColdDataByGKLevel(static_cast<int8_t>(coolDownNumber));
  const int64_t paymentNumber = int64_t{god.clears} + 1;
  return row ? paymentNumber * row->price : 0;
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
