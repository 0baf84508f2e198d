#include "Classes/GameLogic/Story.h"

#include <algorithm>

#include "Classes/GameLogic/Rows.h"
#include "engine/Log.h"

namespace Halvorn::Data {

// --- Chapters

std::unique_ptr<CStory> CStory::ConstructStory(const GameNet::SSCTaskInfo& record) {
  const SChapterBaseData* base = tables().chapterBaseDataList.GetChapterBaseByID(record.chapterId);
  if (!base) {
    engine::log("ConstructStory~ Faild");
    return nullptr;
  }
  auto story = std::make_unique<CStory>();
  story->base_ = base;
  story->info = record;
  story->info.unread = 0;
  return story;
}

uint16_t CStory::GetId() const { return column<uint16_t>(base_, &SChapterBaseData::id, "CStory must be not nil"); }

CStory::Duration CStory::TimeFor(uint32_t experience) const {
  const uint32_t perHour = info.experiencePerHour;
  if (!perHour) return {};
  return {experience / perHour, static_cast<uint32_t>(uint64_t{experience % perHour} * 60 / perHour)};
}

// --- Missions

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
  const int32_t places = std::clamp<int32_t>(base_->bossCount, 0, kMonsters);
  for (int32_t i = 0; i < places; i++) {
    const auto& place = base_->monsters[i];
    monsters_[i] = CMonster::CreateMonster(static_cast<uint16_t>(place.id));
    if (!monsters_[i]) continue;
    monsters_[i]->kind = static_cast<uint8_t>(place.kind);
    monsters_[i]->SetLevel(static_cast<uint16_t>(place.level));
    monsters_[i]->MallocMonsterSkill();
    monsters_[i]->InitBattle();
    side_.SetBattleHero(i, monsters_[i].get());
  }
}

void CMission::FreeTaskMonster() {
  side_.ClearBattleHeroInfo();
  monsters_ = {};
}

bool CMission::IsAllTaskMonsterDie() const {
  return std::ranges::none_of(monsters_, [](const auto& monster) { return monster && monster->GetLife() > 0; });
}

CMission* CSection::getExecuteMission() const {
  const auto last =
      std::find_if(missions.rbegin(), missions.rend(), [](const auto& entry) { return entry.second != nullptr; });
  return last != missions.rend() ? last->second.get() : nullptr;
}

// --- All of the player's

void CMyStoryMgr::PutAStory(std::unique_ptr<CStory> story) {
  if (!HALVORN_CHECK(story, "pStory must be not nil")) return;
  const uint16_t id = story->GetId();
  stories_[id] = std::move(story);
}

CStory* CMyStoryMgr::GetAStory(uint16_t chapterId) const {
  const auto story = stories_.find(chapterId);
  return story != stories_.end() ? story->second.get() : nullptr;
}

bool CMyStoryMgr::AddMission(std::unique_ptr<CMission> mission) {
  return mission && missions_.try_emplace(mission->GetId(), std::move(mission)).second;
}

CMission* CMyStoryMgr::GetMission(uint16_t missionId) const {
  const auto mission = missions_.find(missionId);
  return mission != missions_.end() ? mission->second.get() : nullptr;
}

}  // namespace Halvorn::Data
