#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// The story with its chapters and missions, the tasks of the main line, and dungeons.
namespace Halvorn {

// --- Missions ---

// A *mission* is one battle against monsters: of the story, a dungeon, a trial or another part of the game.
struct SMissionBaseData {
  struct Monster {
    int32_t id;  // 0 for an empty slot
    int32_t kind;
    int32_t level;

    static Columns<Monster> columns() { return {&Monster::id, &Monster::kind, &Monster::level}; }
  };

  uint32_t id;
  int32_t iSummonerLev;  // unused
  char name[30];
  const char* description;
  std::array<int32_t, 3> values4;
  int32_t cost;        // stamina
  int32_t dailyLimit;  // battles per day

  // Rewards of a victory.
  int32_t experience;      // for the player
  int32_t heroExperience;  // for each hero of the lineup
  int32_t silver;
  std::array<int32_t, 2> values12;
  int32_t drop;  // id of _t_SMissionDropInfo

  std::array<int32_t, 4> values15;
  int32_t bossCount;  // number of slots in use, not only by bosses
  std::array<Monster, 8> monsters;
  std::array<int32_t, 4> values44;
  int32_t picture;  // number of the picture that stands for the mission
  std::array<int32_t, 8> values49;

  int32_t monsterCount;  // number of slots that aren't empty
};

class CMissionBaseDataList : public Table<SMissionBaseData> {
 public:
  CMissionBaseDataList();
  const SMissionBaseData* GetMissionBaseByID(int32_t missionId) const;
};

// Rewards that monsters can leave behind.
struct _t_SMissionDropInfo {
  struct Drop {
    int32_t kind, id, count;  // as in Goods
    int32_t chance;           // percent

    static Columns<Drop> columns() { return {&Drop::kind, &Drop::id, &Drop::count, &Drop::chance}; }
  };
  int32_t id;
  int32_t count;  // number of drops in use
  std::array<Drop, 5> drops;
};

class CMissionDropInfoList : public Table<_t_SMissionDropInfo> {
 public:
  CMissionDropInfoList();
  const _t_SMissionDropInfo* GetMissionDropInfoByID(int32_t dropId) const;
};

struct SMonsterBaseData {
  uint32_t id;
  char name[24];
  int32_t picture;  // number of the monster's pictures
  std::array<int32_t, 2> values3;
  std::array<int32_t, 5> skills;  // ids
  std::array<int32_t, 2> values10;
  int32_t level;
  int32_t strength;  // percent of what is usual at the level; used only by the server
  int64_t value21;

  // The monster in a battle. The fields have the same meaning as in SHeroBaseData.
  int32_t attackOffsetX, attackOffsetY;
  int32_t distanceAttackType;
  float height;
};

class CMonsterBaseDataList : public Table<SMonsterBaseData> {
 public:
  CMonsterBaseDataList();
  const SMonsterBaseData* GetMonsterBaseByID(int32_t monsterId) const;
};

// --- Chapters ---

// Chapter of the story. Its *idle battles* start by themselves, again and again. A victory over its boss opens the next
// chapter.
struct SChapterBaseData {
  int32_t id;
  char name[24];
  int32_t value2;
  int32_t level;  // recommended player level
  std::array<int32_t, 3> values4;
  int32_t interval;      // seconds between two idle battles, unless the server sends another number
  int32_t awayInterval;  // the same while the player is away; used only by the server
  std::array<int32_t, 3> values9;
  int32_t bossMission;  // id
  int32_t value13;
  std::array<int32_t, 20> missions;  // ids, of the idle battles
};

class CChapterBaseDataList : public Table<SChapterBaseData> {
 public:
  CChapterBaseDataList();
  const SChapterBaseData* GetChapterBaseByID(int32_t chapterId) const;
};

// Dialogue of the story. Nobody reads this table yet.
struct SStoryTalkBaseData {
  struct Line {
    char picture[32];  // file name of the speaker's picture, or "1" for the player's own
    int32_t side;      // of the picture: 1 left, 2 right
    char speaker[32];  // name, or "1" for the player's own
    const char* text;

