// The way into the game: the roles of an account, making one, and entering with it.
#include <algorithm>

#include "peer/answers/Answers.h"
#include "peer/answers/Player.h"

namespace peer {
namespace {

constexpr size_t kShortestName = 4, kLongestName = 18;
constexpr size_t kSkillsOfLeadHero = 5;

void learn(Role& role, Hero& hero, const Tables& tables, size_t first, size_t count) {
  for (size_t i = first; i < first + count && !tables.skills.empty(); ++i) {
    const auto skill = std::next(tables.skills.begin(), i % tables.skills.size());
    hero.skills.push_back({role.newUid(), static_cast<uint16_t>(skill->first)});
  }
}

// A lead hero that knows several skills and every partner there is with one skill each. The chosen partner stands
// beside the lead hero; the others rest until their level has come.
Role& makeRole(World& world, const std::string& account, const std::string& name, uint8_t sex, uint8_t race,
               uint16_t partner) {
  Role& role = world.roles.create(account, name);
  role.sex = sex;
  role.race = race;
  const auto& heroes = world.tables.heroes;
  role.heroes.push_back({.uid = role.newUid(), .id = race, .position = 0, .skills = {}});
  learn(role, role.heroes.back(), world.tables, 0, std::min(kSkillsOfLeadHero, world.tables.skills.size()));
  for (auto hero = heroes.upper_bound(Tables::kLastLeadHero); hero != heroes.end(); ++hero) {
    const uint16_t id = static_cast<uint16_t>(hero->first);
    role.heroes.push_back({role.newUid(), id, id == partner ? int16_t{1} : Hero::kResting, {}});
    learn(role, role.heroes.back(), world.tables, role.heroes.size() - 1, 1);
  }
  role.chapter = role.highestChapter = world.tables.chapters.begin()->first;
  world.roles.save(role);
  return role;
}

// So that there is something to pick from.
void addRoles(World& world, const std::string& account, int wanted) {
  for (int count = static_cast<int>(world.roles.of(account).size()); count < wanted; ++count) {
    Role& role = makeRole(world, account, "", 1, 1 + count % 3, Tables::kLastLeadHero + 1);
    role.name = "侠客" + std::to_string(role.id);
    role.level = static_cast<uint16_t>(1 + 7 * count);
    world.roles.save(role);
  }
}

bool isFitForName(std::string_view name) {
  if (name.size() < kShortestName || name.size() > kLongestName) return false;
  for (size_t i = 0; i < name.size(); ++i) {
    const auto byte = static_cast<uint8_t>(name[i]);
    if (byte < 0x80) {
      if (!std::isgraph(byte)) return false;
      continue;
    }
    // More than one byte: whole characters only.
    if (byte < 0xC2 || byte > 0xF4) return false;
    for (int more = byte < 0xE0 ? 1 : byte < 0xF0 ? 2 : 3; more > 0; --more) {
      if (++i == name.size() || (name[i] & 0xC0) != 0x80) return false;
    }
  }
  return true;
}

void giveRoles(Session& session, Reader& request) {
  const std::string account = request.text(40);
  addRoles(session.world, account, session.misbehaviour.roles);
  const auto roles = session.world.roles.of(account);
  Body body;
  body.u8(static_cast<uint8_t>(roles.size()));
  for (const Role* role : roles)
    body.u32(role->id).u16(role->level).text(role->name, 24);
  session.send(2, 72, body);
}

void start(Session& session) {
  sendRole(session);
  sendBag(session);
  sendChapter(session);
  sendHeroProperties(session);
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
  session.play(**chosen);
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
  sendMoney(session);
  sendLevel(session);
}

void createRole(Session& session, Reader& request) {
  if (session.role) return;  // a second tap on the button
  if (session.account.empty()) return session.refuse(Refusal::LoginOver);
  World& world = session.world;
  const std::string name = request.text(24);
  const uint8_t sex = request.u8();
  const uint8_t race = request.u8();
  const uint32_t partner = request.u32();
  if (!isFitForName(name)) return session.refuse(Refusal::NameUnfit);
  if (world.roles.isNameTaken(name)) return session.refuse(Refusal::NameTaken);
  if (race > Tables::kLastLeadHero || !world.tables.heroes.contains(race)) return session.refuse(Refusal::NotPossible);

  session.play(makeRole(world, session.account, name, sex, race, static_cast<uint16_t>(partner)));
  start(session);
}

void logOut(Session& session, Reader&) { session.leave(); }

void heartbeat(Session& session, Reader&) { session.send(2, 7); }

}  // namespace

void prepareTour(World& world, const std::filesystem::path& patch) {
  const std::string account = "tour";
  world.accounts.logIn(account, "tour123", "");
  const auto roles = world.roles.of(account);
  Role& role = roles.empty() ? makeRole(world, account, "云游客", 1, 1, Tables::kLastLeadHero + 1) : *roles.front();
  world.roles.change(role, patch);
}

Answers enteringAnswers() {
  // To answer another message, write its function above and its line here.
  static constexpr Answer kAnswers[]{
      {2, 3, Answer::Player, logOut}, {2, 4, Answer::Anyone, createRole}, {2, 7, Answer::Anyone, heartbeat},
      {2, 29, Answer::Anyone, enter}, {2, 31, Answer::Anyone, reconnect}, {2, 72, Answer::Anyone, giveRoles},
  };
  return kAnswers;
}

}  // namespace peer
