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

// Everything that the login server, the game server and the web server share: the game's tables, the time, the
// accounts, the roles, and what the areas store for all roles together.
struct World {
  struct Settings {
    std::filesystem::path data;               // folder of the saved files
    std::filesystem::path content;            // folder of the game's content
    uint64_t seed = 0;                        // of the random numbers
    std::optional<int> interval;              // seconds between battles, in place of the chapters' intervals
    int64_t clockOffset = 0;                  // milliseconds by which the world's time is ahead of the machine's
    int64_t zone = 0;                         // seconds by which the players' time zone is ahead of UTC
    uint16_t gamePort = 0;                    // of the game server
    std::map<std::string, std::string> more;  // values of the areas' options, by name (see Area::Option)
    std::function<int64_t()> machineClock = systemClock;  // replaced by tests

    // Returns the number that was given for an area's option, or `defaultValue` if the option wasn't given.
    int number(const std::string& option, int defaultValue) const;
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
  // Messages that couldn't be sent because the player's connection had ended, by role id. They are sent when the client
  // reconnects.
  std::map<uint32_t, std::vector<Packet>> missed;

  // --- Time ---
  // All moments are in milliseconds since 1970.

  // Returns the current time. If the machine's clock is put back, the world's time isn't.
  int64_t now() const;
  // Returns the time that the players' clocks show. Use it for events that begin at a certain time of the day.
  int64_t localNow() const { return now() + 1000 * settings.zone; }
  // Returns the number of days since 1970. It changes at the players' midnight.
  int64_t today() const;

  // Returns the seconds until a moment, rounded up. Clients show them as a countdown.
  uint32_t secondsUntil(int64_t moment) const;
  // Returns whether a moment has passed, or will in the next second. Requests that are only allowed after a countdown
  // must use this, because the countdowns of clients can end up to a second early.
  bool hasPassed(int64_t moment) const { return now() + 1000 >= moment; }

  // Puts the world's time forward.
  void skip(int64_t milliseconds) { clockOffset_ += milliseconds; }
  // Does what has to happen every second: starts new days, calls the areas, and saves all changes. The program calls
  // this function more often, but further calls in the same second do nothing. Throws if saving has failed for minutes.
  void tick();

  // --- State that all roles share ---

  // Returns the object of this type that an area stores for all roles together: `world.shared<Guilds>()`. States.h
  // explains how to declare such a type.
  template <class T>
  T& shared() {
    return shared_.get<T>();
  }
  template <class T>
  const T& shared() const {
    return shared_.get<T>();
  }
  // Changes these objects by a JSON merge patch, in which each object has its `kName`. Throws, with a text for the
  // user, if the patch has an unknown field.
  void change(const nlohmann::json& patch);

  // --- Players ---
  // Role ids below Roles::kFirstId belong to bots.

  // Returns the role or the bot with this id, or null.
  const Role* player(uint32_t id) const;
  // Returns all roles and all bots.
  std::vector<const Role*> players() const;
  bool isNameTaken(const std::string& name) const;
  // Returns the session that plays this role, or null if the role isn't in the game.
  Session* sessionOf(uint32_t role) const;

  // Writes all changes to the saved files.
  void save();

 private:
  void loadShared();
  void followMachineClock();
  void disconnectPlayers();
  void startNewDays();
  void trySaving();

  States<World> shared_;
  std::map<std::string, KeptFile> sharedFiles_;  // by the `kName` of their object
  Bots bots_;

  // Replaces `random` while Area::everySecond runs. Otherwise the time between two requests would change the random
  // numbers of the second one, and the same seed wouldn't always give the same results.
  Random everySecondRandom_{settings.seed};

  int64_t lastSecond_ = 0;                      // second of the last tick that did something
  int64_t clockOffset_ = settings.clockOffset;  // see Settings::clockOffset
  int64_t latestTime_ = 0;                      // time of the last tick, without clockOffset_
  int64_t clockCorrection_ = 0;                 // added to the machine's clock after it was put back
  int unsavedSeconds_ = 0;                      // seconds in which saving has failed
};

// Adds experience to the role, and raises its level if the experience is enough. Returns whether the level has risen.
// If so, the caller must send the new level and then call Area::onLevelUp.
bool gainExperience(const World& world, Role& role, uint32_t gained);

// Ends the role's day and starts today, unless the role's day is today already. Returns whether a new day has started.
bool startNewDayIfDue(World& world, Role& role);

}  // namespace peer
