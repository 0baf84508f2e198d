#include "Classes/UI/Campaign/BagRoom.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"
#include "Classes/Core/ThingKind.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t bagFull = 718, fewPlacesLeft = 2229;
}

// Returns whether the server sells equipment of this quality at once, because the player has chosen this.
bool isSoldAtOnce(int quality) {
  constexpr int kHighestSoldQuality = 4;
  if (quality > kHighestSoldQuality) return false;
  const int settingsBit = quality - 1;
  return Data::g_player.lootSettings >> settingsBit & 1;
}

// Returns the number of pieces of equipment that the victories will bring on average, in hundredths. Leaves out those
// that are sold at once.
int expectedPiecesInHundredths(const _t_SMissionDropInfo& missionDrops, int victories) {
  const int chanceFactor = bonusMultiplier(DropBonus);
  int hundredths = 0;
  for (const auto& drop : missionDrops.drops) {
    const bool isEquipment = drop.kind == ThingKind::Equip;
    const auto* piece = isEquipment ? tables().equipBaseDataList.GetEquipBaseByID(drop.id) : nullptr;
    if (!piece || isSoldAtOnce(piece->quality)) continue;

    const int chance = std::min(chanceFactor * drop.chance, 100);  // percent
    hundredths += victories * chance * drop.count;
  }
  return hundredths;
}

}  // namespace

bool requireRoomForDrops() {
  if (Data::hasRoomForEquipment()) return true;
  showTip(texts::bagFull);
  return false;
}

std::string lackOfRoom(int mission, int victories) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  const auto* drops = row ? tables().missionDropInfoList.GetMissionDropInfoByID(row->drop) : nullptr;
  if (!drops) return "";

  const auto placesLeft = static_cast<int>(Data::freeEquipmentCapacity());
  const bool isRoomLacking = 100 * placesLeft < expectedPiecesInHundredths(*drops, victories);
  return isRoomLacking ? gameText(texts::fewPlacesLeft, placesLeft) : "";
}

}  // namespace Halvorn
