/*
 * Remembers the roles with good omens in a text file, one role id in each line, and reads it anew
 * for every question or change.
 */
#include "Classes/GameLogic/Omens.h"

#include <cstdint>
#include <set>
#include <sstream>

#include "Classes/GameLogic/Player.h"
#include "engine/Files.h"

namespace Halvorn::Data {
namespace {

namespace files = engine::files;

std::string path() { return files::writablePath() + "omens.txt"; }

// Returns an empty set if there is nothing to read.
std::set<uint32_t> readRoles() {
  const auto bytes = files::read(path(), files::Form::Raw);
  std::istringstream text(bytes ? std::string(bytes->begin(), bytes->end()) : "");
  std::set<uint32_t> roles;
  for (uint32_t role = 0; text >> role;)
    roles.insert(role);
  return roles;
}

}  // namespace

bool hasOmens() { return readRoles().contains(g_player.roleId); }

void keepOmens(bool areGood) {
  std::set<uint32_t> roles = readRoles();
  // insert and erase both tell whether the set has changed, so an unchanged set isn't written
  // again.
  const bool isNews = areGood ? roles.insert(g_player.roleId).second : roles.erase(g_player.roleId) > 0;
  if (!isNews) return;
  std::string text;
  for (const uint32_t role : roles)
    text += std::to_string(role) + "\n";
  files::write(path(), text);
}

}  // namespace Halvorn::Data
