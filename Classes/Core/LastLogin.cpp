#include "Classes/Core/LastLogin.h"

#include <algorithm>
#include <cstring>

#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Memory.h"
#include "Classes/Core/SecureStore.h"
#include "engine/Files.h"

namespace Halvorn {

namespace GameNet {
char g_szLoginAccount[40];
char g_szLoginPassword[24];
char g_szNickName[25];
uint8_t g_uMD5Key[8];
uint16_t g_uLoginAction = 0;

std::vector<_SLastLoginInfo> lastLoginInfo;
_SGameServerInfo g_lastServerInfo;
bool g_bFirstLogin = true;
}  // namespace GameNet

namespace Data {
uint8_t g_lastLoginServerNum = 0;
}

namespace {

namespace files = engine::files;
using GameNet::_SLastLoginInfo;
using GameNet::lastLoginInfo;

constexpr size_t kMostAccounts = 5;

// What stands in the file before its records.
struct FileHead {
  char version[16];
  uint8_t count;
};
static_assert(sizeof(FileHead) == 17);

std::string filePath() { return files::writablePath() + "lastLoginInfo.bin"; }

FileHead headOf(size_t count) {
  FileHead head{.version = {}, .count = static_cast<uint8_t>(count)};
  appStrcpy(head.version, Config::g_Version.c_str());
  return head;
}

template <size_t N>
void terminate(char (&text)[N]) {
  text[N - 1] = '\0';
}

bool sameAccount(const _SLastLoginInfo& a, const _SLastLoginInfo& b) { return std::strcmp(a.account, b.account) == 0; }

// Moves a password that stands in the clear to the secure store.
void securePassword(_SLastLoginInfo& record) {
  if (!record.password[0] || !secureStore().store(record.account, record.password)) return;
  appMemset(record.password, 0, sizeof record.password);
}

}  // namespace

void readLastLoginInfo() {
  const auto file = files::read(filePath(), files::Form::Raw);
  if (!file || file->size() < sizeof(FileHead)) return;
  FileHead head;
  std::memcpy(&head, file->data(), sizeof head);
  if (std::strncmp(head.version, headOf(0).version, sizeof head.version) != 0) return;

  const size_t whole = (file->size() - sizeof head) / sizeof(_SLastLoginInfo);
  std::vector<_SLastLoginInfo> records(std::min<size_t>(head.count, whole));
  if (records.empty()) return;
  std::memcpy(records.data(), file->data() + sizeof head, records.size() * sizeof(_SLastLoginInfo));
  for (_SLastLoginInfo& record : records) {
    terminate(record.server.host);
    terminate(record.server.name);
    terminate(record.account);
    terminate(record.password);
    terminate(record.nickname);
    // Where there is no secure store, what was typed lasts until the game ends.
    const auto known =
        std::ranges::find_if(lastLoginInfo, [&](const auto& login) { return sameAccount(login, record); });
    if (known != lastLoginInfo.end() && !record.password[0]) appStrcpy(record.password, known->password);
  }
  lastLoginInfo = std::move(records);
  Data::g_lastLoginServerNum = static_cast<uint8_t>(lastLoginInfo.size());

  const _SLastLoginInfo& latest = lastLoginInfo.front();
  GameNet::g_lastServerInfo = latest.server;
  appStrcpy(GameNet::g_szLoginAccount, latest.account);
  appStrcpy(GameNet::g_szLoginPassword, loginPassword(latest).c_str());
  appStrcpy(GameNet::g_szNickName, latest.nickname);
  std::ranges::fill(GameNet::g_uMD5Key, 0);
  GameNet::g_uLoginAction = 0;
  GameNet::g_bFirstLogin = false;
}

void addLastLoginInfo(const _SLastLoginInfo& login) {
  _SLastLoginInfo record = login;
  record.server = {};
  appStrcpy(record.server.name, login.server.name);
  record.server.number = login.server.number;
  record.server.port = login.server.port;
  securePassword(record);

  std::erase_if(lastLoginInfo, [&](const auto& other) { return sameAccount(other, record); });
  lastLoginInfo.insert(lastLoginInfo.begin(), record);
  for (; lastLoginInfo.size() > kMostAccounts; lastLoginInfo.pop_back()) {
    secureStore().store(lastLoginInfo.back().account, "");
  }
}

bool WriteLastLoginFile() {
  if (lastLoginInfo.empty()) return false;
  Logger::LogTrace("Write LastInfo File start!");
  const size_t count = std::min(lastLoginInfo.size(), kMostAccounts);
  const FileHead head = headOf(count);
  std::string file(reinterpret_cast<const char*>(&head), sizeof head);
  for (size_t i = 0; i < count; ++i) {
    securePassword(lastLoginInfo[i]);
    _SLastLoginInfo record = lastLoginInfo[i];
    appMemset(record.password, 0, sizeof record.password);  // also when the store refused it
    file.append(reinterpret_cast<const char*>(&record), sizeof record);
  }
  if (!files::write(filePath(), file)) return false;
  Data::g_lastLoginServerNum = static_cast<uint8_t>(count);
  Logger::LogTrace("Write LastInfo File done!");
  return true;
}

const _SLastLoginInfo* getLoginInfo(int index) {
  return index >= 0 && static_cast<size_t>(index) < lastLoginInfo.size() ? &lastLoginInfo[index] : nullptr;
}

std::string loginPassword(const _SLastLoginInfo& record) {
  const std::string known = record.password[0] ? record.password : secureStore().fetch(record.account);
  return known.empty() ? record.account : known;
}

}  // namespace Halvorn
