#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// The campaign: chapters, their missions with monsters and drops, what is said on the way, and the event dungeons.
namespace Halvorn {

// --- Missions ---

struct SMissionBaseData {
  struct Monster {
    int32_t id;  // 0 for an empty place
    int32_t kind;
    int32_t level;

    static Columns<Monster> columns() { return {&Monster::id, &Monster::kind, &Monster::level}; }
  };
  uint32_t id;
  int32_t iSummonerLev;
  char name[30];
  const char* description;
  std::array<int32_t, 3> values4;  // columns 4 to 6
  int32_t cost;                    // stamina of a battle
  int32_t dailyLimit;              // battles a day
  int32_t experience;              // for the player
  int32_t heroExperience;          // for each hero of the lineup
  int32_t silver;
  std::array<int32_t, 2> values12;
  int32_t drop;  // key of CMissionDropInfoList
  std::array<int32_t, 4> values15;
  int32_t bossCount;  // places in use; how many enemies a boss battle shows
  std::array<Monster, 8> monsters;
  std::array<int32_t, 4> values44;
  int32_t picture;  // of the mission's figure
  std::array<int32_t, 8> values49;

  int32_t monsterCount;  // places that are not empty
};

class CMissionBaseDataList : public Table<SMissionBaseData> {
 public:
  CMissionBaseDataList();
  const SMissionBaseData* GetMissionBaseByID(int32_t missionId) const;
};

struct _t_SMissionDropInfo {
  struct Drop {
    int32_t kind, id;  // as in Goods
    int32_t count;
    int32_t chance;

    static Columns<Drop> columns() { return {&Drop::kind, &Drop::id, &Drop::count, &Drop::chance}; }
  };
  int32_t id;
  int32_t count;  // drops in use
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
  int32_t picture;  // head picture and model
  std::array<int32_t, 2> values3;
  std::array<int32_t, 5> skills;
  std::array<int32_t, 2> values10;
  int32_t level;
  int32_t value13;
  int64_t value21;
  int32_t attackOffsetX, attackOffsetY;  // where it lands beside its target
  int32_t distanceAttackType;            // 0: attacks from where it stands
  float height;                          // of the name and the bars over the monster
};

class CMonsterBaseDataList : public Table<SMonsterBaseData> {
 public:
  CMonsterBaseDataList();
  const SMonsterBaseData* GetMonsterBaseByID(int32_t monsterId) const;
};

// --- Chapters ---

struct SChapterBaseData {
  int32_t id;
  char name[24];
  int32_t value2;
  int32_t level;  // recommended
  std::array<int32_t, 3> values4;
  int32_t interval;  // seconds from one battle to the next, when the server has not said otherwise
  std::array<int32_t, 4> values8;
  int32_t bossMission;
  int32_t value13;
  std::array<int32_t, 20> missions;
};

class CChapterBaseDataList : public Table<SChapterBaseData> {
 public:
  CChapterBaseDataList();
  const SChapterBaseData* GetChapterBaseByID(int32_t chapterId) const;
};

struct SStoryTalkBaseData {
  struct Line {
    char picture[32];  // of the speaker, see the talk screens
    int32_t side;      // 1 left, 2 right
    char speaker[32];  // "1" for the player's own name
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

struct SStoryIntroData {
  int32_t id;
  const char* text;
};

class CStoryIntroData : public Table<SStoryIntroData> {
 public:
  CStoryIntroData();
  const char* GetStoryIntroData(uint32_t id) const;  // empty when there is none
};

// --- Main-line tasks ---

struct SMainLineRewardBaseData {
  int32_t id;
  const char* text;
  int32_t kind;
  int32_t target;
  int32_t level;  // of the player, from which the hub offers the task
  std::array<Goods, 5> rewards;
};

class CMainLineRewardBaseData : public Table<SMainLineRewardBaseData> {
 public:
  CMainLineRewardBaseData();
  const SMainLineRewardBaseData* GetMainLineRewardBaseDataByID(int32_t taskId) const;

 private:
  void loaded(bool whole) override;
};

extern int32_t g_iMainLineRewardNum;
extern std::vector<int32_t> g_MainLineRewardAllID;  // the task of every row
extern std::vector<int32_t> g_MainLineRewardID;     // as many zeros, which the hub fills
extern int32_t g_szPKTargetArray[20];               // ranks that the tasks of kind 10 ask for
extern int32_t g_MapTaskBeginIndex;

// --- Event dungeons ---

struct SHuoDongBaseData {
  int32_t id;  // 0 or less: no dungeon
  char name[30];
  char description[64];
  int32_t level;    // required of the player
  int32_t picture;  // of the name
  int32_t value5;
  int32_t canReset;                    // 0: no reset
  std::array<int32_t, 8> resetPrices;  // ingots, by the resets done
  std::array<Goods, 4> rewards;
  std::array<int32_t, 20> missions;
  int32_t value47;
  int32_t stageCount;
  std::array<int32_t, 19> values49;
};

class CHuoDongBaseDataList : public Table<SHuoDongBaseData> {
 public:
  CHuoDongBaseDataList();
  const SHuoDongBaseData* GetHDBaseByID(int32_t index) const;
};

struct SQMHJSWBaseData {
  struct Power {
    int32_t bonus;  // percent
    int32_t price;  // soul points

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
