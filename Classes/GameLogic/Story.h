#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>

#include "Classes/GameLogic/BattleSide.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SChapterBaseData;
struct SMissionBaseData;
}  // namespace Halvorn

namespace Halvorn::Data {

// How the idle battles of a chapter go.
class CStory {
 public:
  // None, with a line in the log, when the configuration has no such chapter.
  static std::unique_ptr<CStory> ConstructStory(const GameNet::SSCTaskInfo& record);

  GameNet::SSCTaskInfo info{};

  uint16_t GetId() const;
  const SChapterBaseData* GetBase() const { return base_; }

  // Experience still needed at this rate.
  struct Duration {
    uint32_t hours = 0, minutes = 0;
  };
  Duration TimeFor(uint32_t experience) const;

 private:
  const SChapterBaseData* base_ = nullptr;
};

// What the player has done in a mission. No message brings one yet.
class CMission {
 public:
  static constexpr size_t kMonsters = 8;

  static std::unique_ptr<CMission> CreateMission(uint16_t missionId);

  uint8_t stars = 0;  // the best result, 0 when it was never won
  uint16_t battlesToday = 0;

  uint16_t GetId() const;
  const SMissionBaseData* GetBase() const { return base_; }

  void MallocTaskMonster();  // the mission's monsters, ready to fight
  void FreeTaskMonster();
  bool IsAllTaskMonsterDie() const;
  CBattleHeros& GetMonsterSide() { return side_; }

 private:
  const SMissionBaseData* base_ = nullptr;
  std::array<std::unique_ptr<CMonster>, kMonsters> monsters_;
  CBattleHeros side_;
};

// The missions of one section.
class CSection {
 public:
  std::map<uint16_t, std::unique_ptr<CMission>> missions;

  CMission* getExecuteMission() const;  // the last one
  void Release() { missions.clear(); }  // nobody calls it yet
};

class CMyStoryMgr {
 public:
  void PutAStory(std::unique_ptr<CStory> story);  // replaces the chapter's former one
  CStory* GetAStory(uint16_t chapterId) const;

  bool AddMission(std::unique_ptr<CMission> mission);  // false when there is one already
  CMission* GetMission(uint16_t missionId) const;
  void Release() { stories_.clear(); }  // nobody calls it yet

 private:
  std::map<uint16_t, std::unique_ptr<CStory>> stories_;
  std::map<uint16_t, std::unique_ptr<CMission>> missions_;
};

// The state of the chapter before its last report, to show what has changed.
inline GameNet::SSCTaskInfo g_OldStory{};

// --- Nobody calls these yet

inline std::unique_ptr<CStory> new_story() { return std::make_unique<CStory>(); }
inline std::unique_ptr<CMission> new_mission() { return std::make_unique<CMission>(); }
inline std::unique_ptr<CSection> new_section() { return std::make_unique<CSection>(); }

}  // namespace Halvorn::Data
