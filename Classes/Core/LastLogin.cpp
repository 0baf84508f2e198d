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

}  // namespace Data

namespace {

namespace files = engine::files;
using GameNet::_SLastLoginInfo;
using GameNet::lastLoginInfo;

constexpr size_t kMaxAccounts = 5;

// --- The file: a header, followed by the records of the accounts

struct FileHeader {
  char appVersion[16];
  uint8_t recordCount;
};
static_assert(sizeof(FileHeader) == 17);

std::string filePath() { return files::writablePath() + "lastLoginInfo.bin"; }

FileHeader makeHeader(size_t recordCount) {
  FileHeader header{.appVersion = {}, .recordCount = static_cast<uint8_t>(recordCount)};
  appStrcpy(header.appVersion, Config::g_Version.c_str());
  return header;
}

// Returns whether the running version of the app has written the file.
bool isOfThisVersion(const FileHeader& header) {
  const FileHeader expected = makeHeader(0);
  return std::strncmp(header.appVersion, expected.appVersion, sizeof header.appVersion) == 0;
}

template <size_t N>
void terminate(char (&text)[N]) {
  text[N - 1] = '\0';
}

// Returns the accounts in the file, or an empty list if the file is missing, damaged or from another version of the
// app.
std::vector<_SLastLoginInfo> readRecords() {
  const auto file = files::read(filePath(), files::Form::Raw);
  if (!file || file->size() < sizeof(FileHeader)) return {};

  FileHeader header;
  std::memcpy(&header, file->data(), sizeof header);
  if (!isOfThisVersion(header)) return {};

  const size_t completeRecords = (file->size() - sizeof header) / sizeof(_SLastLoginInfo);
  std::vector<_SLastLoginInfo> records(std::min<size_t>(header.recordCount, completeRecords));
  if (records.empty()) return {};
  std::memcpy(records.data(), file->data() + sizeof header, records.size() * sizeof(_SLastLoginInfo));

  for (_SLastLoginInfo& record : records) {
    terminate(record.server.host);
    terminate(record.server.name);
    terminate(record.account);
    terminate(record.password);
    terminate(record.nickname);
  }
  return records;
}

// --- Accounts and passwords

bool isSameAccount(const _SLastLoginInfo& a, const _SLastLoginInfo& b) {
  return std::strcmp(a.account, b.account) == 0;
}

bool hasPassword(const _SLastLoginInfo& record) { return record.password[0] != '\0'; }

// Completes an account that was read from the file, which contains no passwords. If the secure store has failed to
// store the password, the same account in lastLoginInfo still has it.
void restorePassword(_SLastLoginInfo& record) {
  if (hasPassword(record)) return;
  const auto isSame = [&](const _SLastLoginInfo& login) { return isSameAccount(login, record); };
  const auto current = std::ranges::find_if(lastLoginInfo, isSame);
  if (current != lastLoginInfo.end()) appStrcpy(record.password, current->password);
}

// Moves the account's password to the secure store. If the store fails, the password stays in the record.
void securePassword(_SLastLoginInfo& record) {
  if (!hasPassword(record)) return;
  const bool isStored = secureStore().store(record.account, record.password);
  if (isStored) appMemset(record.password, 0, sizeof record.password);
}

// Uses a remembered account for the current login.
void setCurrentLogin(const _SLastLoginInfo& login) {
  GameNet::g_lastServerInfo = login.server;
  appStrcpy(GameNet::g_szLoginAccount, login.account);
  appStrcpy(GameNet::g_szLoginPassword, loginPassword(login).c_str());
  appStrcpy(GameNet::g_szNickName, login.nickname);
  std::ranges::fill(GameNet::g_uMD5Key, 0);
  GameNet::g_uLoginAction = 0;
  GameNet::g_bFirstLogin = false;
}

}  // namespace

void readLastLoginInfo() {
  std::vector<_SLastLoginInfo> records = readRecords();
  if (records.empty()) return;

  for (_SLastLoginInfo& record : records) {
    restorePassword(record);
  }
  lastLoginInfo = std::move(records);
  Data::g_lastLoginServerNum = static_cast<uint8_t>(lastLoginInfo.size());
  setCurrentLogin(lastLoginInfo.front());
}

void addLastLoginInfo(const _SLastLoginInfo& login) {
  _SLastLoginInfo record = login;
  // The server's other fields stay 0. The login server sends them again with each list of game servers.
  record.server = {};
  appStrcpy(record.server.name, login.server.name);
  record.server.number = login.server.number;
  record.server.port = login.server.port;
  securePassword(record);

  std::erase_if(lastLoginInfo, [&](const auto& other) { return isSameAccount(other, record); });
  lastLoginInfo.insert(lastLoginInfo.begin(), record);

  while (lastLoginInfo.size() > kMaxAccounts) {
    const std::string oldestAccount = lastLoginInfo.back().account;
    secureStore().store(oldestAccount, "");  // removes the password
    lastLoginInfo.pop_back();
  }
}

bool WriteLastLoginFile() {
  if (lastLoginInfo.empty()) return false;
  Logger::LogTrace("Write LastInfo File start!");

  // The list can have more accounts than the file, because it can also come from the login server.
  const size_t count = std::min(lastLoginInfo.size(), kMaxAccounts);
  const FileHeader header = makeHeader(count);
  std::string file(reinterpret_cast<const char*>(&header), sizeof header);
  for (size_t i = 0; i < count; ++i) {
    securePassword(lastLoginInfo[i]);
    _SLastLoginInfo record = lastLoginInfo[i];
    // If the secure store has failed, the record still has the password, which must not get into the file.
    appMemset(record.password, 0, sizeof record.password);
    file.append(reinterpret_cast<const char*>(&record), sizeof record);
  }
  if (!files::write(filePath(), file)) return false;

  Data::g_lastLoginServerNum = static_cast<uint8_t>(count);
  Logger::LogTrace("Write LastInfo File done!");
  return true;
}

const _SLastLoginInfo* getLoginInfo(int index) {
  const bool exists = index >= 0 && static_cast<size_t>(index) < lastLoginInfo.size();
  return exists ? &lastLoginInfo[index] : nullptr;
}

std::string loginPassword(const _SLastLoginInfo& login) {
  const std::string password = hasPassword(login) ? login.password : secureStore().fetch(login.account);
  return password.empty() ? login.account : password;
}

}  // namespace Halvorn
