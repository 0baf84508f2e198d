#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "peer/Bytes.h"

// Messages that a game server sends about battles and their rewards, for tests that pass them to the client. Each
// function returns the body of a message, or a record that is a part of one.
namespace Halvorn {

// Sub ids of messages with main id 2.
namespace PlayerReply {
constexpr uint8_t Refusal = 1;
constexpr uint8_t Player = 8;      // all of the player's values, at a login
constexpr uint8_t NewValues = 15;  // only the changed values
constexpr uint8_t IdleChapter = 11, Drops = 16, ItemUsed = 18;
constexpr uint8_t NobleFirstWinners = 47, NobleProgress = 48;
}  // namespace PlayerReply

// Sub ids of messages with main id 8.
namespace BattleReply {
constexpr uint8_t Announcement = 2;  // the two teams of a battle
constexpr uint8_t Record = 3;        // the course of a battle
constexpr uint8_t SweepBegun = 7;    // beginning of a sweep or of quick battles
constexpr uint8_t Report = 8;        // see SweepReport
constexpr uint8_t DreamlandOffer = 9, WorldBossAttack = 11, StageReward = 14;
constexpr uint8_t BossSweep = 13, NobleSweep = 15, NobleSweepDrops = 16, ReincarnationSweep = 21;
}  // namespace BattleReply

// Items. The copper key opens wooden chests, and the silver key opens iron ones.
constexpr uint16_t kIronSand = 502;
constexpr uint16_t kWoodenChest = 601, kCopperKey = 602;
constexpr uint16_t kIronChest = 603, kSilverKey = 604;

// --- Drops and chests ---

constexpr uint8_t kItemDrop = 0;  // kind of a drop

// Returns the record of an item in a drop message. `pileUid` is the unique id of the pile that the item belongs to.
inline peer::Body itemDrop(uint16_t itemId, uint32_t count, uint64_t pileUid) {
  return peer::Body().u16(itemId).u32(count).u8(kItemDrop).u64(pileUid);
}
// Returns a drop message that contains only items. The message has a list for each kind of object, and each list begins
// with its length.
inline peer::Body itemDrops(std::initializer_list<peer::Body> drops) {
  constexpr size_t kOtherLists = 5;
  peer::Body body;
  body.u16(static_cast<uint16_t>(drops.size()));
  for (const peer::Body& drop : drops) {
    body.raw(drop.bytes());
  }
  return body.zeros(kOtherLists * sizeof(uint16_t));
}

// These functions return the record of a chest that a battle has brought. If the player has a key, the server opens the
// chest at once, and the record contains what was in it. Without a key, the chest stays closed.
inline peer::Body chestWithItem(uint16_t chestId, uint16_t itemId, uint32_t count) {
  constexpr uint16_t kItem = 1;
  return peer::Body().u16(chestId).u16(kItem).u16(itemId).u32(count);
}
inline peer::Body chestWithIngots(uint16_t chestId, uint32_t ingots) {
  constexpr uint16_t kIngots = 5;
  return peer::Body().u16(chestId).u16(kIngots).zeros(2).u32(ingots);
}
inline peer::Body closedChest(uint16_t chestId) {
  constexpr uint32_t kChests = 1;
  return peer::Body().u16(chestId).zeros(4).u32(kChests);
}

// --- Battles that the player watches ---

// Seconds between the beginnings of two idle battles, according to idleChapter().
constexpr uint16_t kSecondsBetweenBattles = 20;

// Returns the message about the *idle battles*, which start by themselves, again and again, and all belong to one
// chapter. `winRate` is in percent. If a battle has brought chests, append their number (u16) and their records.
inline peer::Body idleChapter(uint16_t chapter, uint16_t winRate) {
  constexpr size_t kSize = 22;  // includes further statistics, which are 0
  return peer::Body().u16(chapter).zeros(6).u16(kSecondsBetweenBattles).u16(winRate).padTo(kSize);
}

// A battle against monsters.
struct MonsterBattle {
  uint8_t kind;  // a Data::PveKind
  uint16_t chapter;
  uint16_t mission;
  bool isBoss = false;  // whether the opponent is the chapter's boss
};
// Returns the part of a battle's record that says which battle it was.
inline peer::Body originOf(const MonsterBattle& battle) {
  constexpr uint8_t kAgainstMonsters = 1;
  peer::Body origin;
  origin.u8(kAgainstMonsters).u8(battle.kind).u16(battle.chapter).u16(battle.isBoss).u16(battle.mission);
  return origin.zeros(16);
}

// Returns the reward for a stage of a noble house: silver, and one piece of iron sand if `pileUid` isn't 0.
inline peer::Body stageReward(uint64_t pileUid, uint32_t silver) {
  return peer::Body().u8(kItemDrop).u16(kIronSand).u64(pileUid).u32(silver);
}

// --- Sweeps, quick battles and attacks, which the player doesn't watch ---

// Returns the message that confirms the beginning of a sweep or of quick battles. `quickBattlesToday` is the number of
// times that the player has started quick battles today.
inline peer::Body sweepBegun(uint32_t quickBattlesToday = 1) { return peer::Body().u32(quickBattlesToday).zeros(4); }

// The report about a sweep, about quick battles, or about the idle battles during the player's absence.
struct SweepReport {
  uint32_t experience = 0;
  uint32_t silver = 0;
  uint32_t seconds = 0;  // duration of the battles
  uint32_t battles = 0;

  // Numbers of found pieces of equipment. The server has sold some of them at once.
  struct Pieces {
    int16_t found = 0;
    int16_t sold = 0;
  };
  Pieces white = {}, green = {}, blue = {};  // by quality, which is a colour

  std::vector<peer::Body> chests = {};  // records of chests
};
inline peer::Body bodyOf(const SweepReport& report) {
  constexpr size_t kSizeWithoutChests = 36;  // includes the pieces of two better qualities, which are 0
  peer::Body body;
  body.u32(report.experience).u32(report.silver).u32(report.seconds).u32(report.battles);
  for (const SweepReport::Pieces& pieces : {report.white, report.green, report.blue}) {
    body.i16(pieces.found).i16(pieces.sold);
  }
  body.padTo(kSizeWithoutChests).u16(static_cast<uint16_t>(report.chests.size()));
  for (const peer::Body& chest : report.chests) {
    body.raw(chest.bytes());
  }
  return body;
}

// Returns the result of the sweep of a noble house.
inline peer::Body nobleSweep(uint16_t stage) {
  constexpr uint8_t kTimes = 1;
  constexpr uint32_t kExperience = 120, kSilver = 400;
  return peer::Body().u8(kTimes).u16(stage).u32(kExperience).u32(kSilver);
}

// The result of the player's attack on the world boss.
struct AttackResult {
  int32_t damage = 0;
  uint32_t realmPoints = 0;  // reward
  uint32_t heraldry = 0;     // reward
  bool isBossKilled = false;
  int32_t rank = 0;  // the player's rank among the attackers
};
inline peer::Body bodyOf(const AttackResult& attack) {
  peer::Body body;
  body.i32(attack.damage).u32(attack.realmPoints).u32(attack.heraldry);
  return body.i32(attack.isBossKilled).i32(attack.rank);
}

}  // namespace Halvorn
