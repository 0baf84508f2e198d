#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "peer/Role.h"

namespace peer {

// The roles of the game server, each kept in a file of its own.
class Roles {
 public:
  explicit Roles(const std::filesystem::path& folder);

  std::vector<Role*> of(const std::string& account);
  bool isNameTaken(const std::string& name) const;
  // An empty role with an id of its own; it comes into its file by `save`. It stays where it is as long as this object.
  Role& create(const std::string& account, const std::string& name);
  void save(const Role& role) const;
  // Saves the role with what the JSON merge patch in the file changes in it. Objects that the patch brings need no uid.
  void change(Role& role, const std::filesystem::path& patch) const;

 private:
  std::filesystem::path folder_;
  std::map<uint32_t, Role> roles_;
};

}  // namespace peer
