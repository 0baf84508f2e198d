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

// An account's file has a header, and a record for each game server on which the account has played.
struct Header {
  std::array<char, 4> magic = {'d', 'i', 'u', 'g'};
  uint16_t version = 1;
  uint16_t recordCount = 0;
  uint32_t unused = 0;
};
struct Record {
  uint16_t serverId;
  uint16_t step;
  uint16_t heroPointed;  // g_wHeroHasBeenPointed
  std::array<uint16_t, 20> flags;
};
static_assert(sizeof(Header) == 12 && sizeof(Record) == 46);

// Faults of a damaged file. The numbers appear in the log.
enum Damage { None = 0, WrongMagic = 1, WrongLength = 2, TooShort = 3, Empty = 4 };

// The records of one account, and the path of this account's file. If the file can't be written, the records are newer
// than the file.
std::vector<Record> records;
std::string pathOfRecords;

// Returns the path of the account's file, which has the account's name. An account can have any name, so hexadecimal
// codes replace some characters:
//
// - slashes, which would lead to another folder
// - all characters of a name that another file of the game has, because the account's file would overwrite that file
std::string progressPath() {
  constexpr std::string_view kOtherFiles[] = {"LastLoginWebInfo", "Music",     "declined",
                                              "lastLoginInfo",    "localFlag", "secrets"};
  const std::string_view account = GameNet::g_szLoginAccount;
  const bool isOtherFile = std::ranges::find(kOtherFiles, account) != std::end(kOtherFiles);
  std::string name;
  for (const char character : account) {
    if (isOtherFile || character == '/') {
      name += formatText("%%%02X", character);
    } else {
      name += character;
    }
  }
  return engine::files::writablePath() + name + ".bin";
}

// Replaces the records by those of a file. If the file is damaged, keeps them and returns the damage.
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

// Reads the records of the current account from its file. Returns false if the file is missing or damaged. Without a
// file, the records that this account already has in memory stay, because the file may not be writable.
bool loadRecords() {
  const std::string path = progressPath();
  const bool hasAccountChanged = path != pathOfRecords;
  if (hasAccountChanged) records.clear();
  pathOfRecords = path;

  const auto file = engine::files::read(path, engine::files::Form::Raw);
  if (!file) return false;
  records.clear();
  const Damage damage = parseRecords(*file);
  if (damage != None) Logger::LogError("Read teach tip Error[%d]", damage);
  return damage == None;
}

// Returns the record of the selected server, or the end of the records.
auto findRecordOfServer() { return std::ranges::find(records, GameNet::g_SelectedServerId, &Record::serverId); }

}  // namespace

bool g_ReadGuideNum() {
  const bool isLoaded = loadRecords();
  const auto record = findRecordOfServer();
  if (record == records.end()) {
    g_wHeroHasBeenPointed = 0;
    guideFlags = {};
  } else {
    g_guide.GuideId = record->step;
    g_wHeroHasBeenPointed = record->heroPointed;
    guideFlags = record->flags;
  }
  return isLoaded;
}

void g_WriteGuideNum() {
  // The whole file is written, so the records of the other servers have to be loaded first.
  const bool areRecordsLoaded = pathOfRecords == progressPath();
  if (!areRecordsLoaded) loadRecords();

  auto record = findRecordOfServer();
  if (record == records.end()) record = records.insert(record, Record{});
  *record = {GameNet::g_SelectedServerId, g_guide.GuideId, g_wHeroHasBeenPointed, guideFlags};

  const Header header{.recordCount = static_cast<uint16_t>(records.size())};
  std::string file(reinterpret_cast<const char*>(&header), sizeof header);
  file.append(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(Record));
  engine::files::write(pathOfRecords, file);
}

}  // namespace Halvorn
