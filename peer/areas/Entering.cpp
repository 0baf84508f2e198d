// The way into the game: the list of the account's roles, creating a role, logging in with it, and reconnecting after a
// lost connection.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/NewRole.h"
#include "peer/Reports.h"
#include "peer/areas/Trade.h"

namespace peer {
namespace {

// Sub ids of main id 2.
enum EntryMessage : uint8_t {
  Logout = 3,
  CreateRole = 4,
  NoRole = 6,
  Heartbeat = 7,
  Login = 29,
  Reconnect = 31,
  RoleList = 72,
};

constexpr size_t kAccountSize = 40, kNameSize = 24;  // bytes of text fields

// --- The list of roles ---

// Creates roles with different character classes and levels, until the account has `wantedCount` roles. Tests of the
// role list demand this with the option `--misbehave roles=N`.
void addRoles(World& world, const std::string& account, int wantedCount) {
  for (int count = static_cast<int>(world.roles.of(account).size()); count < wantedCount; ++count) {
    Role& role = makeRole(world, account, {.race = static_cast<uint8_t>(1 + count % 3)});
    role.name = "侠客" + std::to_string(role.id);
    role.level = static_cast<uint16_t>(1 + 7 * count);
  }
}

void sendRoleList(Session& session, Reader& request) {
  const std::string account = request.text(kAccountSize);
  const int minRoles = session.misbehaviour.minRoles;  // 0 except in tests
  addRoles(session.world, account, minRoles);

  const std::vector<Role*> roles = session.world.roles.of(account);
  Body body;
  body.u8(static_cast<uint8_t>(roles.size()));
  for (const Role* role : roles) {
    body.u32(role->id).u16(role->level).text(role->name, kNameSize);
  }
  session.send(2, RoleList, body);
}

// --- Entering the game ---

// Lets the session play a role. If the role is played on another device already, that login ends.
void playRole(Session& session, Role& role) {
  session.world.accounts.takeOverRole(session.account, session.loginKey, role.id);
  session.play(role);
}

// Sends everything that a client needs to begin the game with the session's role.
void beginGame(Session& session) {
  startNewDayIfDue(session.world, *session.role);

  // The messages that the player has missed are only for reconnections. This login sends everything anew.
  session.world.undelivered.erase(session.role->id);
  sendRole(session);
  sendBag(session);
  sendStory(session);
  sendHeroProperties(session);
  callAreas(&Area::onLogin, session);
}

// Returns the account's role with this id, or null if it has no such role. If the client hasn't chosen a role (id 0),
// returns the one with the highest level. `roles` are all roles of the account, and must not be empty.
Role* findRole(const std::vector<Role*>& roles, uint32_t id) {
  if (id == 0) return *std::ranges::max_element(roles, {}, &Role::level);
  const auto found = std::ranges::find(roles, id, &Role::id);
  return found == roles.end() ? nullptr : *found;
}

// Lets the session play the role that the client has chosen. If the account has no roles yet, does nothing. Returns
// false if it has refused the request, because the account has other roles, but not this one.
bool playChosenRole(Session& session, uint32_t roleId) {
  const std::vector<Role*> roles = session.world.roles.of(session.account);
  if (roles.empty()) return true;
  Role* role = findRole(roles, roleId);
  if (!role) {
    session.refuse(Refusal::NotPossible);
    return false;
  }
  playRole(session, *role);
  return true;
}

// Handles the fields that requests to log in and to reconnect have in common: checks the login to the account, and
// enters the game with the chosen role, if the account has one. Returns false if it has refused the request.
bool logIn(Session& session, Reader& request) {
  const std::string account = request.text(kAccountSize);
  const uint64_t key = request.u64();
  request.i32();  // ignored: the platform
  const uint16_t server = request.u16();
  request.raw(8);  // ignored: a zero, and the client's version
  const uint32_t roleId = request.u32();

  Accounts& accounts = session.world.accounts;
  if (!accounts.isLoggedIn(account, key)) {
    session.refuse(Refusal::LoginExpired);
    return false;
  }
  session.account = account;
  session.loginKey = key;
  accounts.setLastServer(account, server);
  return playChosenRole(session, roleId);
}

void handleLogin(Session& session, Reader& request) {
  if (!logIn(session, request)) return;
  const bool hasRole = session.role != nullptr;
  if (!hasRole) return session.send(2, NoRole, Body().zeros(4));
  beginGame(session);
}

// Continues the game after a lost connection. The client still has most data. So it only receives the messages that the
// server couldn't send, and the values that change often. These values are sent again, because the connection may have
// lost their last changes.
void handleReconnection(Session& session, Reader& request) {
  if (!logIn(session, request)) return;
  if (!session.role) return;  // there is no game to continue

  session.send(2, Reconnect);
  const std::vector<Packet> missedMessages = std::exchange(session.world.undelivered[session.role->id], {});
  for (const Packet& packet : missedMessages) {
    session.send(packet.main, packet.sub, Body().raw(packet.body));
  }
  sendMoney(session);
  sendPoints(session);
  sendLevel(session);
  sendMembership(session);
  sendEscorts(session);
}

void createRole(Session& session, Reader& request) {
  // If the player has tapped the button twice, the first request has already created the role.
  if (session.role) return;
  if (session.account.empty()) return session.refuse(Refusal::LoginExpired);

  World& world = session.world;
  Character character;
  character.name = request.text(kNameSize);
  character.sex = request.u8();
  character.race = request.u8();
  character.partner = static_cast<uint16_t>(request.u32());
  if (!isValidName(character.name)) return session.refuse(Refusal::NameInvalid);
  if (world.isNameTaken(character.name)) return session.refuse(Refusal::NameTaken);

  // The number of a character class is also the id of the lead hero with whom its players begin. All other lead heroes
  // are results of breakthroughs.
  const Table& heroes = world.tables["HeroBaseData"];
  const uint8_t heroId = character.race;
  const bool isLeadHero = heroId <= kLastLeadHero && heroes.has(heroId);
  const bool canBeginWithHero = isLeadHero && !isBreakthroughResult(heroes, heroId);
  if (!canBeginWithHero) return session.refuse(Refusal::NotPossible);

  playRole(session, makeRole(world, session.account, character));
  beginGame(session);
}

const AddArea entering({
    .requestHandlers = {{2, Logout, [](Session& session, Reader&) { session.leave(); }},
                        {2, CreateRole, createRole, RequestHandler::Anyone},
                        {2, Heartbeat, [](Session& session, Reader&) { session.send(2, Heartbeat); },
                         RequestHandler::Anyone},
                        {2, Login, handleLogin, RequestHandler::Anyone},
                        {2, Reconnect, handleReconnection, RequestHandler::Anyone},
                        {2, RoleList, sendRoleList, RequestHandler::Anyone}},
});

}  // namespace
}  // namespace peer
