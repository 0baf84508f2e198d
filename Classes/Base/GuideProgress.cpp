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

namespace Halvorn {
namespace {

// The file of an account: a header, and a record for each game server on which it has played.
struct Header {
  std::array<char, 4> magic = {'d', 'i', 'u', 'g'};
  uint16_t version = 1;
  uint16_t count = 0;
  uint32_t unused = 0;
};
struct Record {
  uint16_t server;
  uint16_t step;
  uint16_t heroPointed;
  std::array<uint16_t, 20> flags;
};
static_assert(sizeof(Header) == 12 && sizeof(Record) == 46);

enum Damage { None = 0, WrongMagic = 1, WrongLength = 2, TooShort = 3, Empty = 4 };

std::string path;  // of the file whose records these are
std::vector<Record> records;

// The account may have any name. One that would lead to another folder, or to a file of the game's own, is written in
// other letters.
std::string fileOfAccount() {
  constexpr std::string_view kTaken[] = {"LastLoginWebInfo", "Music",     "declined",
                                         "lastLoginInfo",    "localFlag", "secrets"};
  const std::string_view account = GameNet::g_szLoginAccount;
  const bool taken = std::ranges::find(kTaken, account) != std::end(kTaken);
  std::string name;
  for (const char c : account) {
    name += taken || c == '/' ? formatText("%%%02X", c) : std::string(1, c);
  }
  return engine::files::writablePath() + name + ".bin";
}

Damage parse(const engine::Bytes& file) {
  Header header;
  if (file.empty()) return Empty;
  if (file.size() <= sizeof header) return TooShort;
  std::memcpy(&header, file.data(), sizeof header);
  if (file.size() != sizeof header + header.count * sizeof(Record)) return WrongLength;
  if (header.magic != Header().magic) return WrongMagic;
  records.resize(header.count);
  std::memcpy(records.data(), file.data() + sizeof header, file.size() - sizeof header);
  return None;
}

bool load() {
  // What could not be written is still known here.
  if (path != fileOfAccount()) records.clear();
  path = fileOfAccount();
  const auto file = engine::files::read(path, engine::files::Form::Raw);
  if (!file) return false;
  records.clear();
  const Damage damage = parse(*file);
  if (damage != None) Logger::LogError("Read teach tip Error[%d]", damage);
  return damage == None;
}

auto recordOfServer() { return std::ranges::find(records, GameNet::g_SelectedServerId, &Record::server); }

}  // namespace

bool g_ReadGuideNum() {
  const bool sound = load();
  const auto record = recordOfServer();
  const bool known = record != records.end();
  if (known) g_guide.GuideId = record->step;
  g_wHeroHasBeenPointed = known ? record->heroPointed : 0;
  g_GuildFlag = known ? record->flags : decltype(g_GuildFlag){};
  return sound;
}

void g_WriteGuideNum() {
  if (path != fileOfAccount()) load();  // the file may know other servers
  auto record = recordOfServer();
  if (record == records.end()) record = records.insert(record, Record{});
  *record = {GameNet::g_SelectedServerId, g_guide.GuideId, g_wHeroHasBeenPointed, g_GuildFlag};

  const Header header{.count = static_cast<uint16_t>(records.size())};
  std::string file(reinterpret_cast<const char*>(&header), sizeof header);
  file.append(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(Record));
  engine::files::write(path, file);
}

void passGuideBattle() {
  // The steps in which it may be, and those after it.
  static constexpr std::pair<uint16_t, uint16_t> kSteps[] = {{1102, 1104}, {1103, 1104}, {1115, 1117}, {1116, 1117},
                                                             {1119, 1121}, {1200, 1201}, {1300, 1301}, {1400, 1401}};
  const auto step = std::ranges::find(kSteps, g_guide.GuideId, &std::pair<uint16_t, uint16_t>::first);
  if (!g_guide.bTiaoZhan || step == std::end(kSteps)) return;
  g_guide.GuideId = step->second;
  g_WriteGuideNum();
}

}  // namespace Halvorn
