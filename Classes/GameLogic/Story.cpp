/*
 * Builds chapter statistics and missions on rows of the configuration tables, and keeps them in
 * maps by id. Each object refers to its row and reads its id from there, so an id without a row
 * yields null instead of an object. The maps own what they store, while lookups hand out plain
 * pointers.
 */
#include "Classes/GameLogic/Story.h"

#include <algorithm>
#include <utility>

#include "Classes/GameLogic/Rows.h"
#include "engine/Log.h"

namespace Halvorn::Data {

// --- Chapters ---

std::unique_ptr<CStory> CStory::ConstructStory(const GameNet::SSCTaskInfo& record) {
  const SChapterBaseData* base = tables().chapterBaseDataList.GetChapterBaseByID(record.chapterId);
  if (!base) {
    engine::log("ConstructStory~ Faild");
    return nullptr;
  }
  auto story = std::make_unique<CStory>();
  story->base_ = base;
  story->info = record;
  story->info.unread5 = 0;  // never taken from the record
  return story;
}

uint16_t CStory::GetId() const { return column<uint16_t>(base_, &SChapterBaseData::id, "CStory must be not nil"); }

// Rounds down to whole minutes. With 250 experience at 100 per hour, 2 hours leave a remainder of
// 50, and 50 * 60 / 100 gives 30 minutes.
CStory::Duration CStory::TimeToGain(uint32_t experience) const {
  const uint32_t perHour = info.experiencePerHour;
  if (perHour == 0) return {};

  const uint32_t hours = experience / perHour;
  // The 64-bit type keeps the multiplication by 60 from overflowing.
  const uint64_t remainder = experience % perHour;
  return {.hours = hours, .minutes = static_cast<uint32_t>(remainder * 60 / perHour)};
}

// --- Missions ---

std::unique_ptr<CMission> CMission::CreateMission(uint16_t missionId) {
  const SMissionBaseData* base = tables().missionBaseDataList.GetMissionBaseByID(missionId);
  if (!base) return nullptr;

  auto mission = std::make_unique<CMission>();
  mission->base_ = base;
  return mission;
}

uint16_t CMission::GetId() const { return column<uint16_t>(base_, &SMissionBaseData::id, "CMission must be not nil"); }

void CMission::MallocTaskMonster() {
  if (!base_) return;
  FreeTaskMonster();

  // The clamp keeps the index inside both arrays: 10 slots become 8, and -1 becomes 0.
  const int32_t slotCount = std::clamp<int32_t>(base_->usedMonsterSlots, 0, kMonsters);
  for (int32_t i = 0; i < slotCount; ++i) {
    const SMissionBaseData::Monster& row = base_->monsters[i];
    auto monster = CMonster::CreateMonster(static_cast<uint16_t>(row.id));
    // The slot stays empty, and later monsters keep their own slot numbers.
    if (!monster) continue;

    monster->kind = static_cast<uint8_t>(row.kind);
    monster->SetLevel(static_cast<uint16_t>(row.level));
    monster->MallocMonsterSkill();
    monster->InitBattle();
    // The side gets a plain pointer, which stays valid after the move because monsters_ then owns
    // the same object.
    side_.SetBattleHero(i, monster.get());
    monsters_[i] = std::move(monster);
  }
}

void CMission::FreeTaskMonster() {
  // Goes first, because the side was given pointers to the monsters that the next line destroys.
  side_.ClearBattleHeroInfo();
  monsters_ = {};
}

// Empty slots count as dead, so this is also true before MallocTaskMonster.
bool CMission::IsAllTaskMonsterDie() const {
  const auto isAlive = [](const std::unique_ptr<CMonster>& monster) { return monster && monster->GetLife() > 0; };
  return std::ranges::none_of(monsters_, isAlive);
}

CMission* CSection::getExecuteMission() const {
  const auto exists = [](const auto& entry) { return entry.second != nullptr; };
  // The map is sorted by id, so the search runs backwards and skips null entries.
  const auto last = std::find_if(missions.rbegin(), missions.rend(), exists);
  return last != missions.rend() ? last->second.get() : nullptr;
}

// --- All chapters and missions ---

void CMyStoryMgr::PutAStory(std::unique_ptr<CStory> story) {
  if (!HALVORN_CHECK(story, "pStory must be not nil")) return;
  const uint16_t chapterId = story->GetId();
  // Destroys a former story of this chapter, so pointers to it from GetAStory become invalid.
  stories_[chapterId] = std::move(story);
}

CStory* CMyStoryMgr::GetAStory(uint16_t chapterId) const {
  const auto story = stories_.find(chapterId);
  return story != stories_.end() ? story->second.get() : nullptr;
}

bool CMyStoryMgr::AddMission(std::unique_ptr<CMission> mission) {
  if (!mission) return false;
  const uint16_t id = mission->GetId();
  // With a duplicate id, the stored mission stays and the new one is destroyed on return.
  return missions_.try_emplace(id, std::move(mission)).second;
}

CMission* CMyStoryMgr::GetMission(uint16_t missionId) const {
  const auto mission = missions_.find(missionId);
  return mission != missions_.end() ? mission->second.get() : nullptr;
}

}  // namespace Halvorn::Data
