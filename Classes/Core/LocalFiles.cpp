#include "Classes/Core/LocalFiles.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <sstream>

#include "Classes/Core/SecureStore.h"
#include "engine/Files.h"

namespace Halvorn {
namespace {

namespace files = engine::files;

std::string path(const char* name) { return files::writablePath() + name; }

// The contents of a local file, "" when it is missing.
std::string read(const char* name) {
  const auto bytes = files::read(path(name), files::Form::Raw);
  return bytes ? std::string(bytes->begin(), bytes->end()) : "";
}

constexpr const char* kSessionFile = "LastLoginWebInfo.bin";
constexpr const char* kSessionSecret = "session id";  // no account can be named so
constexpr const char* kNoSession = "$";
constexpr int32_t kLongestSession = 1023;

constexpr const char* kFlagFile = "localFlag.bin";
constexpr const char* kSoundFile = "Music.bin";
constexpr const char* kDeclinedFile = "declined.bin";

}  // namespace

namespace Game {

int32_t g_iRegisterStatus = 0;
std::string g_stringSid = kNoSession;

// The file holds the registration status, the length of the id and the id.
void ReadSidTzoFromFile() {
  const std::string file = read(kSessionFile);
  int32_t head[2];
  if (file.size() < sizeof head) return;
  std::memcpy(head, file.data(), sizeof head);
  g_iRegisterStatus = head[0];
  std::string sid = file.substr(sizeof head, std::clamp(head[1], 0, kLongestSession));
  if (sid.size() < 2) sid = secureStore().fetch(kSessionSecret);
  SetSidSavaTzo(sid.empty() ? kNoSession : sid);
}

void SaveSidTzoToFile() {
  secureStore().store(kSessionSecret, g_stringSid.size() < 2 ? "" : g_stringSid);
  const int32_t head[2] = {g_iRegisterStatus, 1};
  files::write(path(kSessionFile), std::string(reinterpret_cast<const char*>(head), sizeof head) + kNoSession);
}

void SetSidSavaTzo(const std::string& sid) { g_stringSid = sid; }
const std::string& GetSidSavaTzo() { return g_stringSid; }

}  // namespace Game

namespace Data {
uint16_t isShowNewFuture = 0;
std::map<uint64_t, std::array<uint8_t, 5>> g_declinedOffers;
}  // namespace Data

// Four fields, of which only the first is used.
void loadLocalFlag() {
  const std::string file = read(kFlagFile);
  if (std::ranges::count(file, '|') >= 3) Data::isShowNewFuture = static_cast<uint16_t>(std::atoi(file.c_str()));
}

void saveLocalFlag() { files::write(path(kFlagFile), std::to_string(Data::isShowNewFuture) + "|0|0|0"); }

// The number of a hero and five values, and so on.
void readDeclinedOffers() {
  std::istringstream file(read(kDeclinedFile));
  for (uint64_t hero = 0; file >> hero;) {
    for (uint8_t& value : Data::g_declinedOffers[hero]) {
      int number = 0;
      file >> number;
      value = static_cast<uint8_t>(number);
    }
  }
}

void writeDeclinedOffers() {
  std::string file;
  for (const auto& [hero, values] : Data::g_declinedOffers) {
    file += std::to_string(hero);
    for (const uint8_t value : values) {
      file += ' ' + std::to_string(value);
    }
    file += '\n';
  }
  files::write(path(kDeclinedFile), file);
}

namespace Sound {

bool g_bMusicVolumeValid = true, g_bEffectsVolumeValid = true;

void readSwitches() {
  const std::string file = read(kSoundFile);
  if (file.size() < 2) return;
  g_bMusicVolumeValid = file[0] != 0;
  g_bEffectsVolumeValid = file[1] != 0;
}

void writeSwitches() {
  files::write(path(kSoundFile), {static_cast<char>(g_bMusicVolumeValid), static_cast<char>(g_bEffectsVolumeValid)});
}

}  // namespace Sound
}  // namespace Halvorn
