#pragma once

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "peer/Accounts.h"
#include "peer/Bots.h"
#include "peer/Random.h"
#include "peer/Roles.h"
#include "peer/Tables.h"
#include "peer/Things.h"
#include "peer/Wire.h"

namespace peer {

class Session;
struct Properties;

int64_t systemClock();  // milliseconds since 1970

// What both servers know.
struct World {
  struct Settings {
    std::filesystem::path data;
    std::filesystem::path content;
    uint64_t seed = 0;
    std::optional<int> interval;  // seconds between battles, in place of what the chapters say
    int64_t clock = 0;            // milliseconds by which the world is ahead
    int64_t zone = 0;             // seconds by which the players' clocks differ from universal time
    uint16_t gamePort = 0;
    std::map<std::string, std::string> more;  // options of the areas, such as "--season"
    std::function<int64_t()> machineClock = systemClock;

    int number(const std::string& option, int usual) const {  // of those areas
      const auto chosen = more.find(option);
      return chosen == more.end() ? usual : std::atoi(chosen->second.c_str());
    }
  };

  explicit World(const Settings& chosen);

  const Settings settings;
  const Tables tables;
  Random random;
  Roles roles;
  Accounts accounts;
  std::map<uint32_t, Session*> activeSessions;  // by role id
  // By role id: what its client was to hear when the connection had ended already. A reconnect brings it.
  std::map<uint32_t, std::vector<Packet>> missed;

  // --- Time ---

  int64_t now() const;  // milliseconds since 1970; a clock that is put back is not followed
  // The same by the clocks of the players: what begins at midnight or at noon does so there.
  int64_t localNow() const { return now() + 1000 * settings.zone; }
  int64_t today() const { return localNow() / (24 * 3600 * 1000); }  // days since 1970
  // What clients begin with when they count whole seconds down to a moment. They are up to one ahead then, and what
  // they offer is asked for before it is time: a request asks whether its moment `hasPassed`.
  uint32_t secondsUntil(int64_t moment) const {
    return static_cast<uint32_t>(std::max<int64_t>(moment - now() + 999, 0) / 1000);
  }
  bool hasPassed(int64_t moment) const { return now() + 1000 >= moment; }
  // Puts the clock on, for whoever does not want to wait.
  void skip(int64_t milliseconds) { ahead_ += milliseconds; }
  // Lets a second pass, if one has: areas go on, days turn, and all that has changed is written down. What can't be
  // written is tried again with the next one; throws when that has gone on for minutes.
  void tick();

  // --- What all roles share ---

  // An area's struct (see States.h) in a file of its own: world.shared<Guilds>().
  template <class T>
  T& shared() {
    return shared_.get<T>();
  }
  template <class T>
  const T& shared() const {
    return shared_.get<T>();
  }
  // Applies a JSON merge patch to all of that, by name. Throws with a text for the user when it does not fit.
  void change(const nlohmann::json& patch);

  // Anybody, there or away: a role, or somebody made up. Null for nobody.
  const Role* player(uint32_t id) const;
  // All of them: the roles, and those who are made up.
  std::vector<const Role*> players() const;
  bool isNameTaken(const std::string& name) const;  // by any of them
  // Null when that role is not in the game.
  Session* sessionOf(uint32_t role) const;

  void save();

 private:
  // Follows this machine's clock, unless that was put back.
  void followClock();
  std::filesystem::path sharedFile(const std::string& name) const {
    return settings.data / "shared" / (name + ".json");
  }

  States<World> shared_;
  std::map<std::string, KeptFile> sharedFiles_;
  Bots bots_;
  // For what happens by itself each second: how many have passed must not change the luck of those who play.
  Random idleRandom_{settings.seed};
  int64_t lastSecond_ = 0;
  int64_t ahead_ = settings.clock;
  int64_t latest_ = 0, missing_ = 0;  // the time that this machine has had, and what its clock lacks of it
  int unsavedSeconds_ = 0;
};

// What a hero can still spend on training.
uint16_t potentialOf(const World& world, const Role& role, const Hero& hero);
// How far its spirit can rise: each evolution may let it go further.
uint8_t spiritLimitOf(const World& world, const Hero& hero);
// A hero's properties with all that strengthens it; for messages, fights and ranks.
Properties totalProperties(const World& world, const Role& role, const Hero& hero);
// The number that players compare.
int combatPower(const Properties& properties);
// That of the lineup, and that of the lead hero alone.
int combatPower(const World& world, const Role& role);
int leadHeroCombatPower(const World& world, const Role& role);
// How many heroes may stand in the lineup at a level. The first place belongs to the lead hero.
int openLineupSlots(const World& world, int level);
// Who stands in the lineup, by their places: the lead hero first.
std::vector<const Hero*> lineupHeroes(const Role& role);

// Tells whether the level has risen; then the areas and the player have to know.
bool gainExperience(const World& world, Role& role, uint32_t gained);

// What a role counts by the day begins anew, if its day is over. Tells whether it was.
bool startNewDayIfDue(World& world, Role& role);

}  // namespace peer
