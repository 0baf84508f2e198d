#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Tables of the guilds and their trade.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Check-in ---

// The check-ins that a VIP level allows. A check-in is a daily donation to the player's guild. There are three kinds.
struct _SUnitedCheckinBasedata {
  int32_t vipLevel;
  std::array<int32_t, 3> checkins;  // check-ins per day, indexed by kind
};

// The check-ins by VIP level, from SociatySignin.txt.
class CUnitedCheckinBasedata : public Table<_SUnitedCheckinBasedata> {
 public:
  CUnitedCheckinBasedata();
  const _SUnitedCheckinBasedata* GetSUnitedCheckinBasedataByID(int32_t vipLevel) const;
};

// The price and the effects of one kind of check-in.
struct _SUnitedCheckinReward {
  // Silver for the first kind of check-in, ingots for the two others.
  int32_t price;

  // Increase of the guild's funds, and of the player's own contribution.
  int32_t contribution;

  int32_t experience;  // experience that the guild gains
  int32_t unused0;
  int32_t unused2;
};

// The three kinds of check-ins, from SociatySigninAward.txt.
class CUnitedCheckinReward : public Table<_SUnitedCheckinReward> {
 public:
  CUnitedCheckinReward();
  std::vector<_SUnitedCheckinReward> GetSUnitedCheckinRewards() const { return {begin(), end()}; }
};

// --- Levels, dungeon and exercise room ---

// A level of a guild.
struct _SUnitedBasedata {
  int32_t level;
  int32_t experience;  // experience needed for the next level
  int32_t members;     // highest number of members
  int32_t officers;    // highest number of officers
};

// The levels of guilds, from SociatyBase.txt.
class CUnitedBasedata : public Table<_SUnitedBasedata> {
 public:
  CUnitedBasedata();
  const _SUnitedBasedata* GetSUnitedBasedataByID(int32_t level) const;
};

// A chapter of the guild dungeon. All members of the guild attack the same boss.
struct _SUnitedChapterBasedata {
  int32_t id;
  const char* name;
  const char* text;  // description
  int32_t life;      // life of the boss

  // Chapter of the story that ordinary members must have reached before they can attack the boss. Officers can always
  // attack it.
  int32_t requiredStoryChapter;

  int32_t resetPrice;  // cost to the guild's funds

  // Rewards for an attack. Of the items, the player gets only some.
  int32_t silver;
  int32_t contribution;
  std::array<int32_t, 3> items;  // item ids

  std::array<int32_t, 3> unused8;
};

// The chapters of the guild dungeon, from SociatyCopy.txt.
class CUnitedChapterBasedata : public Table<_SUnitedChapterBasedata> {
 public:
  CUnitedChapterBasedata();
  const _SUnitedChapterBasedata* GetSUnitedChapterBasedataByID(int32_t chapter) const;
  int32_t GetSUnitedChapterBasedataSize() const { return keyCount(); }
};

// A level of a guild's exercise room. Members of the guild can buy experience there.
struct _SGHExerciseRoomData {
  int32_t level;

  // Requirements for building the level.
  int32_t guildLevel;
  int32_t buildPrice;  // cost to the guild's funds

  // Players of this level or a higher one can't exercise.
  int32_t playerLevelLimit;

  int32_t price;       // ingots for one exercise
  int32_t experience;  // experience from one exercise
  int32_t times;       // exercises per day
};

// The levels of exercise rooms, from SociatyExpRoom.txt.
class CGHExerciseRoomData : public Table<_SGHExerciseRoomData> {
 public:
  CGHExerciseRoomData();
  const _SGHExerciseRoomData* GetGHExerciseRoomData(int32_t level) const;
  int8_t GetGHExerciseRoomMaxLevel() const { return static_cast<int8_t>(size()); }  // the first level is 1
};

// --- Trade ---
//
// In the guild's trade, heroes transport goods (*escorts*) or gather herbs (*herb trips*). Both take place on *maps*,
// and take some time. A hero needs a *trade skill*: type 1 for escorts, type 2 for herb trips. A trade skill has a
// level, and a quality from 0 (not learnt) to 5.

// The trade skills that a hero can learn.
struct _SBusinessSkillRole {
  uint16_t hero;           // hero id
  std::bitset<256> types;  // types of trade skills
};

