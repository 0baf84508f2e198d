#include "peer/Accounts.h"

#include <sodium.h>

#include <algorithm>
#include <cctype>
#include <stdexcept>

namespace peer {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(AccountBook::Account, password, server)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(AccountBook, accounts, devices)

namespace {

constexpr size_t kMostAccountsOfADevice = 5;

bool canBeName(const std::string& name) {
  return !name.empty() && std::ranges::all_of(name, [](unsigned char letter) {
    return letter < 0x80 && (std::isalnum(letter) || letter == '_');
  });
}

std::string hash(const std::string& password) {
  char result[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(result, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                        crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0) {
    throw std::runtime_error("there is not enough memory to hash a password");
  }
  return result;
}

}  // namespace

Accounts::Accounts(const std::filesystem::path& folder)
    : file_(folder / "accounts.json"), book_(readJson<AccountBook>(folder / "accounts.json")) {}

std::optional<uint64_t> Accounts::logIn(const std::string& name, const std::string& password,
                                        const std::string& device) {
  if (!canBeName(name) || password.empty()) return std::nullopt;
  const auto known = book_.accounts.find(name);
  if (known == book_.accounts.end()) {
    book_.accounts[name].password = hash(password);
  } else if (crypto_pwhash_str_verify(known->second.password.c_str(), password.data(), password.size()) != 0) {
    return std::nullopt;
  }

  std::vector<std::string>& used = book_.devices[device];
  std::erase(used, name);
  used.insert(used.begin(), name);
  if (used.size() > kMostAccountsOfADevice) used.pop_back();

  std::vector<Login>& logins = logins_[name];
  std::erase_if(logins, [&](const Login& login) { return login.role == 0 && login.device == device; });
  Login& login = logins.emplace_back();
  login.device = device;
  randombytes_buf(&login.key, sizeof login.key);
  return login.key;
}

bool Accounts::isLoggedIn(const std::string& name, uint64_t key) const {
  const auto found = logins_.find(name);
  return found != logins_.end() && std::ranges::any_of(found->second, [&](const Login& login) {
           return sodium_memcmp(&login.key, &key, sizeof key) == 0;
         });
}

void Accounts::play(const std::string& name, uint64_t key, uint32_t role) {
  std::vector<Login>& logins = logins_[name];
  std::erase_if(logins, [=](const Login& login) { return login.role == role && login.key != key; });
  for (Login& login : logins) {
    if (login.key == key) login.role = role;
  }
}

std::string Accounts::asKnown(const std::string& name) const {
  if (book_.accounts.contains(name)) return name;  // there may be two that differ in nothing else
  const auto lower = [](unsigned char letter) { return std::tolower(letter); };
  const auto isSame = [&](const auto& account) { return std::ranges::equal(account.first, name, {}, lower, lower); };
  const auto known = std::ranges::find_if(book_.accounts, isSame);
  return known == book_.accounts.end() ? name : known->first;
}

std::string Accounts::unusedName() const {
  constexpr int kLetters = 12;  // nobody guesses them, though they are the password, too
  std::string name;
  do {
    name = "player";
    for (int letter = 0; letter < kLetters; ++letter) {
      name += static_cast<char>('a' + randombytes_uniform(26));
    }
  } while (book_.accounts.contains(name));
  return name;
}

std::vector<Accounts::Used> Accounts::usedOn(const std::string& device) const {
  std::vector<Used> result;
  const auto used = book_.devices.find(device);
  if (used == book_.devices.end()) return result;
  for (const std::string& name : used->second) {
    const auto account = book_.accounts.find(name);
    if (account != book_.accounts.end()) result.push_back({name, account->second.server});
  }
  return result;
}

uint16_t Accounts::lastServer(const std::string& name) const {
  const auto known = book_.accounts.find(name);
  return known == book_.accounts.end() ? uint16_t{0} : known->second.server;
}
void Accounts::setLastServer(const std::string& name, uint16_t server) { book_.accounts[name].server = server; }

void Accounts::save() { file_.keep(book_); }

}  // namespace peer
