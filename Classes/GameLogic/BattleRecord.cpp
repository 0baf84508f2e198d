#include "Classes/GameLogic/BattleRecord.h"

#include <algorithm>

namespace Halvorn::Data {

void CBattleData::Reset() {
  storedRounds = totalRounds = result = 0;
  rounds = {};
  pveKind = PVE_NONE;
}

CBattleData::Life CBattleData::PVEChangeMonsterInfo(size_t slot, int32_t change) {
  if (slot >= monsters.size()) return {true, 0, 0};
  BattleUnit& unit = monsters[slot];
  const int64_t most = std::max(unit.maxLife, 0);
  if (unit.life > 0) unit.life = static_cast<int32_t>(std::clamp<int64_t>(int64_t{unit.life} + change, 0, most));
  if (unit.life <= 0) return {true, 0, 0};
  return {false, unit.life, static_cast<float>(unit.life) / static_cast<float>(most)};
}

}  // namespace Halvorn::Data
