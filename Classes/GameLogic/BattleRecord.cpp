/*
 * Empties a battle record for the next battle, and applies changes of life to the second team.
 */
#include "Classes/GameLogic/BattleRecord.h"

#include <algorithm>

namespace Halvorn::Data {

void CBattleData::Reset() {
  storedRounds = 0;
  totalRounds = 0;
  result = 0;
  rounds = {};
  pveKind = PVE_NONE;
}

CBattleData::Life CBattleData::PVEChangeMonsterInfo(size_t slot, int32_t change) {
  constexpr Life kDead{.dead = true, .life = 0, .fraction = 0};
  if (slot >= monsters.size()) return kDead;

  BattleUnit& unit = monsters[slot];
  if (unit.life <= 0) return kDead;

  const int64_t maxLife = std::max(unit.maxLife, 0);
  // The sum has 64 bits, so a large change can't overflow before the clamp.
  const int64_t changedLife = int64_t{unit.life} + change;
  unit.life = static_cast<int32_t>(std::clamp<int64_t>(changedLife, 0, maxLife));
  if (unit.life == 0) return kDead;

  // `maxLife` is at least 1 here, because a maximum of 0 clamps the life to 0 and returns above.
  const float fraction = static_cast<float>(unit.life) / static_cast<float>(maxLife);
  return {.dead = false, .life = unit.life, .fraction = fraction};
}

}  // namespace Halvorn::Data
