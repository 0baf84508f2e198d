#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SHuoDongBaseData;
class CHuoDongBaseDataList;
}  // namespace Halvorn

namespace Halvorn::Data {

// The event dungeons of one kind: each is a chain of missions, fought one after the other until it is reset. They count
// from 0 here, and from 1 in messages.
class EventDungeons {
 public:
  // By the kind of their battles, PVE_RUSH_RIVER for the rush river and PVE_VALLEY for the valley; none for others.
  static const EventDungeons* of(int pveKind);

  int kind() const { return kind_; }
  uint8_t entrySubId() const { return entry_; }  // of the request that begins a battle, in main id 8

  const SHuoDongBaseData* row(size_t dungeon) const;  // none where there is no dungeon
  size_t count() const;                               // those in the table
  GameNet::SSCInstanceInfo* record(size_t dungeon) const;

  // Of a dungeon that has a row.
  int stages(size_t dungeon) const;
  int progress(size_t dungeon) const;     // stages that are cleared in this run
  int nextMission(size_t dungeon) const;  // the one that is to be fought, or the last
  bool wasStarted(size_t dungeon) const;  // its first stage was won once,
  bool wasPassed(size_t dungeon) const;   // its last one was
  int resetPrice(size_t dungeon) const;   // of the next reset
  int resetsLeft(size_t dungeon) const;   // today
  int resetsAllowed(int vipLevel) const;  // 0 when the table doesn't know the level

  void win(size_t dungeon, uint16_t mission) const;  // the next stage
  void reset(size_t dungeon) const;

 private:
  using Record = GameNet::SSCInstanceInfo* (*)(size_t);
  EventDungeons(int kind, uint8_t entry, Record record) : kind_(kind), entry_(entry), record_(record) {}
  const CHuoDongBaseDataList& table() const;

  int kind_;
  uint8_t entry_;
  Record record_;
};

// --- The dreamland: up to 100 stages in a row, until a battle is lost

struct DreamlandRun {
  static constexpr int kRuns = 2, kStages = 100;
  static int won();    // stages of this run
  static int ended();  // runs, today
  static void win();
  static void end();       // what the run has brought is gone
  static void beginDay();  // the run goes on
};

}  // namespace Halvorn::Data
