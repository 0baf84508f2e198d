#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "peer/JsonFile.h"
#include "peer/Role.h"

namespace peer {

// The roles of the game server, each kept in a file of its own.
class Roles {
 public:
  // Smaller ids belong to players whom the peer makes up.
  static constexpr uint32_t kFirstId = 1001;

  explicit Roles(const std::filesystem::path& folder);

  // They stay where they are as long as this object.
  const std::map<uint32_t, Role>& all() const { return roles_; }
  std::vector<Role*> of(const std::string& account);
  Role* find(uint32_t id);
  // An empty role with an id of its own.
  Role& create(const std::string& account, const std::string& name);
  // Applies a JSON merge patch. Objects that it brings need no uid. Throws with a text for the user when it does not
  // fit.
  void change(Role& role, const nlohmann::json& patch);
  // Writes down what has changed since the last time.
  void save();

 private:
  std::filesystem::path folder_;
  std::map<uint32_t, Role> roles_;
  std::map<uint32_t, KeptFile> files_;  // of those who may have changed
};

}  // namespace peer