// The heroes with trade skills, from BusinessSkillRoleData.txt.
class CBusinessSkillRoleData : public Table<_SBusinessSkillRole> {
 public:
  CBusinessSkillRoleData();
  const _SBusinessSkillRole* GetBusinessSkillRoleData(uint16_t heroId) const;
  // Returns whether a hero can learn the trade skill of this type.
  bool CheckRoleHaveSKill(uint16_t heroId, uint8_t type) const;
};

// A trade skill.
struct _SBusinessSkillBase {
  // A quality of the skill.
  struct Quality {
    std::bitset<256> maps;  // ids of the permitted maps
    int32_t levelCap;       // highest level of the skill
    char name[10];
  };

  uint8_t type;
  char name[10];
  std::array<Quality, 6> qualities;  // indexed by quality, 0 to 5
};

// The trade skills, from BusinessSkillBase.txt.
class CBusinessSkillBaseData : public Table<_SBusinessSkillBase> {
 public:
  CBusinessSkillBaseData();
  const _SBusinessSkillBase* GetBusinessSkillData(uint8_t type) const;
};

// The lessons of a trade skill. Each lesson raises the quality by 1, the first one from 0 to 1.
struct _SBusinessSkillLearn {
  // Requirements for a lesson.
  struct Requirement {
    int16_t level;  // player level
    uint8_t unused;
  };

  // A part of a lesson's price.
  struct Cost {
    uint8_t kind;  // 0 nothing, 1 items, 5 ingots, 6 silver
    int16_t id;    // item id
    int32_t count;
  };

  uint8_t type;
  char name[10];  // name of the skill
  std::array<Requirement, 5> requirements;
  std::array<Cost, 10> costs;  // two for each lesson
};

// The lessons of all trade skills, from BusinessSkillLearn.txt.
class CBusinessSkillLearnData : public Table<_SBusinessSkillLearn> {
 public:
  CBusinessSkillLearnData();
  const _SBusinessSkillLearn* GetBusinessSkillLearnData(uint8_t type) const;
};

// A map for escorts and herb trips.
struct _SBusinessMap {
  int32_t id;
  const char* name;
  const char* notice;             // description
  const char* tip;                // hint on unlocking the map
  int32_t duration;               // seconds until the heroes return
  int32_t worth;                  // factor of the earnings
  std::array<uint8_t, 5> skills;  // types of trade skills
};

// The maps, from BusinessSkillMap.txt.
class CBusinessMapData : public Table<_SBusinessMap> {
 public:
  CBusinessMapData();
  const _SBusinessMap* GetBusinessMapInfoById(int32_t mapId) const;
  // Returns the map at this position, counted from 0 in the order of the ids. Returns null if there is none.
  const _SBusinessMap* GetBusinessMapInfoByIndex(int32_t position) const;

  // Returns whether heroes can use the trade skill of this type on a map. Returns false if `map` is null.
  static bool isHaveBusinessSkillType(const _SBusinessMap* map, uint8_t type);
  // Returns the number of maps on which heroes can use the trade skill of this type.
  int32_t GetBusinessMapNumber(uint8_t type) const;
  // Returns the ids of the maps on which heroes can use the trade skill of this type, in ascending order.
  std::vector<int32_t> GetBusinessMaps(uint8_t type) const;
};

// A level of a guild's camp. Escorts begin at the camp, and its level decides which maps they can use.
struct _SSociatyConvoyData {
  int32_t level;

  // Requirements for building the level.
  int32_t guildLevel;
  int32_t price;  // cost to the guild's funds

  std::array<int32_t, 5> maps;  // ids of the maps
};

// The levels of camps, from SociatyConvoy.txt.
class CSociatyConvoyData : public Table<_SSociatyConvoyData> {
 public:
  CSociatyConvoyData();
  const _SSociatyConvoyData* GetSociatyConvoyData(int32_t level) const;
};

// The escorts that a VIP level allows.
struct _SBusinessVipData {
  int32_t vipLevel;
  int32_t members;  // heroes per escort, up to 5
  int32_t teams;    // escorts at once, up to 4
};

// The escorts by VIP level, from BusinessVip.txt.
class CBusinessVipData : public Table<_SBusinessVipData> {
 public:
  CBusinessVipData();
  const _SBusinessVipData* GetBusinessVipData(int32_t vipLevel) const;
  int32_t GetBusinessVipDataSize() const { return keyCount(); }
};

}  // namespace Halvorn
