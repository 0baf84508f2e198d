#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the story with its chapters and missions, of the tasks of the main line, and of the dungeons.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Missions: single battles against monsters, in the story, a dungeon, a trial or another part of the game ---

// A mission.
struct SMissionBaseData {
  struct Monster {
    int32_t id;    // monster id, or 0 for an empty slot
    int32_t kind;  // unused
    int32_t level;

    static Columns<Monster> columns() { return {&Monster::id, &Monster::kind, &Monster::level}; }
  };

  uint32_t id;
  char name[30];
  const char* description;
  int32_t picture;     // number in the name of the picture
  int32_t cost;        // stamina
  int32_t dailyLimit;  // battles per day

  // Rewards for a victory.
  int32_t experience;      // experience for the player
  int32_t heroExperience;  // experience for each hero in the lineup
  int32_t silver;
  int32_t drop;  // id of a _t_SMissionDropInfo

  // The slots of the monsters. The mission uses the first `usedMonsterSlots` of them. `monsterCount` is the number of
  // slots that aren't empty, and has no column.
  std::array<Monster, 8> monsters;
  int32_t usedMonsterSlots;
  int32_t monsterCount;

  int32_t iSummonerLev;  // unused
  std::array<int32_t, 3> unused4;
  std::array<int32_t, 2> unused12;
  std::array<int32_t, 4> unused15;
  std::array<int32_t, 4> unused44;
  std::array<int32_t, 8> unused49;
};

// The missions, from MissionBaseData.txt.
class CMissionBaseDataList : public Table<SMissionBaseData> {
 public:
  CMissionBaseDataList();
  const SMissionBaseData* GetMissionBaseByID(int32_t missionId) const;
};

// The rewards that the monsters of a mission can leave behind.
struct _t_SMissionDropInfo {
  struct Drop {
    int32_t kind, id, count;  // same meaning as in Goods
    int32_t chance;           // percent

    static Columns<Drop> columns() { return {&Drop::kind, &Drop::id, &Drop::count, &Drop::chance}; }
  };
  int32_t id;
  int32_t count;  // number of `drops` in use
  std::array<Drop, 5> drops;
};

// The drops of missions, from DesignDrop.txt.
class CMissionDropInfoList : public Table<_t_SMissionDropInfo> {
 public:
  CMissionDropInfoList();
  const _t_SMissionDropInfo* GetMissionDropInfoByID(int32_t dropId) const;
};

// A monster.
struct SMonsterBaseData {
  uint32_t id;
  char name[24];
  int32_t picture;  // number in the names of the pictures
  int32_t level;
  std::array<int32_t, 5> skills;  // skill ids, or 0

  // Percentage of the usual strength at the monster's level. Only the server uses it.
  int32_t strength;

  // Appearance of the monster in a battle. The fields have the same meaning as in SHeroBaseData.
  int32_t distanceAttackType;
  int32_t attackOffsetX, attackOffsetY;
  float height;

  std::array<int32_t, 2> unused3;
  std::array<int32_t, 2> unused10;
  int64_t unused21;
};

// The monsters, from MonsterBaseData.txt.
class CMonsterBaseDataList : public Table<SMonsterBaseData> {
 public:
  CMonsterBaseDataList();
  const SMonsterBaseData* GetMonsterBaseByID(int32_t monsterId) const;
};

// --- Chapters ---

// A chapter of the story. Its idle battles start by themselves, again and again. A victory over its boss opens the next
// chapter.
struct SChapterBaseData {
  int32_t id;
  char name[24];
  int32_t level;                     // recommended player level
  int32_t bossMission;               // id of the mission with the boss
  std::array<int32_t, 20> missions;  // ids of the idle battles, or 0

  // Seconds between two idle battles while the player is in the game. The server can send another number.
  int32_t interval;

  // Seconds between two idle battles while the player is away. Only the server uses this field.
  int32_t awayInterval;

  int32_t unused2;
  std::array<int32_t, 3> unused4;
  std::array<int32_t, 3> unused9;
  int32_t unused13;
};

// The chapters, from StoryBaseData.txt.
class CChapterBaseDataList : public Table<SChapterBaseData> {
 public:
  CChapterBaseDataList();
  const SChapterBaseData* GetChapterBaseByID(int32_t chapterId) const;
};

// --- Tasks of the main line: rewards for the player's progress ---

// A task. The *clearance tasks* ask for one chapter of the story after the other. Their ids are consecutive.
struct SMainLineRewardBaseData {
  int32_t id;
  const char* text;

