#pragma once

#include "tests/game/GameTest.h"

namespace Halvorn {

// Messages about the daily tasks. They show the client that a new day has begun, because the player's progress in the
// tasks never becomes smaller within a day.
//
// The base class is GameTest only because receive() is protected there.
struct NewDay : GameTest {
  // Simulates the server's list of all tasks, without any progress. The list arrives at each login and at midnight.
  static void receiveTasksWithoutProgress() {
    constexpr uint8_t kTaskList = 65;  // sub id
    constexpr size_t kTasks = 21, kBytesPerTask = 5;
    receive(2, kTaskList, peer::Body().u8(kTasks).zeros(kTasks * kBytesPerTask));
  }
  // Simulates the beginning of a new day: the player first has progress in a task, and then none.
  static void begin() {
    constexpr uint8_t kTaskProgress = 80;  // sub id
    constexpr uint16_t kTask = 2;
    constexpr int32_t kProgress = 10;
    constexpr bool kIsClaimed = false;
    receive(2, kTaskProgress, peer::Body().u16(kTask).i32(kProgress).u8(kIsClaimed));
    receiveTasksWithoutProgress();
  }
};

}  // namespace Halvorn
