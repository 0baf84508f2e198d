#include "Classes/UI/Events/MammonRules.h"

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

const _SMoneyTreeVipData* vipRow() { return tables().moneyTreeVipData.GetMoneyTreeVipData(Data::g_player.vipLevel); }

}  // namespace

const _MammonsBase* mammonAt(int level) {
  constexpr int kHighestLevel = 99;
  if (level <= 0 || level > kHighestLevel) return nullptr;  // 0 until the servers have told of him
  return tables().mammonsData.getMammonsDataByLevel(static_cast<int8_t>(level));
}

const _MammonsBase* currentMammon() { return mammonAt(Data::g_events.sMamonInfo.level); }

int64_t silverOfTap(int godLevel) { return int64_t{godLevel} * 400 + 1000; }

int64_t coolDownPrice() {
  const GameNet::WealthGodInfo god = Data::g_events.sMamonInfo;
  const auto* vip = vipRow();
  if (god.coolDownStep <= (vip ? vip->lastFreeCoolDownStep : 0)) return 0;
  const auto* step = tables().mammonsData.getMammonsColdDataByGKLevel(static_cast<int8_t>(god.coolDownStep));
  return step ? (int64_t{god.clears} + 1) * step->price : 0;
}

const _SRedPackData* redPackOf(const _MammonsBase* god) {
  return god ? tables().redPackData.getRedPackDataByType(god->redPack) : nullptr;
}

int redPackAllowance(const _MammonsBase& god) {
  const auto* vip = vipRow();
  return god.redPacketsPerDay + (vip ? vip->extraRedPackets : 0);
}

}  // namespace Halvorn
