// The way into the game: the roles of an account, making one, and entering with it.
#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/NewRole.h"
#include "peer/Reports.h"
#include "peer/areas/Trade.h"

namespace peer {
namespace {

// So that there is something to pick from.
void addRoles(World& world, const std::string& account, int wanted) {
  for (int count = static_cast<int>(world.roles.of(account).size()); count < wanted; ++count) {
    Role& role = makeRole(world, account, {.race = static_cast<uint8_t>(1 + count % 3)});
    role.name = "侠客" + std::to_string(role.id);
    role.level = static_cast<uint16_t>(1 + 7 * count);
  }
}

void giveRoles(Session& session, Reader& request) {
  const std::string account = request.text(40);
  addRoles(session.world, account, session.misbehaviour.roles);
  const auto roles = session.world.roles.of(account);
  Body body;
  body.u8(static_cast<uint8_t>(roles.size()));
  for (const Role* role : roles) {
    body.u32(role->id).u16(role->level).text(role->name, 24);
  }
  session.send(2, 72, body);
}

void start(Session& session) {
  startNewDayIfDue(session.world, *session.role);
  session.world.missed.erase(session.role->id);
  sendRole(session);
  sendBag(session);
  sendStory(session);
  sendHeroProperties(session);
  callAreas(&Area::onLogin, session);
}

void play(Session& session, Role& role) {
  session.world.accounts.play(session.account, session.key, role.id);
  session.play(role);
}

// Checks the body that entering and reconnecting share. Returns false after a refusal; without a role yet, the session
// has only its account then.
bool logIn(Session& session, Reader& request) {
  World& world = session.world;
  const std::string account = request.text(40);
  const uint64_t key = request.u64();
  request.i32();  // platform
  const uint16_t server = request.u16();
  request.raw(8);  // a zero and the version
  const uint32_t wanted = request.u32();
  if (!world.accounts.isLoggedIn(account, key)) {
    session.refuse(Refusal::LoginOver);
    return false;
  }
  session.account = account;
  session.key = key;
  world.accounts.setLastServer(account, server);

  const auto roles = world.roles.of(account);
  if (roles.empty()) return true;
  auto chosen = std::ranges::find(roles, wanted, &Role::id);
  // Without a choice, the strongest.
  if (wanted == 0) chosen = std::ranges::max_element(roles, {}, &Role::level);
  if (chosen == roles.end()) {
    session.refuse(Refusal::NotPossible);
    return false;
  }
  play(session, **chosen);
  return true;
}

void enter(Session& session, Reader& request) {
  if (!logIn(session, request)) return;
  if (!session.role) return session.send(2, 6, Body().u32(0));
  start(session);
}

void reconnect(Session& session, Reader& request) {
  if (!logIn(session, request) || !session.role) return;
  session.send(2, 31);
  // What may have been lost with the old connection.
  for (const Packet& packet : std::exchange(session.world.missed[session.role->id], {})) {
    session.send(packet.main, packet.sub, Body().raw(packet.body));
  }
  sendMoney(session);
  sendPoints(session);
  sendLevel(session);
  sendMembership(session);
  sendEscorts(session);
}

void createRole(Session& session, Reader& request) {
  if (session.role) return;  // a second tap on the button
  if (session.account.empty()) return session.refuse(Refusal::LoginOver);
  World& world = session.world;
  Character character{.name = request.text(24), .sex = request.u8(), .race = request.u8()};
  character.partner = static_cast<uint16_t>(request.u32());
  if (!isFitForName(character.name)) return session.refuse(Refusal::NameUnfit);
  if (world.isNameTaken(character.name)) return session.refuse(Refusal::NameTaken);
  const Table& heroes = world.tables["HeroBaseData"];
  const bool canBegin = character.race <= kLastLeadHero && heroes.has(character.race);
  if (!canBegin || isBreakthrough(heroes, character.race)) return session.refuse(Refusal::NotPossible);

  play(session, makeRole(world, session.account, character));
  start(session);
}

void logOut(Session& session, Reader&) { session.leave(); }

void heartbeat(Session& session, Reader&) { session.send(2, 7); }

const AddArea entering({
    .requestHandlers = {{2, 3, logOut},
                        {2, 4, createRole, RequestHandler::Anyone},
                        {2, 7, heartbeat, RequestHandler::Anyone},
                        {2, 29, enter, RequestHandler::Anyone},
                        {2, 31, reconnect, RequestHandler::Anyone},
                        {2, 72, giveRoles, RequestHandler::Anyone}},
});

}  // namespace
}  // namespace peer
