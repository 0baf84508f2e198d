#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/Records.h"

namespace Halvorn {
struct SHuoDongBaseData;
class CHuoDongBaseDataList;
}  // namespace Halvorn

namespace Halvorn::Data {

// The *event dungeons* of the rush river or those of the valley. A dungeon is a chain of missions, which are called its
// stages. The player wins one after the other in a *run*. The next day begins a new run, and so does a reset, which
// costs ingots.
//
// Functions number the dungeons from 0, messages from 1.
class EventDungeons {
 public:
  // Returns the dungeons for PVE_RUSH_RIVER or PVE_VALLEY, or null for other kinds of battles.
  static const EventDungeons* of(int pveKind);

  int kind() const { return kind_; }                  // a PveKind
  uint8_t entrySubId() const { return entrySubId_; }  // sub id of battle requests

  size_t count() const;                               // table rows, including empty ones
  const SHuoDongBaseData* row(size_t dungeon) const;  // null for an empty row

  // Returns the player's progress in a dungeon, or null if the number of the dungeon is too high.
  GameNet::SSCInstanceInfo* record(size_t dungeon) const;

  // The functions below expect a dungeon whose table row isn't empty.

  int stages(size_t dungeon) const;       // number of stages
  int progress(size_t dungeon) const;     // stages won in this run
  bool wasStarted(size_t dungeon) const;  // the first stage was ever won
  bool wasPassed(size_t dungeon) const;   // the last stage was ever won

  // Returns the mission id of the next stage, or of the last stage if all are won.
  int nextMission(size_t dungeon) const;

  int resetPrice(size_t dungeon) const;   // ingots for the next reset
  int resetsLeft(size_t dungeon) const;   // resets left today
  int resetsAllowed(int vipLevel) const;  // resets per day, 0 for unknown levels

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

// The player's run in the *dreamland*, which has 100 stages in a row. The first defeat ends a run.
struct DreamlandRun {
  static constexpr int kRuns = 2;  // runs per day
  static constexpr int kStages = 100;

  static int stagesWon();  // stages won in this run
  static int runsEnded();  // runs that have ended today

  static void win();  // counts a victory in a stage
  static void end();  // ends the run, removes soul points and powers

  // Sets the ended runs to 0 for a new day. The current run continues.
  static void beginDay();
};

}  // namespace Halvorn::Data
