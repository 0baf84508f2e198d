#pragma once

#include <cstdint>
#include <initializer_list>

#include "peer/Bytes.h"

// Messages that a game server sends about battles and their rewards. The tests of battles and of the campaign use them.
namespace Halvorn {

// Sub ids of messages with main id 2.
namespace PlayerReply {
constexpr uint8_t Refusal = 1;
constexpr uint8_t Player = 8;      // all values, at a login
constexpr uint8_t NewValues = 15;  // some values, when they change
constexpr uint8_t IdleChapter = 11, Drops = 16, ItemUsed = 18;
constexpr uint8_t NobleFirstWinners = 47, NobleProgress = 48;
}  // namespace PlayerReply

// Sub ids of messages with main id 8. `SweepBegun` also begins quick battles. `Report` has the results of a sweep, of
// quick battles, or of the idle battles during the player's absence.
namespace BattleReply {
constexpr uint8_t Announcement = 2, Record = 3;  // a battle's teams and its course
constexpr uint8_t SweepBegun = 7, Report = 8;
constexpr uint8_t DreamlandOffer = 9, WorldBossAttack = 11, StageReward = 14;
constexpr uint8_t BossSweep = 13, NobleSweep = 15, NobleSweepDrops = 16, ReincarnationSweep = 21;
}  // namespace BattleReply

// Items. The copper key opens wooden chests, and the silver key opens iron ones.
constexpr uint16_t kIronSand = 502;
constexpr uint16_t kWoodenChest = 601, kCopperKey = 602;
constexpr uint16_t kIronChest = 603, kSilverKey = 604;

constexpr uint8_t kItemDrop = 0;  // kind of a drop

// Returns the record of an item in a drop message. `pileUid` is the unique id of the pile that the item belongs to.
inline peer::Body itemDrop(uint16_t itemId, uint32_t count, uint64_t pileUid) {
  return peer::Body().u16(itemId).u32(count).u8(kItemDrop).u64(pileUid);
}
// Returns a drop message that contains only items.
inline peer::Body itemDrops(std::initializer_list<peer::Body> drops) {
  peer::Body body;
  body.u16(static_cast<uint16_t>(drops.size()));
  for (const peer::Body& drop : drops) {
    body.raw(drop.bytes());
  }
  return body.zeros(10);  // no objects of other kinds
}

// These functions return the record of a chest that a battle has brought.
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

// Returns the message about the chapter of the idle battles. `winRate` is in percent. The records of chests can follow.
inline peer::Body idleChapter(uint16_t chapter, uint16_t winRate) {
  constexpr uint16_t kSecondsBetweenBattles = 20;
  return peer::Body().u16(chapter).zeros(6).u16(kSecondsBetweenBattles).u16(winRate).padTo(22);
}

// Returns the reward for a stage of a noble house: silver, and one piece of iron sand if `pileUid` isn't 0.
inline peer::Body stageReward(uint64_t pileUid, uint32_t silver) {
  return peer::Body().u8(kItemDrop).u16(kIronSand).u64(pileUid).u32(silver);
}

}  // namespace Halvorn
