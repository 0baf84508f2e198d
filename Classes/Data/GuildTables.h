#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Guilds: levels, check-ins, dungeon, exercise room; and guild trade with its skills, maps and escorts.
namespace Halvorn {

// --- The guild ---

struct _SUnitedCheckinBasedata {
  int32_t vipLevel;
  std::array<int32_t, 3> checkins;  // a day, by kind
};

class CUnitedCheckinBasedata : public Table<_SUnitedCheckinBasedata> {
 public:
  CUnitedCheckinBasedata();
  const _SUnitedCheckinBasedata* GetSUnitedCheckinBasedataByID(int32_t vipLevel) const;
};

// By kind of check-in, in the order of the file.
struct _SUnitedCheckinReward {
  int32_t value0;
  int32_t price;
  int32_t value2;
  int32_t contribution;
  int32_t experience;
};

class CUnitedCheckinReward : public Table<_SUnitedCheckinReward> {
 public:
  CUnitedCheckinReward();
  std::vector<_SUnitedCheckinReward> GetSUnitedCheckinRewards() const { return {begin(), end()}; }
};

struct _SUnitedBasedata {
  int32_t level;
  int32_t experience;  // to the next level
  int32_t members;     // at most
  int32_t officers;    // at most
};

class CUnitedBasedata : public Table<_SUnitedBasedata> {
 public:
  CUnitedBasedata();
  const _SUnitedBasedata* GetSUnitedBasedataByID(int32_t level) const;
};

struct _SUnitedChapterBasedata {
  int32_t id;
  const char* name;
  const char* text;
  int32_t life;
  std::array<int32_t, 2> values4;
  int32_t chapter;     // of the story, that the player must have reached
  int32_t resetPrice;  // from the guild's funds
  std::array<int32_t, 3> values8;
  std::array<int32_t, 3> items;  // that it gives
};

class CUnitedChapterBasedata : public Table<_SUnitedChapterBasedata> {
 public:
  CUnitedChapterBasedata();
  const _SUnitedChapterBasedata* GetSUnitedChapterBasedataByID(int32_t chapter) const;
  int32_t GetSUnitedChapterBasedataSize() const { return static_cast<int32_t>(index().size()); }
};

struct _SGHExerciseRoomData {
  int32_t level;
  int32_t guildLevel;   // required
  int32_t buildPrice;   // from the guild's funds
  int32_t playerLevel;  // from which the room trains no more
  int32_t price;        // ingots, of an exercise
  int32_t experience;
  int32_t times;  // a day
};

class CGHExerciseRoomData : public Table<_SGHExerciseRoomData> {
 public:
  CGHExerciseRoomData();
  const _SGHExerciseRoomData* GetGHExerciseRoomData(int32_t level) const;
  int8_t GetGHExerciseRoomMaxLevel() const { return static_cast<int8_t>(size()); }
};

// --- Guild trade ---

struct _SBusinessSkillRole {
  uint16_t hero;
  std::bitset<256> types;  // of trade skills that the hero can have
};

class CBusinessSkillRoleData : public Table<_SBusinessSkillRole> {
 public:
  CBusinessSkillRoleData();
  const _SBusinessSkillRole* GetBusinessSkillRoleData(uint16_t heroId) const;
  bool CheckRoleHaveSKill(uint16_t heroId, uint8_t type) const;
};

struct _SBusinessSkillBase {
  struct Quality {
    std::bitset<256> maps;  // that a hero of this quality may work on
    int32_t levelCap;
    char name[10];
  };
  uint8_t type;  // 1 escort, 2 gathering herbs
  char name[10];
  std::array<Quality, 6> qualities;
};

class CBusinessSkillBaseData : public Table<_SBusinessSkillBase> {
 public:
  CBusinessSkillBaseData();
  const _SBusinessSkillBase* GetBusinessSkillData(uint8_t type) const;
};

struct _SBusinessSkillLearn {
  struct Requirement {
    int16_t level;  // of the player
    uint8_t value;
  };
  struct Cost {
    uint8_t kind;  // 1 item, 5 ingots, 6 silver
    int16_t id;
    int32_t count;
  };
  uint8_t type;
  char name[10];
  std::array<Requirement, 5> requirements;  // by quality
  std::array<Cost, 10> costs;               // two for each quality
};

class CBusinessSkillLearnData : public Table<_SBusinessSkillLearn> {
 public:
  CBusinessSkillLearnData();
  const _SBusinessSkillLearn* GetBusinessSkillLearnData(uint8_t type) const;
};

struct _SBusinessMap {
  int32_t id;
  const char* name;
  int32_t duration;  // seconds
  int32_t value3;
  std::array<uint8_t, 5> skills;  // types that the map supports, 0 for none
  const char* notice;
  const char* tip;
};

class CBusinessMapData : public Table<_SBusinessMap> {
 public:
  CBusinessMapData();
  const _SBusinessMap* GetBusinessMapInfoById(int32_t mapId) const;
  const _SBusinessMap* GetBusinessMapInfoByIndex(int32_t position) const;  // in the order of the ids
  static bool isHaveBusinessSkillType(const _SBusinessMap* map, uint8_t type);
  int32_t GetBusinessMapNumber(uint8_t type) const;
  std::vector<int32_t> GetBusinessMaps(uint8_t type) const;
};

struct _SSociatyConvoyData {
  int32_t level;
  int32_t guildLevel;  // required
  int32_t price;       // from the guild's funds
  std::array<int32_t, 5> maps;
};

class CSociatyConvoyData : public Table<_SSociatyConvoyData> {
 public:
  CSociatyConvoyData();
  const _SSociatyConvoyData* GetSociatyConvoyData(int32_t level) const;
};

struct _SBusinessVipData {
  int32_t vipLevel;
  int32_t members;  // places of a team, of five
  int32_t teams;    // of four
};

class CBusinessVipData : public Table<_SBusinessVipData> {
 public:
  CBusinessVipData();
  const _SBusinessVipData* GetBusinessVipData(int32_t vipLevel) const;
  int32_t GetBusinessVipDataSize() const { return static_cast<int32_t>(index().size()); }
};

}  // namespace Halvorn
