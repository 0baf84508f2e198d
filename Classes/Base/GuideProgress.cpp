#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "Classes/Base/Guide.h"
#include "Classes/Core/Format.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Logger.h"
#include "Classes/NetWork/GameNet.h"
#include "engine/Files.h"

// The files with the progress of the beginner's guide.
namespace Halvorn {
namespace {

// Each account has a file: a header, and a record for each game server on which the account has played.
struct Header {
  std::array<char, 4> magic = {'d', 'i', 'u', 'g'};
  uint16_t version = 1;
  uint16_t recordCount = 0;
  uint32_t unused = 0;
};
struct Record {
  uint16_t serverId;
  uint16_t step;
  uint16_t heroPointed;
  std::array<uint16_t, 20> flags;
};
static_assert(sizeof(Header) == 12 && sizeof(Record) == 46);

// Error codes of the log.
enum Damage { None = 0, WrongMagic = 1, WrongLength = 2, TooShort = 3, Empty = 4 };

std::string loadedPath;       // the file that `records` belong to
std::vector<Record> records;  // also those that could not be written

// Returns the path of the account's file. An account can have any name, so its file could be in another folder, or be
// another file of the game. Hexadecimal codes replace each slash, or all characters of another file's name.
std::string progressPath() {
  constexpr std::string_view kOtherFiles[] = {"LastLoginWebInfo", "Music",     "declined",
                                              "lastLoginInfo",    "localFlag", "secrets"};
  const std::string_view account = GameNet::g_szLoginAccount;
  const bool isOtherFile = std::ranges::find(kOtherFiles, account) != std::end(kOtherFiles);
  std::string name;
  for (const char character : account) {
    const bool isReplaced = isOtherFile || character == '/';
    name += isReplaced ? formatText("%%%02X", character) : std::string(1, character);
  }
  return engine::files::writablePath() + name + ".bin";
}

// Reads the records from the contents of a file. Leaves `records` unchanged if the contents are damaged.
Damage parseRecords(const engine::Bytes& file) {
  if (file.empty()) return Empty;
  if (file.size() <= sizeof(Header)) return TooShort;

  Header header;
  std::memcpy(&header, file.data(), sizeof header);
  const size_t recordBytes = header.recordCount * sizeof(Record);
  if (file.size() != sizeof header + recordBytes) return WrongLength;
  if (header.magic != Header().magic) return WrongMagic;

  records.resize(header.recordCount);
  std::memcpy(records.data(), file.data() + sizeof header, recordBytes);
  return None;
}

// Returns false if the account's file is missing or damaged. If it is missing, records of the same account stay in
// memory, because the file may just not be writable.
bool loadRecords() {
  const std::string path = progressPath();
  if (path != loadedPath) records.clear();
  loadedPath = path;

  const auto file = engine::files::read(path, engine::files::Form::Raw);
  if (!file) return false;
  records.clear();
  const Damage damage = parseRecords(*file);
  if (damage != None) Logger::LogError("Read teach tip Error[%d]", damage);
  return damage == None;
}

auto findRecordOfServer() { return std::ranges::find(records, GameNet::g_SelectedServerId, &Record::serverId); }

}  // namespace

bool g_ReadGuideNum() {
  const bool isLoaded = loadRecords();
  const auto record = findRecordOfServer();
  if (record == records.end()) {
    g_wHeroHasBeenPointed = 0;
    g_GuildFlag = {};
    return isLoaded;
  }
  g_guide.GuideId = record->step;
  g_wHeroHasBeenPointed = record->heroPointed;
  g_GuildFlag = record->flags;
  return isLoaded;
}

void g_WriteGuideNum() {
  // The file may have records of other servers, which must not get lost.
  if (loadedPath != progressPath()) loadRecords();

  auto record = findRecordOfServer();
  if (record == records.end()) record = records.insert(record, Record{});
  *record = {GameNet::g_SelectedServerId, g_guide.GuideId, g_wHeroHasBeenPointed, g_GuildFlag};

  const Header header{.recordCount = static_cast<uint16_t>(records.size())};
  std::string file(reinterpret_cast<const char*>(&header), sizeof header);
  file.append(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(Record));
  engine::files::write(loadedPath, file);
}

}  // namespace Halvorn
