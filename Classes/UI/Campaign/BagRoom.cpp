#include "Classes/UI/Campaign/BagRoom.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Core/Strings.h"
#include "Classes/Core/ThingKind.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t bagFull = 718, fewSlotsLeft = 2229;
}

// Returns whether the server sells equipment of this quality at once. The player chooses this in the settings for the
// rewards of battles.
bool isSoldAtOnce(int quality) {
  constexpr int kHighestSoldQuality = 4;
  if (quality > kHighestSoldQuality) return false;
  const int bit = quality - 1;  // see PlayerNumbers::lootSettings
  return isBitSet(Data::g_player.lootSettings, bit);
}

// Returns 100 times the number of pieces of equipment that the victories will bring on average. The factor avoids
// fractions, because the chances of the drops are percentages. Leaves out the pieces that the server sells at once.
int expectedPiecesTimes100(const _t_SMissionDropInfo& missionDrops, int victories) {
  const int chanceMultiplier = bonusMultiplier(DropBonus);
  int piecesTimes100 = 0;
  for (const auto& drop : missionDrops.drops) {
    const bool isEquipment = drop.kind == ThingKind::Equip;
    const auto* piece = isEquipment ? tables().equipBaseDataList.GetEquipBaseByID(drop.id) : nullptr;
    if (!piece || isSoldAtOnce(piece->quality)) continue;

    const int chance = std::min(chanceMultiplier * drop.chance, 100);  // percent
    piecesTimes100 += victories * chance * drop.count;
  }
  return piecesTimes100;
}

}  // namespace

bool requireRoomForDrops() {
  if (Data::hasRoomForEquipment()) return true;
  showTip(texts::bagFull);
  return false;
}

std::string formatRoomWarning(int missionId, int victories) {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(missionId);
  const auto* drops = mission ? tables().missionDropInfoList.GetMissionDropInfoByID(mission->drop) : nullptr;
  if (!drops) return "";

  const auto freeSlots = static_cast<int>(Data::freeEquipmentCapacity());
  const bool hasTooFewSlots = 100 * freeSlots < expectedPiecesTimes100(*drops, victories);
  return hasTooFewSlots ? gameText(texts::fewSlotsLeft, freeSlots) : "";
}

}  // namespace Halvorn
