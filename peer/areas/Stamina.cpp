// Stamina, which sweeps of missions cost. If the player has fewer points than the limit for his level, he gets one back
// every four minutes.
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

// Returns whether recover() would change the role.
bool isRecoveryDue(const World& world, const Role& role) {
  const int64_t since = role.state<Recovery>().since;
  const bool isFull = role.stamina >= staminaLimit(world, role);
  const bool isRecovering = since != 0;
  if (isFull) return isRecovering;
  return !isRecovering || world.now() - since >= kMillisecondsPerPoint;
}

// Begins or ends the recovery, or gives the role the points for the time that has passed.
void recover(World& world, Role& role) {
  int64_t& since = role.state<Recovery>().since;
  const uint32_t limit = staminaLimit(world, role);
  const bool isFull = role.stamina >= limit;
  const bool isRecovering = since != 0;
  if (isFull) {
    since = 0;
    return;
  }
  if (!isRecovering) {
    since = world.now();
    return;
  }

  const int64_t pointsForTime = (world.now() - since) / kMillisecondsPerPoint;
  const int64_t points = std::min<int64_t>(pointsForTime, limit - role.stamina);
  role.stamina += static_cast<uint32_t>(points);
  since = role.stamina < limit ? since + points * kMillisecondsPerPoint : 0;
  if (Session* session = world.sessionOf(role.id)) {
    session->send(2, PointsRecovered, Body().u8(static_cast<uint8_t>(points)));
  }
}

void everySecond(World& world) {
  for (const auto& [id, role] : world.roles.all()) {
    // Roles::find marks the role as changed. So it isn't called for roles that stay the same.
    if (isRecoveryDue(world, role)) recover(world, *world.roles.find(id));
  }
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kSecondsUntilNextPoint = 171;
  const int64_t since = role.state<Recovery>().since;
  const bool isRecovering = since != 0;

  // Without a recovery, clients get the whole interval, with which the next recovery will begin.
  int64_t timeLeft = kMillisecondsPerPoint;
  if (isRecovering) {
    timeLeft = std::clamp<int64_t>(since + kMillisecondsPerPoint - world.now(), 0, kMillisecondsPerPoint);
  }
  record.set<uint32_t>(kSecondsUntilNextPoint, static_cast<uint32_t>(timeLeft / 1000));
}

const AddArea stamina({
    .fillPlayerRecord = fillPlayerRecord,
    .everySecond = everySecond,
});

}  // namespace
}  // namespace peer
