#pragma once

#include "tests/game/GameTest.h"

namespace Halvorn {

// Sends messages about the daily tasks, by which the client notices that a new day has begun. This is a GameTest only
// because receive() is protected there.
struct NewDay : GameTest {
  // Sends the list of all tasks, none of which has any progress. Servers do this with each login and at midnight.
  static void receiveTasksWithoutProgress() {
    constexpr uint8_t kTaskList = 65;  // sub id
    constexpr size_t kTasks = 21, kBytesPerTask = 5;
    receive(2, kTaskList, peer::Body().u8(kTasks).zeros(kTasks * kBytesPerTask));
  }
  // Begins a new day: lets the progress in a task fall to 0, which never happens within a day.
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
