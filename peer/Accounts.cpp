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
  const auto isAllowed = [](unsigned char letter) {
    const bool isAscii = letter < 0x80;
    return isAscii && (std::isalnum(letter) || letter == '_');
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

  constexpr size_t kMostAccountsPerDevice = 5;
  std::vector<std::string>& usedAccounts = book_.devices[device];
  std::erase(usedAccounts, name);
  usedAccounts.insert(usedAccounts.begin(), name);
  if (usedAccounts.size() > kMostAccountsPerDevice) usedAccounts.pop_back();

  // The new login replaces an earlier one of this device that has never been used to play.
  std::vector<Login>& logins = logins_[name];
  std::erase_if(logins, [&](const Login& login) { return login.role == 0 && login.device == device; });
  Login& login = logins.emplace_back();
  login.device = device;
  randombytes_buf(&login.key, sizeof login.key);
  return login.key;
}

bool Accounts::isLoggedIn(const std::string& name, uint64_t key) const {
  const auto found = logins_.find(name);
  if (found == logins_.end()) return false;
  const auto hasKey = [key](const Login& login) { return sodium_memcmp(&login.key, &key, sizeof key) == 0; };
  return std::ranges::any_of(found->second, hasKey);
}

void Accounts::play(const std::string& name, uint64_t key, uint32_t role) {
  std::vector<Login>& logins = logins_[name];
  std::erase_if(logins, [=](const Login& login) { return login.role == role && login.key != key; });
  for (Login& login : logins) {
    if (login.key == key) login.role = role;
  }
}

// --- Names ---

std::string Accounts::asKnown(const std::string& name) const {
  // There may be several accounts that differ only in upper and lower case. So an exact match comes first.
  if (book_.accounts.contains(name)) return name;

  const auto lower = [](unsigned char letter) { return std::tolower(letter); };
  const auto isSame = [&](const auto& account) { return std::ranges::equal(account.first, name, {}, lower, lower); };
  const auto found = std::ranges::find_if(book_.accounts, isSame);
  return found == book_.accounts.end() ? name : found->first;
}

std::string Accounts::unusedName() const {
  constexpr int kRandomLetters = 12;  // enough that nobody guesses the name, which is also the account's password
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

std::vector<Accounts::Used> Accounts::usedOn(const std::string& device) const {
  const auto found = book_.devices.find(device);
  if (found == book_.devices.end()) return {};

  std::vector<Used> result;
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

void Accounts::save() { file_.keep(book_); }

}  // namespace peer
