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

// Statistics of the idle battles in one chapter, as the server has sent them last.
class CStory {
 public:
  // Returns null and writes a line to the log if the configuration lacks the chapter.
  static std::unique_ptr<CStory> ConstructStory(const GameNet::SSCTaskInfo& record);

  GameNet::SSCTaskInfo info{};

  uint16_t GetId() const;  // id of the chapter
  const SChapterBaseData* GetBase() const { return base_; }

  struct Duration {
    uint32_t hours = 0;
    uint32_t minutes = 0;
  };
  // Returns the time in which idle battles bring the player this experience, or 0 if they bring none.
  Duration TimeToGain(uint32_t experience) const;

 private:
  const SChapterBaseData* base_ = nullptr;
};

// The player's results in one mission. No message contains such results yet, so the client creates no CMission.
class CMission {
 public:
  static constexpr size_t kMonsters = 8;

  // Returns null if the configuration lacks the mission.
  static std::unique_ptr<CMission> CreateMission(uint16_t missionId);

  uint8_t stars = 0;  // best result, 0 without a victory
  uint16_t battlesToday = 0;

  uint16_t GetId() const;
  const SMissionBaseData* GetBase() const { return base_; }

  void MallocTaskMonster();  // creates the monsters with full life
  void FreeTaskMonster();
  bool IsAllTaskMonsterDie() const;
  CBattleHeros& GetMonsterSide() { return side_; }

 private:
  const SMissionBaseData* base_ = nullptr;
  std::array<std::unique_ptr<CMonster>, kMonsters> monsters_;
  CBattleHeros side_;
};

// The stories by chapter, and the missions by id.
class CMyStoryMgr {
 public:
  void PutAStory(std::unique_ptr<CStory> story);  // replaces the chapter's former story
  CStory* GetAStory(uint16_t chapterId) const;    // null if there is none

  // Returns false if there is a mission with the same id already.
  bool AddMission(std::unique_ptr<CMission> mission);
  CMission* GetMission(uint16_t missionId) const;  // null if there is none

  void Release() { stories_.clear(); }  // nobody calls this yet

 private:
  std::map<uint16_t, std::unique_ptr<CStory>> stories_;
  std::map<uint16_t, std::unique_ptr<CMission>> missions_;
};

// Statistics of the idle battles that the last message about their chapter has replaced. Screens show how the current
// statistics differ from these.
inline GameNet::SSCTaskInfo g_OldStory{};

// --- Nobody calls these yet

// A group of missions.
class CSection {
 public:
  std::map<uint16_t, std::unique_ptr<CMission>> missions;  // key: mission id

  CMission* getExecuteMission() const;  // mission with the highest id
  void Release() { missions.clear(); }
};

inline std::unique_ptr<CStory> new_story() { return std::make_unique<CStory>(); }
inline std::unique_ptr<CMission> new_mission() { return std::make_unique<CMission>(); }
inline std::unique_ptr<CSection> new_section() { return std::make_unique<CSection>(); }

}  // namespace Halvorn::Data
