#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "peer/JsonFile.h"

namespace peer {

// The contents of the file in which Accounts are saved.
struct AccountBook {
  struct Account {
    std::string password;  // salted and hashed
    // Number of the game server on which the account has last played, as in the server list. 0 stands for none.
    uint16_t server = 0;
  };

  std::map<std::string, Account> accounts;  // keys are account names
  // Names of the accounts that were used on a device, the latest one first. Keys are device ids, which clients send.
  std::map<std::string, std::vector<std::string>> devices;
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
  // Stores that the login with this key plays the role from now on. If another login has played the role until now,
  // that login ends. So several devices can use an account at the same time, as long as each plays a different role.
  void takeOverRole(const std::string& name, uint64_t key, uint32_t role);

  // --- Names ---

  // Corrects upper and lower case: returns the name with which the account was created. Returns `name` itself if there
  // is no such account.
  std::string registeredName(const std::string& name) const;
  // Returns a random name for a new account. It is too long to be guessed, because it also becomes the password.
  std::string unusedName() const;

  // --- Devices and servers ---

  struct UsedAccount {
    std::string name;
    uint16_t server;  // see AccountBook::Account::server
  };
  // Returns up to five accounts that were last used on this device, the latest one first.
  std::vector<UsedAccount> usedOn(const std::string& device) const;
  // Returns the number of the game server on which the account has last played, or 0.
  uint16_t lastServer(const std::string& name) const;
  void setLastServer(const std::string& name, uint16_t server);

  // Writes the file if the accounts have changed.
  void save();

 private:
  struct Login {
    uint64_t key = 0;
    std::string device;
    uint32_t role = 0;  // id; 0 until a role is played
  };

  JsonFile file_;
  AccountBook book_;
  std::map<std::string, std::vector<Login>> logins_;  // keys are account names
};

}  // namespace peer
