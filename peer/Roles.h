#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "peer/JsonFile.h"
#include "peer/Role.h"

namespace peer {

// The roles of the game server. Each role is stored in a file of its own.
class Roles {
 public:
  // Ids below this one belong to bots.
  static constexpr uint32_t kFirstId = 1001;

  // Reads the roles from their files. Throws with a text for the user if a file is damaged.
  explicit Roles(const std::filesystem::path& folder);

  // Returns all roles by id, without write access. The address of a role never changes, so callers can keep pointers.
  const std::map<uint32_t, Role>& all() const { return roles_; }

  // The functions below return roles so that the caller can change them. save() only looks for changes in roles that
  // were returned by one of these functions.

  std::vector<Role*> of(const std::string& account);  // returns the account's roles
  Role* find(uint32_t id);                            // returns null for unknown ids
  // Adds a role without any objects.
  Role& create(const std::string& account, const std::string& name);

  // Applies a JSON merge patch to a role. Objects in the patch need no uid, because new ones get one here. Throws with
  // a text for the user if a field of the patch doesn't exist or has the wrong type.
  void change(Role& role, const nlohmann::json& patch);

  // Writes the files of the roles that have changed since the last call.
  void save();

 private:
  std::filesystem::path folder_;
  std::map<uint32_t, Role> roles_;
  std::map<uint32_t, JsonFile> files_;  // by id, only for roles that find() has returned
};

}  // namespace peer
