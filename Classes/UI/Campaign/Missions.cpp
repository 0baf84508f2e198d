#include "Classes/UI/Campaign/Missions.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn {

void showEnemy(engine::Sprite& sprite, int mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  if (row) sprite.setPicture(formatText(g_szTemplateMonsterIconFileHead, row->picture));
}

void showFigure(const engine::Ref<engine::Node>& holder, int mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  if (!row || holder->childByTag(row->picture)) return;
  holder->removeAllChildren();
  const auto figure = monsterFigure(row->picture);
  if (!figure) return;
  figure->setTag(row->picture);
  holder->addChild(figure);
}

std::string missionName(int mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  return row ? row->name : "";
}

std::string missionDescription(int mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  return row ? row->description : "";
}

std::string enemyName(int mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  if (!row) return "";
  for (const auto& place : row->monsters) {
    const auto* enemy = place.id != 0 ? tables().monsterBaseDataList.GetMonsterBaseByID(place.id) : nullptr;
    if (enemy && enemy->picture == row->picture) return std::string_view(enemy->name) == row->name ? "" : enemy->name;
  }
  return "";
}

const char* difficultyName(int difficulty) {
  constexpr uint32_t kNames[] = {1113, 1114, 1115, 1236, 1434};
  return GameString(difficulty >= 1 && difficulty <= 5 ? kNames[difficulty - 1] : kNames[0]);
}

bool requireRoomForDrops() {
  constexpr uint32_t kBagFull = 718;
  if (Data::hasRoomForEquipment()) return true;
  showTip(kBagFull);
  return false;
}

std::string lackOfRoom(int mission, int victories) {
  constexpr uint32_t kFewPlaces = 2229;
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  const auto* drops = row ? tables().missionDropInfoList.GetMissionDropInfoByID(row->drop) : nullptr;
  if (!drops) return "";
  const auto isSoldAnyway = [](int quality) {
    return quality <= 4 && Data::g_player.lootSettings >> (quality - 1) & 1;
  };
  const int luck = bonusMultiplier(DropBonus);
  int finds = 0;  // in hundredths
  for (const auto& drop : drops->drops) {
    const auto* piece = drop.kind == Thing::Equip ? tables().equipBaseDataList.GetEquipBaseByID(drop.id) : nullptr;
    if (piece && !isSoldAnyway(piece->quality)) finds += victories * std::min(luck * drop.chance, 100) * drop.count;
  }
  const auto places = static_cast<int>(Data::freeEquipmentCapacity());
  return 100 * places < finds ? gameText(kFewPlaces, places) : "";
}

}  // namespace Halvorn
