#pragma once

#include <vector>

#include "Classes/Data/WelfareTables.h"

// The daily tasks: small goals with a reward, such as "win ten battles", which the player can reach again each day.
namespace Halvorn {

// A task is identified by its index, as in Data::g_events.finishCount. Tables and messages use its id instead, which is
// greater by 1.
namespace DailyTask {
enum Index : int {
  ChapterBoss,
  Chat,
  WonBattles,
  ArenaDuels,
  PartnerTraining,
  WorldBoss,
  Smelting,
  MallPurchase,
  NobleHouses,
  HerbTrip,
  Escort,
  Robbery,
  GuildCheckIn,
  HeartDemons,
  Venture,
  Forging,
  Enhancement,
  Acupoint,
  Unused,  // task that is never offered
  WealthGod,
  Reincarnation,
  Count
};
constexpr int idOf(int task) { return task + 1; }
}  // namespace DailyTask

// Returns the table row of a task, or null if the table lacks it.
const WelfareInfo* findDailyTaskRow(int task);

// Returns how often the player has done the task today.
int timesDoneToday(int task);

// Returns whether the player has done the task often enough for its reward. The task must have a table row.
bool isDailyTaskFinished(int task);

// Returns the tasks that the player is offered: first the finished ones, whose rewards he can claim, and then those
// that he can still do today.
std::vector<int> offeredDailyTasks();

// Opens the screen on which the player can do the task.
void openDailyTask(int task);

}  // namespace Halvorn
