#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Tables of the guilds and their trade.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// --- Check-in: a member's daily donation, of which there are three kinds ---

// How many check-ins a player of a VIP level can make.
struct _SUnitedCheckinBasedata {
  int32_t vipLevel;
  std::array<int32_t, 3> checkins;  // per day, by kind
};

// The check-ins by VIP level, from SociatySignin.txt.
class CUnitedCheckinBasedata : public Table<_SUnitedCheckinBasedata> {
 public:
  CUnitedCheckinBasedata();
  const _SUnitedCheckinBasedata* GetSUnitedCheckinBasedataByID(int32_t vipLevel) const;
};

// The price and the effects of a kind of check-in. The first row is for the first kind, and so on.
struct _SUnitedCheckinReward {
  int32_t unused0;
  int32_t price;  // silver for the first kind, otherwise ingots
  int32_t unused2;
  int32_t contribution;  // for the member and the guild's funds
  int32_t experience;    // for the guild
};

// The kinds of check-ins, from SociatySigninAward.txt.
class CUnitedCheckinReward : public Table<_SUnitedCheckinReward> {
 public:
  CUnitedCheckinReward();
  std::vector<_SUnitedCheckinReward> GetSUnitedCheckinRewards() const { return {begin(), end()}; }
};

// --- Levels, dungeon and exercise room ---

// A level of a guild.
struct _SUnitedBasedata {
  int32_t level;
  int32_t experience;  // needed for the next level
  int32_t members;     // highest number of members
  int32_t officers;    // highest number of officers
};

// The levels of guilds, from SociatyBase.txt.
class CUnitedBasedata : public Table<_SUnitedBasedata> {
 public:
  CUnitedBasedata();
  const _SUnitedBasedata* GetSUnitedBasedataByID(int32_t level) const;
};

// A chapter of the guild dungeon, where all members attack the same boss.
struct _SUnitedChapterBasedata {
  int32_t id;
  const char* name;
  const char* text;  // description, not shown
  int32_t life;      // life of the boss

  int32_t chapter;     // required chapter of the story
  int32_t resetPrice;  // paid from the guild's funds

  // The rewards.
  int32_t silver;
  int32_t contribution;
  std::array<int32_t, 3> items;  // ids

  std::array<int32_t, 3> unused8;
};

// The chapters of the guild dungeon, from SociatyCopy.txt.
class CUnitedChapterBasedata : public Table<_SUnitedChapterBasedata> {
 public:
  CUnitedChapterBasedata();
  const _SUnitedChapterBasedata* GetSUnitedChapterBasedataByID(int32_t chapter) const;
  int32_t GetSUnitedChapterBasedataSize() const { return static_cast<int32_t>(index().size()); }
};

// A level of a guild's exercise room, where members buy experience.
struct _SGHExerciseRoomData {
  int32_t level;

  // What the guild needs to build the level.
  int32_t guildLevel;
  int32_t buildPrice;  // paid from the guild's funds

  // The exercises. From the level `playerLevel` on, players can't make any.
  int32_t playerLevel;
  int32_t price;  // ingots
  int32_t experience;
  int32_t times;  // exercises per day
};

// The levels of exercise rooms, from SociatyExpRoom.txt.
class CGHExerciseRoomData : public Table<_SGHExerciseRoomData> {
 public:
  CGHExerciseRoomData();
  const _SGHExerciseRoomData* GetGHExerciseRoomData(int32_t level) const;
  int8_t GetGHExerciseRoomMaxLevel() const { return static_cast<int8_t>(size()); }
};

// --- Trade: the guild's escorts, robberies and herb trips ---
//
// Heroes work on maps: they escort goods or gather herbs. For each type of work, they have a trade skill with a quality
// from 0 (not learnt) to 5.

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
  // Returns whether a hero can learn a trade skill.
  bool CheckRoleHaveSKill(uint16_t heroId, uint8_t type) const;
};

// A trade skill.
struct _SBusinessSkillBase {
  // What heroes can do with a quality of the skill.
  struct Quality {
    std::bitset<256> maps;  // ids of permitted maps
    int32_t levelCap;       // skill's highest level
    char name[10];
  };

  uint8_t type;  // 1 escort, 2 herb trip
  char name[10];
  std::array<Quality, 6> qualities;
};

// The trade skills, from BusinessSkillBase.txt.
class CBusinessSkillBaseData : public Table<_SBusinessSkillBase> {
 public:
  CBusinessSkillBaseData();
  const _SBusinessSkillBase* GetBusinessSkillData(uint8_t type) const;
};

// What it takes to learn a trade skill and to raise its quality.
struct _SBusinessSkillLearn {
  // What the player needs.
  struct Requirement {
    int16_t level;  // player's level
    uint8_t unused;
  };

  // A part of the price.
  struct Cost {
    uint8_t kind;  // 1 items, 5 ingots, 6 silver
    int16_t id;    // item id
    int32_t count;
  };

  uint8_t type;  // type of trade skill
  char name[10];

  // Both arrays are in the order of the hero's present quality. Each quality has one requirement and two costs.
  std::array<Requirement, 5> requirements;
  std::array<Cost, 10> costs;
};

// The lessons for trade skills, from BusinessSkillLearn.txt.
class CBusinessSkillLearnData : public Table<_SBusinessSkillLearn> {
 public:
  CBusinessSkillLearnData();
  const _SBusinessSkillLearn* GetBusinessSkillLearnData(uint8_t type) const;
};

// A map where heroes work.
struct _SBusinessMap {
  int32_t id;
  const char* name;
  int32_t duration;               // seconds of work
  int32_t worth;                  // factor of the earnings
  std::array<uint8_t, 5> skills;  // permitted trade skills, or 0
  const char* notice;             // description
  const char* tip;                // how to unlock the map
};

// The maps, from BusinessSkillMap.txt.
class CBusinessMapData : public Table<_SBusinessMap> {
 public:
  CBusinessMapData();
  const _SBusinessMap* GetBusinessMapInfoById(int32_t mapId) const;

  // Returns the map at this position in the order of the ids, or null.
  const _SBusinessMap* GetBusinessMapInfoByIndex(int32_t position) const;

  // Returns whether heroes can use a trade skill on the map, which can be null.
  static bool isHaveBusinessSkillType(const _SBusinessMap* map, uint8_t type);
  // Return the number and the ids of the maps for a trade skill.
  int32_t GetBusinessMapNumber(uint8_t type) const;
  std::vector<int32_t> GetBusinessMaps(uint8_t type) const;
};

// A level of a guild's camp, from which the escorts leave.
struct _SSociatyConvoyData {
  int32_t level;

  // What the guild needs to build the level.
  int32_t guildLevel;
  int32_t price;  // paid from the guild's funds

  std::array<int32_t, 5> maps;  // ids of open maps
};

// The levels of camps, from SociatyConvoy.txt.
class CSociatyConvoyData : public Table<_SSociatyConvoyData> {
 public:
  CSociatyConvoyData();
  const _SSociatyConvoyData* GetSociatyConvoyData(int32_t level) const;
};

// The escorts of players of a VIP level.
struct _SBusinessVipData {
  int32_t vipLevel;
  int32_t members;  // highest number per escort
  int32_t teams;    // simultaneous escorts
};

// The escorts by VIP level, from BusinessVip.txt.
class CBusinessVipData : public Table<_SBusinessVipData> {
 public:
  CBusinessVipData();
  const _SBusinessVipData* GetBusinessVipData(int32_t vipLevel) const;
  int32_t GetBusinessVipDataSize() const { return static_cast<int32_t>(index().size()); }
};

}  // namespace Halvorn
