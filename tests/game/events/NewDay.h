#pragma once

#include "tests/game/GameTest.h"

namespace Halvorn {

// Messages about the daily tasks. The client recognises by them that a new day has begun.
struct NewDay : GameTest {
  // Sends the list of all tasks, none of which has any progress. A server does this at the login and at midnight.
  static void receiveTasksWithoutProgress() {
    constexpr size_t kTasks = 21, kTaskRecord = 5;  // bytes
    receive(2, 65, peer::Body().u8(kTasks).zeros(kTasks * kTaskRecord));
  }
  // Begins a new day: the progress in a task falls to 0, which never happens within a day.
  static void begin() {
    constexpr uint16_t kTask = 2;
    constexpr int32_t kProgress = 10;
    constexpr bool kIsClaimed = false;
    receive(2, 80, peer::Body().u16(kTask).i32(kProgress).u8(kIsClaimed));
    receiveTasksWithoutProgress();
  }
};

}  // namespace Halvorn
