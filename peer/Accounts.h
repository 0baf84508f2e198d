#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/JsonFile.h"

namespace peer {

// The contents of the saved file of Accounts.
struct AccountBook {
  struct Account {
    std::string password;  // salted and hashed
    uint16_t server = 0;   // number of the server that the account has last played on
  };
  std::map<std::string, Account> accounts;                  // by name
  std::map<std::string, std::vector<std::string>> devices;  // names of the accounts used on each device, latest first
};

// The accounts of all players, and their current logins. Each login has a random key, which the login server gives to
// the client. With this key, the client proves its login to the game server.
class Accounts {
 public:
  // Loads the accounts from a file in this folder.
  explicit Accounts(const std::filesystem::path& folder);

  // --- Logins ---

  // Logs in to an account, and returns the key of the login. If there is no account with this name, creates it. Returns
  // nothing if the password is wrong or missing, or the name has characters that aren't allowed.
  std::optional<uint64_t> logIn(const std::string& name, const std::string& password, const std::string& device);
  bool isLoggedIn(const std::string& name, uint64_t key) const;
  // Stores that a login plays this role of the account. The login that has played the role before ends. So several
  // devices can use an account at the same time if they play different roles.
  void play(const std::string& name, uint64_t key, uint32_t role);

  // --- Names ---

  // Returns the name of the account that differs from `name` only in upper and lower case. Returns `name` if it is an
  // account itself, or if there is no such account.
  std::string asKnown(const std::string& name) const;
  // Returns a random name for a new account.
  std::string unusedName() const;

  // --- Devices and servers ---

  struct Used {
    std::string name;
    uint16_t server;  // number of the server that the account has last played on
  };
  // Returns the last accounts that were used on this device, the latest one first.
  std::vector<Used> usedOn(const std::string& device) const;
  // Returns 0 if the account has played on no server yet.
  uint16_t lastServer(const std::string& name) const;
  void setLastServer(const std::string& name, uint16_t server);

  // Writes the file if the accounts have changed.
  void save();

 private:
  struct Login {
    uint64_t key = 0;
    std::string device;
    uint32_t role = 0;  // 0 until the login plays a role
  };

  KeptFile file_;
  AccountBook book_;
  std::map<std::string, std::vector<Login>> logins_;  // by the account's name
};

}  // namespace peer
