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

constexpr const char* kSessionFile = "LastLoginWebInfo.bin";
constexpr const char* kFlagFile = "localFlag.bin";
constexpr const char* kDeclinedFile = "declined.bin";
constexpr const char* kSoundFile = "Music.bin";

std::string pathOf(const char* name) { return files::writablePath() + name; }

// Returns the contents of a local file, or "" if it is missing.
std::string readLocalFile(const char* name) {
  const auto bytes = files::read(pathOf(name), files::Form::Raw);
  return bytes ? std::string(bytes->begin(), bytes->end()) : "";
}

}  // namespace

// --- The session with a distribution channel

namespace Game {

namespace {

// Name of the session id in the secure store. The other names there are accounts. The space keeps this name different
// from all of them, because no account contains a space.
constexpr const char* kSessionSecret = "session id";

constexpr const char* kNoSession = "$";

// Returns whether the text is a session id: the file can also contain "$" or nothing.
bool isSessionId(const std::string& text) { return text.size() >= 2; }

// Beginning of kSessionFile. The session id follows.
struct SessionHeader {
  int32_t registerStatus;
  int32_t idLength;  // in bytes
};

}  // namespace

int32_t g_iRegisterStatus = 0;
std::string g_stringSid = kNoSession;

void ReadSidTzoFromFile() {
  constexpr int32_t kMaxIdLength = 1023;
  const std::string file = readLocalFile(kSessionFile);
  SessionHeader header;
  if (file.size() < sizeof header) return;
  std::memcpy(&header, file.data(), sizeof header);

  g_iRegisterStatus = header.registerStatus;

  // The secure store has the session id, except if an earlier version of the app has written it to the file.
  std::string sid = file.substr(sizeof header, std::clamp(header.idLength, 0, kMaxIdLength));
  if (!isSessionId(sid)) sid = secureStore().fetch(kSessionSecret);
  SetSidSavaTzo(sid.empty() ? kNoSession : sid);
}

void SaveSidTzoToFile() {
  secureStore().store(kSessionSecret, isSessionId(g_stringSid) ? g_stringSid : "");

  // The id is a secret, so the file contains "$" instead.
  const std::string writtenId = kNoSession;
  const SessionHeader header{.registerStatus = g_iRegisterStatus, .idLength = static_cast<int32_t>(writtenId.size())};
  files::write(pathOf(kSessionFile), std::string(reinterpret_cast<const char*>(&header), sizeof header) + writtenId);
}

void SetSidSavaTzo(const std::string& sid) { g_stringSid = sid; }
const std::string& GetSidSavaTzo() { return g_stringSid; }

}  // namespace Game

// --- Markers for new features

namespace Data {

uint16_t isShowNewFuture = 0;

}  // namespace Data

// The file has four numbers, separated by '|'. Only the first one is used.
void loadLocalFlag() {
  const std::string file = readLocalFile(kFlagFile);
  const bool isComplete = std::ranges::count(file, '|') >= 3;
  if (!isComplete) return;
  const int features = std::atoi(file.c_str());  // the first number
  Data::isShowNewFuture = static_cast<uint16_t>(features);
}

void saveLocalFlag() {
  constexpr const char* kUnusedNumbers = "|0|0|0";
  files::write(pathOf(kFlagFile), std::to_string(Data::isShowNewFuture) + kUnusedNumbers);
}

// --- Declined offers of special training

namespace Data {

std::map<uint64_t, std::array<uint8_t, 5>> g_declinedOffers;

}  // namespace Data

// Each line of the file has the unique id of a hero and the five values that were declined.
void readDeclinedOffers() {
  std::istringstream file(readLocalFile(kDeclinedFile));
  uint64_t heroUid = 0;
  while (file >> heroUid) {
    for (uint8_t& value : Data::g_declinedOffers[heroUid]) {
      int number = 0;
      file >> number;
      value = static_cast<uint8_t>(number);
    }
  }
}

void writeDeclinedOffers() {
  std::string file;
  for (const auto& [heroUid, values] : Data::g_declinedOffers) {
    file += std::to_string(heroUid);
    for (const uint8_t value : values) {
      file += ' ' + std::to_string(value);
    }
    file += '\n';
  }
  files::write(pathOf(kDeclinedFile), file);
}

// --- Sound

namespace Sound {

bool g_bMusicVolumeValid = true;
bool g_bEffectsVolumeValid = true;

// The file has one byte for the music and one for the sound effects. A byte is 0 if the sound is off.
void readSwitches() {
  const std::string file = readLocalFile(kSoundFile);
  if (file.size() < 2) return;
  g_bMusicVolumeValid = file[0] != 0;
  g_bEffectsVolumeValid = file[1] != 0;
}

void writeSwitches() {
  const std::string file = {static_cast<char>(g_bMusicVolumeValid), static_cast<char>(g_bEffectsVolumeValid)};
  files::write(pathOf(kSoundFile), file);
}

}  // namespace Sound
}  // namespace Halvorn
