// Commands of game masters, who type them into the client. "The player" is the game master himself:
//
//   item ID [COUNT]      gives the player items
//   equip ID [COUNT]     gives him equipment
//   skill ID [COUNT]     gives him skills
//   hero ID [COUNT]      gives him heroes
//   level NUMBER         sets his level
//   ingots COUNT         gives him ingots
//   silver COUNT         gives him silver
//   award HONOUR         gives him honour, which the client shows as a reward for his rank in the arena
//   mail TITLE           sends him a mail
//   news TEXT            shows a line of news to all players
//   banner TEXT          shows a banner to all players
//   kick                 logs him out
//   later SECONDS LINE   runs the command in LINE after this time
//
// A role can use these commands if its file contains "gameMaster": {"is": true}.
#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <utility>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of main id 3. Replies with new objects have other sub ids: the kind of the objects (Thing::Kind).
enum GameMasterMessage : uint8_t { Command = 5 };

// Whether a role is a game master, and the command that it has delayed with `later`.
struct GameMaster {
  static constexpr const char* kName = "gameMaster";
  bool is = false;       // the role is a game master
  std::string nextLine;  // the delayed command, or empty
  int64_t nextAt = 0;    // time of the delayed command, in milliseconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(GameMaster, is, nextLine, nextAt)
};

// The words after the name of a command. A command uses either the numbers or the text.
struct Arguments {
  uint32_t number = 0;  // first word, if it is a number
  uint32_t count = 1;   // second word, if it is a number
  std::string text;     // all words
};

// --- Commands for the player's own role ---

// Returns the last fields of a new object's record, which are different for each kind of object.
Body detailsOf(const Role& role, const Gain& gain) {
  constexpr uint16_t kNotEnhanced = 0;
  switch (gain.thing.kind) {
    case Thing::Item:
      return Body().u16(role.cappedCountOf(gain.thing.id));
    case Thing::Equipment:
      return Body().u16(kNotEnhanced);
    case Thing::Hero:
      return Body().u16(role.levelOf(*find(role.heroes, gain.uid))).zeros(2).u64(gain.innateSkill);
    default:
      return {};
  }
}

void giveObjects(Session& session, Thing::Kind kind, const char* table, const Arguments& arguments) {
  const uint32_t typedId = arguments.number;
  const bool isIdKnown = session.world.tables[table].has(static_cast<int>(typedId));
  if (!isIdKnown) return session.refuse(Refusal::NotPossible);

  // The reply has one record for all items, but a record for each object of another kind. So it has room for fewer of
  // these objects.
  const uint32_t maxCount = kind == Thing::Item ? 9999 : 100;
  const auto id = static_cast<uint16_t>(typedId);
  const uint32_t count = std::clamp<uint32_t>(arguments.count, 1, maxCount);
  Transaction transaction(session);
  transaction.addReward({kind, id, count}).sendStatsLater();
  if (!transaction.commit()) return;

  Body body;
  body.u16(static_cast<uint16_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    body.zeros(1).u16(id).u64(gain.uid).raw(detailsOf(*session.role, gain).bytes());
  }
  session.send(3, kind, body);
}

void giveItems(Session& session, const Arguments& arguments) {
  giveObjects(session, Thing::Item, "ItemBaseData", arguments);
}
void giveEquipment(Session& session, const Arguments& arguments) {
  giveObjects(session, Thing::Equipment, "EquipBaseData", arguments);
}
void giveSkills(Session& session, const Arguments& arguments) {
  giveObjects(session, Thing::Skill, "SkillBaseData", arguments);
}
void giveHeroes(Session& session, const Arguments& arguments) {
  giveObjects(session, Thing::Hero, "HeroBaseData", arguments);
}

void setLevel(Session& session, const Arguments& arguments) {
  constexpr uint32_t kHighestLevel = 100;
  session.role->level = static_cast<uint16_t>(std::clamp<uint32_t>(arguments.number, 1, kHighestLevel));
  session.role->experience = 0;
  sendLevel(session);
  callAreas(&Area::onLevelUp, session);
}

void giveIngots(Session& session, const Arguments& arguments) {
  session.role->ingots += arguments.number;
  sendMoney(session);
}

void giveSilver(Session& session, const Arguments& arguments) {
  session.role->silver += arguments.number;
  sendMoney(session);
}

