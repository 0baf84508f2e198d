#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/JsonFile.h"

namespace peer {

// What the file holds.
struct AccountBook {
  struct Account {
    std::string password;  // salted and hashed
    uint16_t server = 0;   // last played on
  };
  std::map<std::string, Account> accounts;
  std::map<std::string, std::vector<std::string>> devices;  // to the accounts used on them, the last one first
};

// The accounts of the login server, kept in one file.
class Accounts {
 public:
  explicit Accounts(const std::filesystem::path& folder);

  // Returns the key that opens the game server, or none when the name cannot be an account or the password is wrong. An
  // unknown account comes into being by its first login.
  std::optional<uint64_t> logIn(const std::string& name, const std::string& password, const std::string& device);
  bool isLoggedIn(const std::string& name, uint64_t key) const;
  // Each role can be played on a device of its own. Whoever takes it over ends the login that has played it before.
  void play(const std::string& name, uint64_t key, uint32_t role);
  // As it was written when it came into being, whatever its capitals are now.
  std::string asKnown(const std::string& name) const;
  std::string unusedName() const;

  struct Used {
    std::string name;
    uint16_t server;
  };
  // The last one first.
  std::vector<Used> usedOn(const std::string& device) const;
  uint16_t lastServer(const std::string& name) const;
  void setLastServer(const std::string& name, uint16_t server);
  // Writes down what has changed since the last time.
  void save();

 private:
  struct Login {
    uint64_t key = 0;
    std::string device;
    uint32_t role = 0;  // 0: none yet, and the device's next login takes its place
  };

  KeptFile file_;
  AccountBook book_;
  std::map<std::string, std::vector<Login>> logins_;
};

}  // namespace peer
