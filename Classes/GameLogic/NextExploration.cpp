#include "Classes/GameLogic/NextExploration.h"

#include <set>
#include <sstream>
#include <string>

#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "engine/Files.h"

namespace Halvorn::Data {
namespace {

namespace files = engine::files;

// Returns the path of a text file with the roles whose next exploration will be better, one in each line.
std::string path() { return files::writablePath() + "omens.txt"; }

// Returns "server id:role id". Role ids alone are not unique, because each server has its own.
std::string currentRole() { return formatText("%d:%u", GameNet::g_SelectedServerId, g_player.roleId); }

std::set<std::string> readRolesInFile() {
  const auto bytes = files::read(path(), files::Form::Raw);
  std::istringstream text(bytes ? std::string(bytes->begin(), bytes->end()) : "");
  std::set<std::string> roles;
  std::string role;
  while (text >> role) {
    roles.insert(role);
  }
  return roles;
}

void writeRolesToFile(const std::set<std::string>& roles) {
  std::string text;
  for (const std::string& role : roles) {
    text += role + "\n";
  }
  files::write(path(), text);
}

}  // namespace

// The next exploration is better for the roles in the file.
bool isNextExplorationBetter() { return readRolesInFile().contains(currentRole()); }

void saveIsNextExplorationBetter(bool isBetter) {
  std::set<std::string> roles = readRolesInFile();
  const std::string role = currentRole();
  const bool wasBetter = roles.contains(role);
  if (wasBetter == isBetter) return;

  if (isBetter) {
    roles.insert(role);
  } else {
    roles.erase(role);
  }
  writeRolesToFile(roles);
}

}  // namespace Halvorn::Data
