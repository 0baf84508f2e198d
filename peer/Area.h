#pragma once

#include <exception>
#include <map>
#include <optional>
#include <source_location>
#include <string>
#include <vector>

#include "peer/Session.h"

namespace peer {

// One message that a server answers. The function reads the request field by field and sends what it likes through the
// session. What it throws is told on the error output, and the client is refused.
struct RequestHandler {
  enum Asker { Player, Anyone };  // a player is somebody whose role is in the game

  uint8_t main;
  uint8_t sub;
  void (*handle)(Session& session, Reader& request);
  Asker asker = Player;
};

// One path of the web server. What it gives back is the page; nothing leaves the client without an answer.
struct WebPage {
  using Form = std::map<std::string, std::string>;

  std::string path;
  std::optional<std::string> (*handle)(World& world, const Form& form);
};

// All that a part of the game does at the servers. Whatever is left out does not happen. Each area is a file in
// peer/areas, which ends with its `const AddArea ...({...});` and needs to be named nowhere else. When several have
// something to do at the same moment, their order is open.
struct Area {
  // A further option of the program, with a value: `settings.more` has it.
  struct Option {
    std::string name;
    std::string help;
  };

  // What an item does that is swallowed, put on or opened.
  struct Use {
    uint16_t item;
    // The bag has taken it, and has told the client.
    void (*happens)(Session& session, uint32_t count) = nullptr;
    // Why it stays in the bag, if it does.
    std::optional<Refusal> (*refuses)(const World& world, const Role& role) = nullptr;
    // What so many of them hold, beside what their row names.
    std::vector<Thing> (*holds)(const World& world, const Role& role, uint32_t count) = nullptr;
  };

  ServerKind server = ServerKind::Game;
  std::vector<RequestHandler> requestHandlers;
  std::vector<WebPage> pages;
  std::vector<Use> uses = {};

  // A role has just been made: what it begins with.
  void (*onRoleCreated)(World& world, Role& role) = nullptr;
  // The fields of the role's own record, which every login begins with.
  void (*fillPlayerRecord)(const World& world, const Role& role, Record& record) = nullptr;
  // A player has come in, and knows its record, its bag, its chapter and its heroes.
  void (*onLogin)(Session& session) = nullptr;
  // The last moment of a role's day, at midnight or whenever it comes back: all that it has done and not fetched on
  // that day, which `role.today` still is.
  void (*onDayEnd)(World& world, Role& role) = nullptr;
  // The first moment of a role's day, be it there or just coming in.
  void (*onDayStart)(World& world, Role& role) = nullptr;
  // Afterwards, for those who were there when the day turned: what they have to be told.
  void (*sendNewDay)(Session& session) = nullptr;
  // A player has reached another level, and knows it.
  void (*onLevelUp)(Session& session) = nullptr;
  // One of the role's heroes has broken through, and his player knows: he had another uid before, and another id.
  void (*onBreakthrough)(Session& session, uint64_t before, const Hero& now) = nullptr;
  // A player has another name: for what names players in texts of its own.
  void (*onRenamed)(World& world, const std::string& before, const std::string& now) = nullptr;
  // Heroes have been sold, or given for something.
  void (*onHeroesRemoved)(Session& session) = nullptr;
  void (*everySecond)(World& world) = nullptr;
  // After each answer, and after what each second has brought by itself: whatever the role has reached by it.
  void (*afterRequest)(Session& session) = nullptr;
  // What the area adds to the strength of a hero.
  void (*addProperties)(const World& world, const Role& role, const Hero& hero, Properties& properties) = nullptr;
  // Afterwards: what it adds as shares of all that he has.
  void (*multiplyProperties)(const World& world, const Role& role, const Hero& hero, Properties& properties) = nullptr;

  std::vector<Option> options;

  std::string file = {};  // where it is written; known by itself
};

struct AddArea {
  explicit AddArea(Area area, std::source_location place = std::source_location::current());
};

const std::vector<Area>& areas();
// Throws with a text for the user when two areas answer the same message.
void checkAreas();
// None when the server has no answer to this message.
const RequestHandler* findRequestHandler(const Packet& request, ServerKind server);

void tellFailure(const Area& area, const std::exception& failure);

// callAreas(&Area::onLogin, session). Where one fails, the others go on.
template <class... Taken, class... Given>
void callAreas(void (*Area::*moment)(Taken...), Given&&... given) {
  for (const Area& area : areas()) {
    if (!(area.*moment)) continue;
    try {
      (area.*moment)(given...);
    } catch (const std::exception& failure) {
      tellFailure(area, failure);
    }
  }
}

}  // namespace peer
