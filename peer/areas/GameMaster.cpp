// Lines that game masters type, to make things happen:
//
//   item ID [COUNT]   equip ID   skill ID   hero ID
//   level NUMBER      ingots COUNT   silver COUNT   award HONOUR
//   mail TITLE        news TEXT      banner TEXT
//   kick              ends the player's session
//   later SECONDS LINE
//
// A role is one of them when its file says so: "gameMaster": {"is": true}.
#include <algorithm>
#include <functional>
#include <map>
#include <sstream>
#include <utility>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

struct GameMaster {
  static constexpr const char* kName = "gameMaster";
  bool is = false;
  std::string nextLine;  // one that waits for its time
  int64_t nextAt = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GameMaster, is, nextLine, nextAt)
};

struct Line {
  uint32_t number = 0, count = 1;  // the first words, where they are numbers
  std::string text;                // all of them
};

template <Thing::Kind Kind>
void grant(Session& session, const Line& line) {
  constexpr const char* kTables[]{"", "ItemBaseData", "EquipBaseData", "SkillBaseData", "HeroBaseData"};
  if (!session.world.tables[kTables[Kind]].has(static_cast<int>(line.number))) {
    return session.refuse(Refusal::NotPossible);
  }
  constexpr uint32_t kMost = Kind == Thing::Item ? 9999 : 100;  // the others come with a record each
  const auto id = static_cast<uint16_t>(line.number);
  Transaction transaction(session);
  transaction.addReward({Kind, id, std::clamp<uint32_t>(line.count, 1, kMost)}).withoutStats();
  if (!transaction.commit()) return;
  const Role& role = *session.role;
  Body body;
  body.u16(static_cast<uint16_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    body.u8(0).u16(id).u64(gain.uid);
    if (Kind == Thing::Item) body.u16(role.shortCountOf(id));
    if (Kind == Thing::Equipment) body.u16(0);  // not enhanced
    if (Kind == Thing::Hero) body.u16(role.levelOf(*find(role.heroes, gain.uid))).u16(0).u64(gain.innateSkill);
  }
  session.send(3, Kind, body);
}

void setLevel(Session& session, const Line& line) {
  session.role->level = static_cast<uint16_t>(std::clamp<uint32_t>(line.number, 1, 100));
  session.role->experience = 0;
  sendLevel(session);
  callAreas(&Area::onLevelUp, session);
}

template <uint32_t Role::* Purse>
void addMoney(Session& session, const Line& line) {
  session.role->*Purse += line.number;
  sendMoney(session);
}

// To everybody who plays. Clients show kind 1 as a banner, and 2 in their line of news.
template <int Kind>
void announce(Session& session, const Line& line) {
  for (const auto& [id, player] : session.world.activeSessions) {
    player->send(2, 24, Body().i32(Kind).raw(line.text).u8(0));
  }
}

// As if the player's place in the arena had brought it.
void award(Session& session, const Line& line) {
  constexpr uint8_t kMoneyWaits = 1;
  Role& role = *session.role;
  addCapped(role.honour, line.number);
  session.send(10, 5, Body().u8(kMoneyWaits));
  session.send(10, 3, Body().u32(role.honour).u32(role.silver).u32(role.ingots));
}

void writeMail(Session& session, const Line& line) {
  peer::sendMail(session.world, *session.role,
                 {.title = line.text, .text = "这是一封由管理员寄出的信。", .things = {ingots(10)}});
}

void kick(Session& session, const Line&) {
  constexpr int32_t kKicked = 4;  // clients log out
  session.send(2, 1, Body().i32(kKicked));
}

void wait(Session& session, const Line& line) {
  GameMaster& master = session.role->state<GameMaster>();
  master.nextLine = line.text.substr(std::min(line.text.find(' ') + 1, line.text.size()));
  master.nextAt = session.world.now() + 1000 * int64_t{line.number};
}

const std::map<std::string, std::function<void(Session&, const Line&)>> kCommands{
    {"item", grant<Thing::Item>},
    {"equip", grant<Thing::Equipment>},
    {"skill", grant<Thing::Skill>},
    {"hero", grant<Thing::Hero>},
    {"level", setLevel},
    {"ingots", addMoney<&Role::ingots>},
    {"silver", addMoney<&Role::silver>},
    {"award", award},
    {"mail", writeMail},
    {"news", announce<2>},
    {"banner", announce<1>},
    {"kick", kick},
    {"later", wait},
};

void obey(Session& session, const std::string& text) {
  std::istringstream words(text);
  std::string name;
  words >> name >> std::ws;
  Line line;
  std::getline(words, line.text);
  std::istringstream(line.text) >> line.number >> line.count;
  const auto command = kCommands.find(name);
  if (!session.role->state<GameMaster>().is || command == kCommands.end()) {
    return session.refuse(Refusal::NotPossible);
  }
  command->second(session, line);
}

void hear(Session& session, Reader& request) { obey(session, request.text(256)); }

void everySecond(World& world) {
  const std::map<uint32_t, Session*> playing = world.activeSessions;  // some may be made to leave
  for (const auto& [id, session] : playing) {
    GameMaster& master = session->role->state<GameMaster>();
    if (!master.nextLine.empty() && master.nextAt <= world.now()) obey(*session, std::exchange(master.nextLine, {}));
  }
}

const AddArea gameMaster({.requestHandlers = {{3, 5, hear}}, .everySecond = everySecond});

}  // namespace
}  // namespace peer
