#pragma once

#include <cstdint>
#include <initializer_list>

#include "peer/Bytes.h"

// Messages about battles and their rewards, as a game server sends them. The tests of the campaign use them, too.
namespace Halvorn {

// Sub ids of messages with main id 2. The message Player has the player's values after a login.
namespace PlayerReply {
constexpr uint8_t Refusal = 1, Player = 8, IdleChapter = 11, NewValues = 15, Drops = 16, ItemUsed = 18;
constexpr uint8_t NobleFirstWinners = 47, NobleProgress = 48;
}  // namespace PlayerReply

// Sub ids of messages with main id 8.
namespace BattleReply {
constexpr uint8_t Announcement = 2, Record = 3;
constexpr uint8_t SweepBegun = 7;  // a sweep or quick battles have begun
constexpr uint8_t Report = 8;      // report of a sweep, of quick battles, or of the player's absence
constexpr uint8_t DreamlandOffer = 9, WorldBossAttack = 11, StageReward = 14;
constexpr uint8_t BossSweep = 13, NobleSweep = 15, NobleSweepDrops = 16, ReincarnationSweep = 21;
}  // namespace BattleReply

// Items. The copper key opens wooden chests, and the silver key opens iron ones.
constexpr uint16_t kIronSand = 502;
constexpr uint16_t kWoodenChest = 601, kCopperKey = 602;
constexpr uint16_t kIronChest = 603, kSilverKey = 604;

inline peer::Body itemDrop(uint16_t itemId, uint32_t count, uint64_t pileUid) {
  constexpr uint8_t kItemKind = 0;
  return peer::Body().u16(itemId).u32(count).u8(kItemKind).u64(pileUid);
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

// These functions return a chest in a message about battles.
inline peer::Body chestWithItem(uint16_t chestId, uint16_t itemId, uint32_t count) {
  return peer::Body().u16(chestId).u16(1).u16(itemId).u32(count);
}
inline peer::Body chestWithIngots(uint16_t chestId, uint32_t ingots) {
  return peer::Body().u16(chestId).u16(5).u16(0).u32(ingots);
}
inline peer::Body closedChest(uint16_t chestId) { return peer::Body().u16(chestId).u16(0).u16(0).u32(1); }

// Returns the message about the chapter of the idle battles. `winRate` is in percent.
inline peer::Body idleChapter(uint16_t chapter, uint16_t winRate) {
  constexpr uint16_t kSecondsBetweenBattles = 20;
  return peer::Body().u16(chapter).zeros(6).u16(kSecondsBetweenBattles).u16(winRate).padTo(22);
}

}  // namespace Halvorn
