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

std::string path() { return files::writablePath() + "omens.txt"; }

// Each server counts its roles for itself.
std::string role() { return formatText("%d:%u", GameNet::g_SelectedServerId, g_player.roleId); }

std::set<std::string> readRoles() {
  const auto bytes = files::read(path(), files::Form::Raw);
  std::istringstream text(bytes ? std::string(bytes->begin(), bytes->end()) : "");
  std::set<std::string> roles;
  for (std::string role; text >> role;) {
    roles.insert(role);
  }
  return roles;
}

}  // namespace

bool isNextExplorationBetter() { return readRoles().contains(role()); }

void keepNextExploration(bool isBetter) {
  std::set<std::string> roles = readRoles();
  const bool isNews = isBetter ? roles.insert(role()).second : roles.erase(role()) > 0;
  if (!isNews) return;
  std::string text;
  for (const std::string& each : roles) {
    text += each + "\n";
  }
  files::write(path(), text);
}

}  // namespace Halvorn::Data
