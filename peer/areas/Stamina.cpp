// The recovery of stamina: points with which the player pays for sweeps of missions. While he has fewer points than the
// limit for his level, he gets one back every four minutes.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"

namespace peer {
namespace {

constexpr int64_t kMillisecondsPerPoint = 240'000;

// Sub ids of main id 2.
enum StaminaMessage : uint8_t { PointsRecovered = 21 };

// The recovery of a role's stamina.
struct Recovery {
  static constexpr const char* kName = "recovery";
  // The moment when the wait for the next point began, in milliseconds since 1970. 0 while the stamina is full.
  int64_t since = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recovery, since)
};

uint32_t staminaLimit(const World& world, const Role& role) {
  return static_cast<uint32_t>(world.tables["PlayerBaseData"][role.level].number(PlayerColumn::StaminaLimit));
}

// Returns whether the role's recovery must begin or end, or whether the role gets a point.
bool isUpdateDue(const World& world, const Role& role) {
  const int64_t waitBegan = role.state<Recovery>().since;
  const bool isRecovering = waitBegan != 0;
  const bool isFull = role.stamina >= staminaLimit(world, role);
  if (isFull) return isRecovering;  // the recovery must end
  if (!isRecovering) return true;   // the recovery must begin
  return world.now() - waitBegan >= kMillisecondsPerPoint;
}

// Gives the role the points for the time that it has waited, and sends their number to the player.
void recoverPoints(World& world, Role& role) {
  int64_t& waitBegan = role.state<Recovery>().since;
  const uint32_t missingPoints = staminaLimit(world, role) - role.stamina;
  const int64_t pointsForTime = (world.now() - waitBegan) / kMillisecondsPerPoint;
  const int64_t points = std::min<int64_t>(pointsForTime, missingPoints);
  role.stamina += static_cast<uint32_t>(points);

  // The rest of the time counts for the next point, unless the stamina is full now.
  const bool isFull = points == missingPoints;
  waitBegan = isFull ? 0 : waitBegan + points * kMillisecondsPerPoint;

  if (Session* session = world.sessionOf(role.id)) {
    session->send(2, PointsRecovered, Body().u8(static_cast<uint8_t>(points)));
  }
}

// Ends the recovery if the stamina is full, and otherwise begins or continues it.
void updateRecovery(World& world, Role& role) {
  int64_t& waitBegan = role.state<Recovery>().since;
  const bool isRecovering = waitBegan != 0;
  const bool isFull = role.stamina >= staminaLimit(world, role);
  if (isFull) {
    waitBegan = 0;
  } else if (isRecovering) {
    recoverPoints(world, role);
  } else {
    waitBegan = world.now();
  }
}

void updateAllRecoveries(World& world) {
  for (const auto& [id, role] : world.roles.all()) {
    // find() is only called for roles that change, because Roles::save() looks for changes in every role that find()
    // has returned.
    if (isUpdateDue(world, role)) updateRecovery(world, *world.roles.find(id));
  }
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kSecondsUntilNextPoint = 171;  // offset in the record
  const int64_t waitBegan = role.state<Recovery>().since;
  const bool isRecovering = waitBegan != 0;

  // While the stamina is full, the record contains the whole wait for a point, because the next recovery begins with
  // it.
  const int64_t timeWaited = isRecovering ? world.now() - waitBegan : 0;
  const int64_t timeLeft = std::clamp<int64_t>(kMillisecondsPerPoint - timeWaited, 0, kMillisecondsPerPoint);
  record.set<uint32_t>(kSecondsUntilNextPoint, static_cast<uint32_t>(timeLeft / 1000));
}

const AddArea stamina({
    .fillPlayerRecord = fillPlayerRecord,
    .everySecond = updateAllRecoveries,
});

}  // namespace
}  // namespace peer
