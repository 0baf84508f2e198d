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

// --- The list of roles ---

// Creates roles until the account has this number of them. Tests of the role list ask for it with --misbehave roles=N.
void addRoles(World& world, const std::string& account, int wantedCount) {
  for (int count = static_cast<int>(world.roles.of(account).size()); count < wantedCount; ++count) {
    Role& role = makeRole(world, account, {.race = static_cast<uint8_t>(1 + count % 3)});
    role.name = "侠客" + std::to_string(role.id);
    role.level = static_cast<uint16_t>(1 + 7 * count);
  }
}

void sendRoleList(Session& session, Reader& request) {
  const std::string account = request.text(40);
  addRoles(session.world, account, session.misbehaviour.roles);
  const std::vector<Role*> roles = session.world.roles.of(account);
  Body body;
  body.u8(static_cast<uint8_t>(roles.size()));
  for (const Role* role : roles) {
    body.u32(role->id).u16(role->level).text(role->name, 24);
  }
  session.send(2, RoleList, body);
}

// --- Entering the game ---

// Connects the session with a role.
void enterWith(Session& session, Role& role) {
  session.world.accounts.play(session.account, session.key, role.id);
  session.play(role);
}

// Sends everything that a client needs to begin the game with the session's role.
void beginGame(Session& session) {
  startNewDayIfDue(session.world, *session.role);
  session.world.missed.erase(session.role->id);
  sendRole(session);
  sendBag(session);
  sendStory(session);
  sendHeroProperties(session);
  callAreas(&Area::onLogin, session);
}

// Returns the role with this id, or null if it isn't one of these. For the id 0, returns the role with the highest
// level.
Role* chooseRole(const std::vector<Role*>& roles, uint32_t id) {
  if (id == 0) return *std::ranges::max_element(roles, {}, &Role::level);
  const auto found = std::ranges::find(roles, id, &Role::id);
  return found == roles.end() ? nullptr : *found;
}

// Checks the login and enters the game with the chosen role. The requests for a login and for a reconnection have the
// same fields. Returns false if the request was refused. If the account has no role yet, returns true, but the session
// still has no role.
bool logIn(Session& session, Reader& request) {
  World& world = session.world;
  const std::string account = request.text(40);
  const uint64_t key = request.u64();
  request.i32();  // platform
  const uint16_t server = request.u16();
  request.raw(8);  // a zero and the client's version
  const uint32_t roleId = request.u32();
  if (!world.accounts.isLoggedIn(account, key)) {
    session.refuse(Refusal::LoginOver);
    return false;
  }
  session.account = account;
  session.key = key;
  world.accounts.setLastServer(account, server);

  const std::vector<Role*> roles = world.roles.of(account);
  if (roles.empty()) return true;
  Role* role = chooseRole(roles, roleId);
  if (!role) {
    session.refuse(Refusal::NotPossible);
    return false;
  }
  enterWith(session, *role);
  return true;
}

void handleLogin(Session& session, Reader& request) {
  if (!logIn(session, request)) return;
  if (!session.role) return session.send(2, NoRole, Body().zeros(4));
  beginGame(session);
}

// Continues the game after a lost connection. The client still has most data, so it only gets the messages that it has
// missed, and some that can have been lost with the connection.
void handleReconnection(Session& session, Reader& request) {
  if (!logIn(session, request)) return;
  if (!session.role) return;

  session.send(2, Reconnect);
  const std::vector<Packet> missedMessages = std::exchange(session.world.missed[session.role->id], {});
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
  const bool isSecondTap = session.role != nullptr;
  if (isSecondTap) return;
  if (session.account.empty()) return session.refuse(Refusal::LoginOver);

  World& world = session.world;
  Character character;
  character.name = request.text(24);
  character.sex = request.u8();
  character.race = request.u8();
  character.partner = static_cast<uint16_t>(request.u32());
  if (!isFitForName(character.name)) return session.refuse(Refusal::NameUnfit);
  if (world.isNameTaken(character.name)) return session.refuse(Refusal::NameTaken);

  // A character class has the same id as its lead hero.
  const Table& heroes = world.tables["HeroBaseData"];
  const bool isLeadHero = character.race <= kLastLeadHero && heroes.has(character.race);
  if (!isLeadHero || isBreakthrough(heroes, character.race)) return session.refuse(Refusal::NotPossible);

  enterWith(session, makeRole(world, session.account, character));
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
