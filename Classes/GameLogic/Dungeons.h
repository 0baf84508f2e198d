#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SHuoDongBaseData;
class CHuoDongBaseDataList;
}  // namespace Halvorn

namespace Halvorn::Data {

// The *event dungeons* of one kind: those of the rush river or of the valley. Each dungeon is a chain of missions, its
// stages. A *run* lasts until the dungeon is reset, by the player for ingots or by the next day. Dungeons are numbered
// from 0 here, but from 1 in messages.
class EventDungeons {
 public:
  // Returns the dungeons for PVE_RUSH_RIVER or PVE_VALLEY, or null for other kinds of battles.
  static const EventDungeons* of(int pveKind);

  int kind() const { return kind_; }                  // a PveKind
  uint8_t entrySubId() const { return entrySubId_; }  // of the battle request, in main id 8

  size_t count() const;                                    // rows of the table
  const SHuoDongBaseData* row(size_t dungeon) const;       // null for an empty row
  GameNet::SSCInstanceInfo* record(size_t dungeon) const;  // of the player, or null

  // The functions below expect a dungeon that has a row.

  int stages(size_t dungeon) const;
  int progress(size_t dungeon) const;     // stages won in this run
  int nextMission(size_t dungeon) const;  // of the next stage, or of the last one
  bool wasStarted(size_t dungeon) const;  // the first stage was ever won
  bool wasPassed(size_t dungeon) const;   // the last stage was ever won

  int resetPrice(size_t dungeon) const;   // ingots for the next reset
  int resetsLeft(size_t dungeon) const;   // today
  int resetsAllowed(int vipLevel) const;  // each day, 0 for unknown levels

  void win(size_t dungeon, uint16_t missionId) const;  // records a victory in the next stage
  void reset(size_t dungeon) const;                    // begins a new run

 private:
  using FindRecord = GameNet::SSCInstanceInfo* (*)(size_t dungeon);
  EventDungeons(int kind, uint8_t entrySubId, FindRecord findRecord)
      : kind_(kind), entrySubId_(entrySubId), findRecord_(findRecord) {}
  const CHuoDongBaseDataList& table() const;

  int kind_;
  uint8_t entrySubId_;
  FindRecord findRecord_;
};

// The player's progress in the *dreamland*: up to 100 stages in a row. A run ends with the first defeat.
struct DreamlandRun {
  static constexpr int kRuns = 2;  // each day
  static constexpr int kStages = 100;

  static int won();    // stages of this run
  static int ended();  // runs of today

  static void win();       // records a victory
  static void end();       // ends the run, whose soul points and powers are lost
  static void beginDay();  // forgets the ended runs, but not the current one
};

}  // namespace Halvorn::Data
