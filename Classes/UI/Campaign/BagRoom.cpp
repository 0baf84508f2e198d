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

// Returns whether the server sells dropped equipment of this quality at once. The player chooses the sold qualities in
// the settings for the rewards of battles.
bool isSoldAtOnce(int quality) {
  constexpr int kHighestSoldQuality = 4;
  if (quality > kHighestSoldQuality) return false;
  const int bit = quality - 1;  // see PlayerNumbers::lootSettings
  return isBitSet(Data::g_player.lootSettings, bit);
}

// Returns how many pieces of equipment the victories bring on average, in hundredths of a piece: 250 stands for 2.5
// pieces. Leaves out the pieces that the server sells at once.
int expectedHundredthsOfPieces(const _t_SMissionDropInfo& missionDrops, int victories) {
  const int chanceMultiplier = bonusMultiplier(DropBonus);
  int hundredths = 0;
  for (const auto& drop : missionDrops.drops) {
    if (drop.kind != ThingKind::Equip) continue;
    const auto* piece = tables().equipBaseDataList.GetEquipBaseByID(drop.id);
    if (!piece || isSoldAtOnce(piece->quality)) continue;

    const int chanceInPercent = std::min(chanceMultiplier * drop.chance, 100);
    hundredths += victories * chanceInPercent * drop.count;
  }
  return hundredths;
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
  const bool hasTooFewSlots = 100 * freeSlots < expectedHundredthsOfPieces(*drops, victories);
  return hasTooFewSlots ? gameText(texts::fewSlotsLeft, freeSlots) : "";
}

}  // namespace Halvorn