    static Columns<Line> columns() { return {&Line::picture, &Line::side, &Line::speaker, &Line::text}; }
  };
  std::array<int32_t, 5> values0;
  uint32_t id;
  std::array<int32_t, 2> values6;
  int32_t lineCount;
  std::array<Line, 8> lines;
};

class CStoryTalkBaseDataList : public Table<SStoryTalkBaseData> {
 public:
  CStoryTalkBaseDataList();
  const SStoryTalkBaseData* GetStoryTalkBaseByID(uint16_t talkId) const;
};

// Introduction of a chapter. Nobody reads this table yet.
struct SStoryIntroData {
  int32_t id;
  const char* text;
};

class CStoryIntroData : public Table<SStoryIntroData> {
 public:
  CStoryIntroData();
  const char* GetStoryIntroData(uint32_t id) const;  // an empty text if there is none
};

// --- Tasks of the main line ---

// Task that rewards the player's progress. The *clearance tasks* ask for one chapter of the story after the other, and
// have consecutive ids.
struct SMainLineRewardBaseData {
  int32_t id;
  const char* text;
  int32_t kind;    // 1 level, 2 chapters, 3 partners, 4 equipment, 10 arena rank, 11 clearance task
  int32_t target;  // what the player must reach
  int32_t level;   // required player level
  std::array<Goods, 5> rewards;
};

class CMainLineRewardBaseData : public Table<SMainLineRewardBaseData> {
 public:
  CMainLineRewardBaseData();
  const SMainLineRewardBaseData* GetMainLineRewardBaseDataByID(int32_t taskId) const;

 private:
  void loaded(bool whole) override;
};

// Values from the table of tasks.
extern int32_t g_iMainLineRewardNum;                // number of tasks
extern std::vector<int32_t> g_MainLineRewardAllID;  // ids of all tasks
extern int32_t g_szPKTargetArray[20];               // targets of the arena ranks
extern int32_t g_MapTaskBeginIndex;                 // id of the first clearance task, minus 1

// Ids of the tasks that the hub offers now, at the front of the list. It is as long as g_MainLineRewardAllID, and
// filled with zeros when the table is loaded.
extern std::vector<int32_t> g_MainLineRewardID;

// --- Dungeons ---

// Dungeon of the rush river or the valley: a chain of battles, which the player can repeat after a reset.
struct SHuoDongBaseData {
  int32_t id;  // 0 for an unused row
  char name[30];
  char description[64];
  int32_t level;    // required player level
  int32_t picture;  // number of the picture with the name
  int32_t value5;
  int32_t canReset;                    // 0 or 1
  std::array<int32_t, 8> resetPrices;  // ingots, by the number of earlier resets
  std::array<Goods, 4> rewards;
  std::array<int32_t, 20> missions;  // ids
  int32_t value47;
  int32_t stageCount;  // number of missions in use
  std::array<int32_t, 19> values49;
};

class CHuoDongBaseDataList : public Table<SHuoDongBaseData> {
 public:
  CHuoDongBaseDataList();
  const SHuoDongBaseData* GetHDBaseByID(int32_t index) const;  // from 0
};

// Level of the four powers that strengthen the player in the dreamland. He buys them for soul points.
struct SQMHJSWBaseData {
  struct Power {
    int32_t bonus;  // percent
    int32_t price;  // of this level

    static Columns<Power> columns() { return {&Power::bonus, &Power::price}; }
  };
  int32_t level;
  std::array<Power, 4> powers;
};

class CQMHJSWBaseData : public Table<SQMHJSWBaseData> {
 public:
  CQMHJSWBaseData();
  const SQMHJSWBaseData* GetQMHJSWBase(int32_t level) const;
};

}  // namespace Halvorn