  // Goal that the player must reach: 1 a level, 2 the end of a chapter, 3 a number of partners in the lineup, 4 an
  // enhancement of a piece of equipment, 10 a rank in the arena, 11 the beginning of a chapter (a clearance task).
  // `target` is this level, chapter, number, enhancement or rank.
  int32_t kind, target;

  int32_t level;  // required player level
  std::array<Goods, 5> rewards;
};

// The tasks of the main line, from Task.txt.
class CMainLineRewardBaseData : public Table<SMainLineRewardBaseData> {
 public:
  CMainLineRewardBaseData();
  const SMainLineRewardBaseData* GetMainLineRewardBaseDataByID(int32_t taskId) const;

 private:
  void onLoaded(bool isComplete) override;
};

// Values that are set when the tasks are loaded.
extern int32_t g_iMainLineRewardNum;                // number of tasks
extern std::vector<int32_t> g_MainLineRewardAllID;  // ids of all tasks
extern int32_t g_szPKTargetArray[20];               // arena ranks that tasks ask for

// The id of the clearance task for chapter n is g_MapTaskBeginIndex + n.
extern int32_t g_MapTaskBeginIndex;

// Ids of the tasks that the hub offers now. Only the first Data::g_events.cMainLineRewardLen elements are valid. The
// list is long enough for all tasks.
extern std::vector<int32_t> g_MainLineRewardID;

// --- Dungeons of the adventure hub ---

// A dungeon of the rush river or the valley: a chain of battles, which the player can repeat after a reset.
struct SHuoDongBaseData {
  int32_t id;  // 0 or less if the row is empty
  char name[30];
  char description[64];
  int32_t picture;  // number of a picture; unused
  int32_t level;    // required player level

  int32_t stageCount;                // number of `missions` in use
  std::array<int32_t, 20> missions;  // mission ids
  std::array<Goods, 4> rewards;

  int32_t canReset;                    // 0 or 1
  std::array<int32_t, 8> resetPrices;  // ingots, by number of earlier resets

  int32_t unused5;
  int32_t unused47;
  std::array<int32_t, 19> unused49;
};

// The dungeons of the rush river, from ldlhBaseData.dat, or those of the valley, from bhgBaseData.dat.
class CHuoDongBaseDataList : public Table<SHuoDongBaseData> {
 public:
  CHuoDongBaseDataList();
  const SHuoDongBaseData* GetHDBaseByID(int32_t index) const;  // index counts from 0
};

// A level of the four powers that strengthen a player in the dreamland.
struct SQMHJSWBaseData {
  struct Power {
    int32_t bonus;  // percent
    int32_t price;  // soul points for this level

    static Columns<Power> columns() { return {&Power::bonus, &Power::price}; }
  };
  int32_t level;
  std::array<Power, 4> powers;
};

// The levels of dreamland powers, from DreamlandPower.dat.
class CQMHJSWBaseData : public Table<SQMHJSWBaseData> {
 public:
  CQMHJSWBaseData();
  const SQMHJSWBaseData* GetQMHJSWBase(int32_t level) const;
};

// --- Nobody reads these tables yet; they are kept for code that builds on the client ---

// A dialogue of the story.
struct SStoryTalkBaseData {
  struct Line {
    // The speaker. "1" stands for the player's own picture or name.
    char picture[32];  // file name
    int32_t side;      // 1 left, 2 right
    char speaker[32];  // name

    const char* text;

    static Columns<Line> columns() { return {&Line::picture, &Line::side, &Line::speaker, &Line::text}; }
  };
  uint32_t id;
  int32_t lineCount;  // number of `lines` in use
  std::array<Line, 8> lines;

  std::array<int32_t, 5> unused0;
  std::array<int32_t, 2> unused6;
};

// The dialogues, from StoryTalkBaseData.dat.
class CStoryTalkBaseDataList : public Table<SStoryTalkBaseData> {
 public:
  CStoryTalkBaseDataList();
  const SStoryTalkBaseData* GetStoryTalkBaseByID(uint16_t talkId) const;
};

// The introduction of a chapter.
struct SStoryIntroData {
  int32_t id;
  const char* text;
};

// The introductions, from storyIntro.dat.
class CStoryIntroData : public Table<SStoryIntroData> {
 public:
  CStoryIntroData();
  const char* GetStoryIntroData(uint32_t id) const;  // an empty text if there is none
};

}  // namespace Halvorn
