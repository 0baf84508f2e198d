#pragma once

#include <exception>
#include <map>
#include <optional>
#include <source_location>
#include <string>
#include <vector>

#include "peer/Session.h"

namespace peer {

// A function that handles one kind of request from clients.
struct RequestHandler {
  // `Player` is a client whose role is in the game, so that `session.role` isn't null.
  enum Sender { Player, Anyone };

  uint8_t main;  // main id
  uint8_t sub;   // sub id
  // Reads the fields of the request, and sends the reply through the session. If it throws, the exception is logged and
  // the client gets a refusal.
  void (*handle)(Session& session, Reader& request);
  // Clients that can send the request. If another client sends it, the server ignores it.
  Sender allowedSender = Player;
};

// A page of the web server.
struct WebPage {
  using Form = std::map<std::string, std::string>;  // values of the form's fields, by name

  std::string path;
  // Returns the text of the response. If this function returns nothing, the server never responds. Tests use this to
  // see how the client reacts.
  std::optional<std::string> (*handle)(World& world, const Form& form);
};

// One part of the game, such as the mail or the arena. It consists of request handlers, web pages, and functions that
// the servers call at certain events. All members are optional. If several areas have a function for the same event,
// these functions are called in any order.
//
// Each file in peer/areas describes one area. At its end, a global constant adds the area to the servers, so that no
// other file has to mention it: `const AddArea mail({.requestHandlers = ...});`
struct Area {
  // An option of the program `halvorn-peer` that expects a value, such as "--season 3". If the option was given, the
  // area finds its value in `world.settings.areaOptions`.
  struct Option {
    std::string name;  // such as "--season"
    std::string help;
  };

  // Additional effects of an item that players use from the bag. The usual effects are in the item's table row.
  struct ItemEffects {
    uint16_t item;  // id
    // Applies the effects of `count` items. Called after the bag has lost these items and the client has received the
    // reply.
    void (*applyEffect)(Session& session, uint32_t count) = nullptr;
    // Returns why the player can't use the item now, or nothing if he can.
    std::optional<Refusal> (*findRefusal)(const World& world, const Role& role) = nullptr;
    // Returns what the player finds in `count` items, in addition to the content from the table row.
    std::vector<Thing> (*extraContent)(const World& world, const Role& role, uint32_t count) = nullptr;
  };

  ServerKind server = ServerKind::Game;  // server that handles the requests
  std::vector<RequestHandler> requestHandlers;
  std::vector<WebPage> pages;
  std::vector<ItemEffects> itemEffects = {};

  // --- A player's role and its login ---

  // Gives a new role its first possessions, such as items and mails.
  void (*onRoleCreated)(World& world, Role& role) = nullptr;
  // Writes the area's fields of the player record (message 2/8). This record is the first message after each login.
  void (*fillPlayerRecord)(const World& world, const Role& role, Record& record) = nullptr;
  // Sends the area's data after a login. The client has already received the player record, the bag, the chapter and
  // the properties of the heroes.
  void (*onLogin)(Session& session) = nullptr;

  // --- A new day ---
  // These functions are called in this order when a role's day ends. For a player who is in the game, this happens at
  // midnight. For all others, it usually happens at the next login, which can be days later.

  // Mails the rewards that the player has earned on the old day, but not claimed. `role.today` is still the old day.
  void (*onDayEnd)(World& world, Role& role) = nullptr;
  // Resets the daily counters.
  void (*onDayStart)(World& world, Role& role) = nullptr;
  // Sends the area's changed data to a player who is in the game at midnight. After a login, `onLogin` sends the data.
  void (*sendNewDay)(Session& session) = nullptr;

  // --- Changes of a role ---

  // Called when the player has reached a new level, and the client has received it.
  void (*onLevelUp)(Session& session) = nullptr;
  // Called when a hero has broken through, and the client has received the result. A breakthrough turns the hero into
  // another one, with another id and another uid. `uidBefore` is the old uid, and `hero` the new hero.
  void (*onBreakthrough)(Session& session, uint64_t uidBefore, const Hero& hero) = nullptr;
  // Replaces a player's old name in texts and lists that the area has stored.
  void (*onRenamed)(World& world, const std::string& oldName, const std::string& newName) = nullptr;
  // Removes what the area has stored about heroes that were sold or spent. Called after the role has lost them.
  void (*onHeroesRemoved)(Session& session) = nullptr;

  // --- Regular calls ---

  void (*everySecond)(World& world) = nullptr;
  // Sends the progress that the player has made, such as finished tasks. Called after each request of a player who is
  // in the game. Also called every second, because some progress needs no request.
  void (*sendProgress)(Session& session) = nullptr;

  // --- The strength of heroes ---

  // Adds the area's bonuses to the properties of a hero.
  void (*addProperties)(const World& world, const Role& role, const Hero& hero, Properties& properties) = nullptr;
  // Raises properties by percentages of their values. Called after all areas have added their bonuses.
  void (*multiplyProperties)(const World& world, const Role& role, const Hero& hero, Properties& properties) = nullptr;

  std::vector<Option> options;

  // Source file of the area, for error messages. AddArea sets it.
  std::string file = {};
};

// Adds an area to the servers when it is constructed.
struct AddArea {
  explicit AddArea(Area area, std::source_location place = std::source_location::current());
};

const std::vector<Area>& areas();

// Throws, with a text for the user, if several areas have a handler for the same request.
void checkAreas();

// Returns the handler for a request to this server, or null if no area has one.
const RequestHandler* findRequestHandler(const Packet& request, ServerKind server);

void logFailure(const Area& area, const std::exception& failure);

// Calls a function of every area that has it: `callAreas(&Area::onLogin, session)`. If the function of one area throws,
// the exception is logged, and the other areas are still called.
template <class... Parameters, class... Arguments>
void callAreas(void (*Area::*function)(Parameters...), Arguments&&... arguments) {
  for (const Area& area : areas()) {
    if (!(area.*function)) continue;
    try {
      (area.*function)(arguments...);
    } catch (const std::exception& failure) {
      logFailure(area, failure);
    }
  }
}

}  // namespace peer