// Gives the player honour. The client receives the same messages as for a reward of the arena: first that he can claim
// one, and then that he has claimed it.
void giveArenaReward(Session& session, const Arguments& arguments) {
  enum ArenaMessage : uint8_t { Reward = 3, ClaimableRewards = 5 };  // main id 10
  constexpr uint8_t kHasCurrencies = 1;
  Role& role = *session.role;
  addCapped(role.honour, arguments.number);
  session.send(10, ClaimableRewards, Body().u8(kHasCurrencies));
  session.send(10, Reward, Body().u32(role.honour).u32(role.silver).u32(role.ingots));
}

void sendMailToPlayer(Session& session, const Arguments& arguments) {
  sendMail(session.world, *session.role,
           {.title = arguments.text, .text = "这是一封由管理员寄出的信。", .things = {ingots(10)}});
}

void kick(Session& session, const Arguments&) { session.refuse(Refusal::Kicked); }

void runLater(Session& session, const Arguments& arguments) {
  // The text consists of the seconds and the command. If the command is missing, the seconds are stored in its place.
  // They aren't a valid command, so the game master gets a refusal after this time.
  const std::string& text = arguments.text;
  const size_t space = text.find(' ');
  const bool hasCommand = space != std::string::npos;

  GameMaster& gameMaster = session.role->state<GameMaster>();
  gameMaster.nextLine = hasCommand ? text.substr(space + 1) : text;
  gameMaster.nextAt = session.world.now() + 1000 * int64_t{arguments.number};
}

// --- Announcements to all players ---

enum AnnouncementKind : int32_t { Banner = 1, News = 2 };

void announce(const World& world, AnnouncementKind kind, const std::string& text) {
  constexpr uint8_t kAnnouncement = 24;
  for (const auto& [id, session] : world.activeSessions) {
    session->send(2, kAnnouncement, Body().i32(kind).raw(text).zeros(1));
  }
}

void showBanner(Session& session, const Arguments& arguments) { announce(session.world, Banner, arguments.text); }
void showNews(Session& session, const Arguments& arguments) { announce(session.world, News, arguments.text); }

// --- Running commands ---

using CommandFunction = void (*)(Session& session, const Arguments& arguments);
const std::map<std::string, CommandFunction> kCommands{
    {"item", giveItems},        {"equip", giveEquipment}, {"skill", giveSkills},  {"hero", giveHeroes},
    {"level", setLevel},        {"ingots", giveIngots},   {"silver", giveSilver}, {"award", giveArenaReward},
    {"mail", sendMailToPlayer}, {"news", showNews},       {"banner", showBanner}, {"kick", kick},
    {"later", runLater},
};

// Runs a command such as "item 500 3". Refuses unknown commands, and all commands of players who aren't game masters.
void runCommand(Session& session, const std::string& line) {
  std::istringstream words(line);
  std::string name;
  words >> name >> std::ws;
  Arguments arguments;
  std::getline(words, arguments.text);

  // Many commands have a text in place of the numbers. Then the numbers keep their default values.
  std::istringstream(arguments.text) >> arguments.number >> arguments.count;

  const bool isGameMaster = session.role->state<GameMaster>().is;
  const auto command = kCommands.find(name);
  if (!isGameMaster || command == kCommands.end()) return session.refuse(Refusal::NotPossible);
  command->second(session, arguments);
}

void handleCommand(Session& session, Reader& request) { runCommand(session, request.text(256)); }

void runDelayedCommands(World& world) {
  // The loop uses a copy, so that a command may end its session, which removes it from the original map.
  const std::map<uint32_t, Session*> sessions = world.activeSessions;
  for (const auto& [id, session] : sessions) {
    GameMaster& gameMaster = session->role->state<GameMaster>();
    const bool isDue = !gameMaster.nextLine.empty() && gameMaster.nextAt <= world.now();
    if (!isDue) continue;

    // The line is removed before it runs, because it can contain another `later`, which stores a new line.
    const std::string line = std::exchange(gameMaster.nextLine, {});
    runCommand(*session, line);
  }
}

const AddArea gameMaster({
    .requestHandlers = {{3, Command, handleCommand}},
    .everySecond = runDelayedCommands,
});

}  // namespace
}  // namespace peer
