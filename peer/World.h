#pragma once

#include <filesystem>
#include <map>
#include <optional>

#include "peer/Accounts.h"
#include "peer/Random.h"
#include "peer/Roles.h"
#include "peer/Tables.h"

namespace peer {

class Session;

// What both servers know.
struct World {
  struct Settings {
    std::filesystem::path data;
    std::filesystem::path content;
    uint64_t seed = 0;
    std::optional<int> interval;  // seconds between battles, in place of what the chapters say
    uint16_t gamePort = 0;
  };

  explicit World(const Settings& chosen)
      : settings(chosen),
        tables(Tables::load(chosen.content)),
        random(chosen.seed),
        roles(chosen.data / "roles"),
        accounts(chosen.data) {}

  const Settings settings;
  const Tables tables;
  Random random;
  Roles roles;
  Accounts accounts;
  std::map<uint32_t, Session*> playing;  // by role id
};

}  // namespace peer
