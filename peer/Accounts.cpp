#include "peer/Accounts.h"

#include <sodium.h>

#include <algorithm>
#include <cctype>
#include <stdexcept>

namespace peer {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(AccountBook::Account, password, server)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(AccountBook, accounts, devices)

namespace {

bool isValidName(const std::string& name) {
  const auto isAllowed = [](unsigned char character) {
    const bool isAscii = character < 0x80;
    return isAscii && (std::isalnum(character) || character == '_');
  };
  return !name.empty() && std::ranges::all_of(name, isAllowed);
}

std::string hash(const std::string& password) {
  char result[crypto_pwhash_STRBYTES];
  const int status = crypto_pwhash_str(result, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                                       crypto_pwhash_MEMLIMIT_INTERACTIVE);
  if (status != 0) throw std::runtime_error("there is not enough memory to hash a password");
  return result;
}

bool isPasswordRight(const AccountBook::Account& account, const std::string& password) {
  return crypto_pwhash_str_verify(account.password.c_str(), password.data(), password.size()) == 0;
}

// Moves or adds an account to the beginning of a device's list. The list contains only the last few accounts.
void addUsedAccount(std::vector<std::string>& accounts, const std::string& name) {
  constexpr size_t kMostAccounts = 5;
  std::erase(accounts, name);
  accounts.insert(accounts.begin(), name);
  if (accounts.size() > kMostAccounts) accounts.pop_back();
}

}  // namespace

Accounts::Accounts(const std::filesystem::path& folder)
    : file_(folder / "accounts.json"), book_(readJson<AccountBook>(folder / "accounts.json")) {}

// --- Logins ---

std::optional<uint64_t> Accounts::logIn(const std::string& name, const std::string& password,
                                        const std::string& device) {
  if (!isValidName(name) || password.empty()) return std::nullopt;
  const auto account = book_.accounts.find(name);
  if (account == book_.accounts.end()) {
    book_.accounts[name].password = hash(password);
  } else if (!isPasswordRight(account->second, password)) {
    return std::nullopt;
  }

  addUsedAccount(book_.devices[device], name);

  // The new login replaces earlier ones from the same device that haven't played a role yet. Logins that play a role
  // only end when another login takes over the role.
  std::vector<Login>& logins = logins_[name];
  const auto isReplaced = [&](const Login& login) { return login.role == 0 && login.device == device; };
  std::erase_if(logins, isReplaced);
  Login& login = logins.emplace_back();
  login.device = device;
  randombytes_buf(&login.key, sizeof login.key);
  return login.key;
}

bool Accounts::isLoggedIn(const std::string& name, uint64_t key) const {
  const auto found = logins_.find(name);
  if (found == logins_.end()) return false;

  // sodium_memcmp() takes the same time for all keys, so its duration reveals nothing about the right one.
  const auto hasKey = [key](const Login& login) { return sodium_memcmp(&login.key, &key, sizeof key) == 0; };
  return std::ranges::any_of(found->second, hasKey);
}

void Accounts::takeOverRole(const std::string& name, uint64_t key, uint32_t role) {
  std::vector<Login>& logins = logins_[name];
  const auto isReplaced = [=](const Login& login) { return login.role == role && login.key != key; };
  std::erase_if(logins, isReplaced);
  for (Login& login : logins) {
    if (login.key == key) login.role = role;
  }
}

// --- Names ---

std::string Accounts::registeredName(const std::string& name) const {
  // There can be an account for each spelling, because logIn() distinguishes upper and lower case. So an account with
  // exactly this name has priority.
  if (book_.accounts.contains(name)) return name;

  const auto toLower = [](unsigned char character) { return std::tolower(character); };
  const auto hasSameLetters = [&](const auto& account) {
    return std::ranges::equal(account.first, name, {}, toLower, toLower);
  };
  const auto found = std::ranges::find_if(book_.accounts, hasSameLetters);
  return found == book_.accounts.end() ? name : found->first;
}

std::string Accounts::unusedName() const {
  constexpr int kRandomLetters = 12;  // too many to be guessed
  std::string name;
  do {
    name = "player";
    for (int i = 0; i < kRandomLetters; ++i) {
      name += static_cast<char>('a' + randombytes_uniform(26));
    }
  } while (book_.accounts.contains(name));
  return name;
}

// --- Devices and servers ---

std::vector<Accounts::UsedAccount> Accounts::usedOn(const std::string& device) const {
  const auto found = book_.devices.find(device);
  if (found == book_.devices.end()) return {};

  std::vector<UsedAccount> result;
  for (const std::string& name : found->second) {
    const auto account = book_.accounts.find(name);
    if (account != book_.accounts.end()) result.push_back({name, account->second.server});
  }
  return result;
}

uint16_t Accounts::lastServer(const std::string& name) const {
  const auto account = book_.accounts.find(name);
  return account == book_.accounts.end() ? uint16_t{0} : account->second.server;
}

void Accounts::setLastServer(const std::string& name, uint16_t server) { book_.accounts[name].server = server; }

void Accounts::save() { file_.writeIfChanged(book_); }

}  // namespace peer
