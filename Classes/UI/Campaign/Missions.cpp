/*
 * Looks up missions in the game's tables and turns their rows into texts and pictures for the
 * screens. The public functions all start with findMission and handle a null row themselves. A
 * mission's picture number is the key to its main monster: it selects the monster's row, head and
 * figure.
 */
#include "Classes/UI/Campaign/Missions.h"

#include <string_view>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"

namespace Halvorn {
namespace {

const SMissionBaseData* findMission(int missionId) {
  return tables().missionBaseDataList.GetMissionBaseByID(missionId);
}

// Returns null if no monster of the mission has the mission's picture.
const SMonsterBaseData* findMainMonster(const SMissionBaseData& mission) {
  // Skips empty slots instead of stopping there, so a monster after a gap is still found. If
  // several monsters match, the first one counts.
  for (const SMissionBaseData::Monster& slot : mission.monsters) {
    const bool isEmpty = slot.id == 0;
    if (isEmpty) continue;
    const auto* monster = tables().monsterBaseDataList.GetMonsterBaseByID(slot.id);
    if (monster && monster->picture == mission.picture) return monster;
  }
  return nullptr;
}

}  // namespace

std::string missionName(int missionId) {
  const SMissionBaseData* mission = findMission(missionId);
  return mission ? mission->name : "";
}

std::string missionDescription(int missionId) {
  const SMissionBaseData* mission = findMission(missionId);
  return mission ? mission->description : "";
}

std::string mainMonsterName(int missionId) {
  const SMissionBaseData* mission = findMission(missionId);
  const SMonsterBaseData* monster = mission ? findMainMonster(*mission) : nullptr;
  // A monster is only looked up for a known mission, so after this check, mission isn't null
  // either.
  if (!monster) return "";

  const std::string_view name = monster->name;
  const bool isMissionNamedAfterMonster = name == mission->name;
  return isMissionNamedAfterMonster ? "" : std::string(name);
}

void showMainMonsterHead(engine::Sprite& sprite, int missionId) {
  const SMissionBaseData* mission = findMission(missionId);
  if (mission) sprite.setPicture(formatText(g_szTemplateMonsterIconFileHead, mission->picture));
}

void showMainMonsterFigure(const engine::Ref<engine::Node>& holder, int missionId) {
  const SMissionBaseData* mission = findMission(missionId);
  if (!mission) return;

  // The figure's tag is the number of its picture.
  const bool isShownAlready = holder->childByTag(mission->picture) != nullptr;
  // Missions with the same picture share a figure, so a change between them doesn't restart it.
  if (isShownAlready) return;

  // If no figure can be created below, the holder stays empty, and the next call tries again.
  holder->removeAllChildren();
  const auto figure = monsterFigure(mission->picture);
  if (!figure) return;
  figure->setTag(mission->picture);
  holder->addChild(figure);
}

}  // namespace Halvorn
