#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/Accounts.h"
#include "peer/Bots.h"
#include "peer/HeroStrength.h"
#include "peer/Random.h"
#include "peer/Roles.h"
#include "peer/Tables.h"
#include "peer/Things.h"
#include "peer/Wire.h"

namespace peer {

class Session;

// Returns the time of this machine in milliseconds since 1970.
int64_t systemClock();

// Everything that the login server, the game server and the web server have in common: the game's tables, the time, the
// accounts, the roles, and what the areas store for all roles together.
struct World {
  struct Settings {
    std::filesystem::path data;     // folder of the saved files
    std::filesystem::path content;  // folder of the game's content
    uint64_t seed = 0;              // seed of the random numbers
    // Seconds between battles. If this isn't set, each chapter has an interval of its own.
    std::optional<int> battleInterval;
    // Milliseconds by which the world's time is ahead of the machine's time.
    int64_t clockOffset = 0;
    // Seconds by which the players' time zone is ahead of UTC.
    int64_t utcOffset = 0;
    uint16_t gamePort = 0;
    // Values of the areas' options, by name. See Area::Option.
    std::map<std::string, std::string> areaOptions;
    // Returns the machine's time in milliseconds since 1970. Tests have clocks of their own.
    std::function<int64_t()> machineClock = systemClock;

    // Returns the number that was given for an area's option, or `defaultValue` if the option wasn't given.
    int numberOption(const std::string& option, int defaultValue) const;
  };

  // Loads the saved files. Throws, with a text for the user, if one is damaged.
  explicit World(const Settings& chosen);

  const Settings settings;
  const Tables tables;
  Random random;  // draws all random numbers of the game
  Roles roles;
  Accounts accounts;

  // The sessions of all players who are in the game, by role id.
  std::map<uint32_t, Session*> activeSessions;
  // Messages that couldn't be sent because the player's connection had ended, by role id. The client receives them when
  // it reconnects.
  std::map<uint32_t, std::vector<Packet>> undelivered;

  // --- Time ---
  // All moments are in milliseconds since 1970.

  // Returns the current time. It never goes back, not even if the machine's clock is put back.
  int64_t now() const;
  // Returns the current time in the players' time zone. Events that begin at a certain time of the day need it.
  int64_t localNow() const { return now() + 1000 * settings.utcOffset; }
  // Returns the number of days since 1970. A new day begins at midnight in the players' time zone.
  int64_t today() const;

  // Returns the seconds until a moment, rounded up. Clients show them as a countdown.
  uint32_t secondsUntil(int64_t moment) const;
  // Returns whether a moment has passed, or will pass in the next second. If a request is only allowed after a
  // countdown, its handler must use this function, because the countdowns of clients can end up to a second early.
  bool hasPassed(int64_t moment) const { return now() + 1000 >= moment; }

  // Puts the world's time forward, so that tests needn't wait.
  void skip(int64_t milliseconds) { clockOffset_ += milliseconds; }
  // Follows the machine's clock. Once a second, also starts new days, calls the areas, and saves all changes. So it can
  // be called as often as convenient. Throws if saving has failed for minutes.
  void tick();

  // --- State that all roles share ---

  // Returns the object of this type, which an area stores for all roles together: `world.shared<Guilds>()`. States.h
  // explains how to declare such a type.
  template <class T>
  T& shared() {
    return shared_.get<T>();
  }
  template <class T>
  const T& shared() const {
    return shared_.get<T>();
  }
  // Applies a JSON merge patch to the objects that shared() returns. The patch contains each object under its `kName`.
  // Throws, with a text for the user, if the patch has an unknown field.
  void change(const nlohmann::json& patch);

  // --- Players ---
  // For these functions, bots are players, too. A bot has a Role like any player, but no Session. Its id is below
  // Roles::kFirstId.

  // Returns the role or the bot with this id, or null.
  const Role* player(uint32_t id) const;
  // Returns all roles and all bots.
  std::vector<const Role*> players() const;
  bool isNameTaken(const std::string& name) const;
  // Returns the session in which this role is played, or null if the role isn't in the game.
  Session* sessionOf(uint32_t role) const;

  // Writes all changes to the saved files.
  void save();

 private:
  void loadSharedObjects();
  void followMachineClock();
  void disconnectPlayers();
  void startNewDays();
  void trySaving();

  States<World> shared_;
  std::map<std::string, JsonFile> sharedFiles_;  // keys are the objects' `kName`
  Bots bots_;

  // Draws the random numbers of Area::everySecond. If `random` drew them, the result of a request would depend on the
  // seconds that have passed before it, and not only on the seed and the earlier requests.
  Random everySecondRandom_{settings.seed};

  // The current time is the sum of the machine's time and these two values, in milliseconds. The correction compensates
  // for a machine's clock that was put back, see followMachineClock(). The offset is chosen by the user or a test.
  int64_t clockCorrection_ = 0;
  int64_t clockOffset_ = settings.clockOffset;
  // The sum of the machine's time and `clockCorrection_` at the last tick.
  int64_t lastCorrectedTime_ = 0;

  int64_t lastSecond_ = 0;  // seconds since 1970, at the last tick
  int unsavedSeconds_ = 0;  // seconds since saving began to fail
};

// Adds experience to the role, and raises its level if the experience is sufficient. Returns whether the level has
// risen. If so, the caller must send the new level to the client and then call Area::onLevelUp.
bool gainExperience(const World& world, Role& role, uint32_t gained);

// Starts a new day for the role, unless its last day is still today. Returns whether a new day has started.
bool startNewDayIfDue(World& world, Role& role);

}  // namespace peer
