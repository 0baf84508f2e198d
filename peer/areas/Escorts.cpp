// The escorts that heroes lead for their guild, alone or with helpers, and those that are robbed.
#include <algorithm>
#include <cstdlib>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"
#include "peer/areas/Cultivation.h"
#include "peer/areas/Trade.h"

namespace peer {

Body record(const World& world, const Escort& escort) {
  const Role* owner = world.player(escort.members[0].role);
  Body body;
  body.u32(escort.id).u8(escort.map).u32(secondsSince(world, escort.start)).u8(owner ? owner->vip : 0).u8(0);
  for (const auto& [id, hero, uid] : escort.members) {
    const Role* role = world.player(id);
    const int icon = world.tables["HeroBaseData"][hero].number(HeroColumn::Icon);
    body.u32(id).u16(static_cast<uint16_t>(icon)).u8(static_cast<uint8_t>(role ? role->level : 0)).u8(0);
    body.text(role ? role->name : "", 24).u8(role ? reincarnationLevel(*role) : 0);
  }
  return body;
}

void sendEscorts(Session& session) {
  Body body;
  uint8_t count = 0;
  for (const Escort& escort : session.world.shared<Escorts>().all) {
    if (!escort.has(session.role->id)) continue;
    body.raw(record(session.world, escort).bytes());
    ++count;
  }
  session.send(25, 9, Body().u8(count).raw(body.bytes()));
}

bool isOpen(const World& world, const Guild& guild, uint8_t map) {
  const std::string maps = "," + world.tables["SociatyConvoy"][guild.camp].text(CampColumn::Maps) + ",";
  return maps.find("," + std::to_string(map) + ",") != std::string::npos;
}

namespace {

namespace AllowanceColumn {
enum : size_t { Members = 1, Teams = 2 };
}

const Row& allowance(const World& world, const Role& role) { return world.tables["BusinessVip"][role.vip]; }

bool isOver(const World& world, const Escort& escort) {
  return world.hasPassed(escort.start + duration(world, escort.map));
}

void tell(const World& world, const Escort& escort) {
  for (const auto& member : escort.members) {
    if (Session* session = world.sessionOf(member.role)) session->send(25, 11, record(world, escort));
  }
}

Escort* findEscort(World& world, uint32_t id) {
  auto& all = world.shared<Escorts>().all;
  const auto found = std::ranges::find(all, id, &Escort::id);
  return found == all.end() ? nullptr : &*found;
}

Escort& send(World& world, const Escort::Member& leader, uint8_t map) {
  constexpr uint32_t kFirstId = 5000;  // smaller ones belong to those who are made up
  Escorts& escorts = world.shared<Escorts>();
  Escort& escort = escorts.all.emplace_back();
  escort.id = kFirstId + ++escorts.sent;
  escort.map = map;
  escort.start = world.now();
  escort.members[0] = leader;
  return escort;
}

// --- The camp ---

void raiseCamp(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  Guild& guild = *membership.guild;
  // Another officer may have been quicker.
  if (request.u8() != guild.camp) return session.refuse(Refusal::FundSpent);
  if (const auto refusal = peer::raiseCamp(session.world, guild, session.role->id)) return session.refuse(*refusal);
  sendGuild(session.world, guild);
  session.send(25, 1, Body().u8(static_cast<uint8_t>(guild.camp)));
}

// --- The player's own escorts, and those that he helps ---

void begin(Session& session, Reader& request) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  const uint8_t map = request.u8();
  const auto own = std::ranges::count(world.shared<Escorts>().all, role.id,
                                      [](const Escort& escort) { return escort.members[0].role; });
  const bool canGo = hero && isOpen(world, *membership.guild, map) &&
                     own < allowance(world, role).number(AllowanceColumn::Teams) &&
                     mayWork(world, role, hero->uid, TradeKind::Escort, map);
  if (!canGo) return session.refuse(Refusal::NotPossible);
  role.countAction(DailyAction::Escort);
  tell(world, send(world, {role.id, hero->id, hero->uid}, map));
  session.send(25, 2);
}

bool isOfOwnGuild(Session& session, const Escort& escort) {
  const Guild* guild = guildOf(session.world, session.role->id);
  return guild && guild == guildOf(session.world, escort.members[0].role);
}

// Until its last hour, or half of a shorter way. Clients know this, too, and tell it who looks at the escort.
bool needsHelp(const World& world, const Escort& escort) {
  constexpr int64_t kHour = 3600 * 1000;
  const int64_t whole = duration(world, escort.map);
  return whole - (world.now() - escort.start) > (whole > kHour ? kHour : whole / 2);
}

// The chat has made-up callers, and knows nobody of the guild: a small number that is not a member's own stands for one
// of those who are made up, too. Each of them always has an escort to help, with his number. Only those call who have
// been there longest, so that a call stays that of the same one when others join.
uint32_t caller(const Guild& guild, uint32_t number) {
  constexpr size_t kCallers = 5;
  std::vector<uint32_t> members;
  for (const GuildMember& member : guild.members) {
    if (member.id == number) return number;
    if (member.id < Roles::kFirstId) members.push_back(member.id);
  }
  return members.empty() ? number : members[number % std::min(members.size(), kCallers)];
}

void showCall(Session& session, Reader& request) {
  constexpr uint16_t kLeader = 10;
  constexpr uint8_t kMap = 2;
  World& world = session.world;
  const Membership membership = requireMembership(session);
  if (!membership) return;
  uint32_t id = request.u32();
  if (id < Roles::kFirstId) id = caller(*membership.guild, id);
  const Escort* escort = findEscort(world, id);
  if (!escort && id < Roles::kFirstId) {
    Escort& called = send(world, {id, kLeader}, kMap);
    called.id = id;
    escort = &called;
  }
  // Who rides along already, has called himself or comes too late just sees how it goes.
  if (!escort) return session.refuse(Refusal::NotFound);
  if (!escort->has(session.role->id) && !isOfOwnGuild(session, *escort)) return session.refuse(Refusal::NotPossible);
  session.send(25, 4, record(world, *escort));
}

void help(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  Escort* escort = findEscort(world, request.u32());
  const size_t place = request.u8() - size_t{1};  // the leader's is 1
  const Role* owner = escort ? world.player(escort->members[0].role) : nullptr;
  const bool canHelp = hero && owner && isOfOwnGuild(session, *escort) && !escort->has(role.id) &&
                       needsHelp(world, *escort) && place >= 1 && place < escort->members.size() &&
                       static_cast<int>(place) < allowance(world, *owner).number(AllowanceColumn::Members) &&
                       mayWork(world, role, hero->uid, TradeKind::Escort, escort->map);
  if (!canHelp) return session.refuse(Refusal::NotPossible);
  if (escort->members[place].role != 0) return session.refuse(Refusal::TooSlow);
  escort->members[place] = {role.id, hero->id, hero->uid};
  tell(world, *escort);
  session.send(25, 3, Body().u32(escort->id));
}

// --- Coming back ---

// A robber takes a third of the silver.
struct Loot {
  std::vector<Thing> left;
  uint32_t lost = 0;  // silver
};
Loot lootOf(const World& world, const Escort& escort) {
  Loot loot{earnings(world, TradeKind::Escort, escort.map)};
  for (Thing& thing : loot.left) {
    if (thing.kind != Thing::Silver || !escort.isRobbed) continue;
    loot.lost = thing.count / 3;
    thing.count -= loot.lost;
  }
  return loot;
}

void report(Session& session, Reader& request) {
  const World& world = session.world;
  const Escort* escort = findEscort(session.world, request.u32());
  if (!escort || !escort->has(session.role->id) || !isOver(world, *escort)) return session.refuse(Refusal::NotPossible);
  const auto& member = *std::ranges::find(escort->members, session.role->id, &Escort::Member::role);
  const TradeSkill* skill = tradeSkill(world, *session.role, member.uid, TradeKind::Escort);
  std::vector<Gain> gains;
  const Loot loot = lootOf(world, *escort);
  for (const Thing& thing : loot.left) {
    gains.push_back({thing});
  }
  // Who has tried to rob it: name, number, whether he won, and what he took.
  std::string log;
  if (const Role* robber = world.player(escort->robber)) {
    log = robber->name + '#' + std::to_string(robber->id) + (escort->isRobbed ? "#1#" : "#0#");
    if (escort->isRobbed) log += "银两*" + std::to_string(loot.lost);
  }
  Body body;
  body.u8(skill ? skill->level : 0)
      .u32(static_cast<uint32_t>(duration(world, escort->map) / 1000))
      .raw(rewards(gains).bytes());
  body.u16(member.hero).u8(nextLevel(world, skill)).text(log, 500);
  session.send(25, 8, body);
}

// What one of the members gets; he then leaves the escort, which ends without its leader. His hero may have been sold
// on the road: then nobody has learnt anything.
void pay(Session& session, Escort& escort) {
  World& world = session.world;
  Role& role = *session.role;
  const std::vector<Thing> loot = lootOf(world, escort).left;  // before anybody has left
  const auto member = std::ranges::find(escort.members, role.id, &Escort::Member::role);
  const Hero* hero = find(role.heroes, std::exchange(*member, {}).uid);
  TradeSkill* skill = hero ? tradeSkill(world, role, hero->uid, TradeKind::Escort) : nullptr;
  const uint8_t level = nextLevel(world, skill);
  if (skill) skill->level = level;
  std::vector<Gain> gains;
  for (const Thing& thing : loot) {
    give(world, role, thing, gains);
  }
  sendMoney(session);
  session.send(25, 7, Body().u32(escort.id).raw(rewards(gains).bytes()).u16(hero ? hero->id : 0).u8(level));
}

void collect(Session& session, Reader& request) {
  Escort* escort = findEscort(session.world, request.u32());
  const bool isDue = escort && escort->members[0].role == session.role->id && isOver(session.world, *escort);
  if (!isDue) return session.refuse(Refusal::NotPossible);
  pay(session, *escort);
}

// Those of the guild who are made up come to help, one after the other. Calls for others go through the chat, which
// nobody hears here. Now and then all are busy.
void sendHelper(World& world, Escort& escort) {
  if (escort.id % 4 == 0) return;
  constexpr int64_t kEvery = 20 * 1000;
  constexpr uint16_t kHelper = 11;
  const Role* owner = world.player(escort.members[0].role);
  const Guild* guild = guildOf(world, escort.members[0].role);
  const auto open = static_cast<size_t>(owner ? allowance(world, *owner).number(AllowanceColumn::Members) : 0);
  const auto waited = static_cast<size_t>((world.now() - escort.start) / kEvery);
  for (size_t place = 1; guild && place < std::min({open, escort.members.size(), waited + 1}); ++place) {
    if (escort.members[place].role != 0) continue;
    for (const GuildMember& member : guild->members) {
      if (member.id >= Roles::kFirstId || escort.has(member.id)) continue;
      escort.members[place] = {member.id, kHelper};
      return tell(world, escort);
    }
  }
}

// Half of the way behind, every second escort meets a robber of its leader's level. Two who keep together beat him off.
void meetRobber(World& world, Escort& escort) {
  constexpr int kLevels = 5;
  const Role* owner = world.player(escort.members[0].role);
  if (!owner || escort.isHalfWay || world.now() - escort.start < duration(world, escort.map) / 2) return;
  escort.isHalfWay = true;
  if (escort.id % 2 != 0) return;
  std::vector<uint32_t> robbers;
  for (uint32_t id = 1; id <= Bots::kLast; ++id) {
    if (std::abs(world.player(id)->level - owner->level) <= kLevels && !escort.has(id)) robbers.push_back(id);
  }
  if (robbers.empty()) return;
  escort.robber = world.random.oneOf(robbers);
  escort.isRobbed = std::ranges::count(escort.members, 0u, &Escort::Member::role) == 4;
}

void everySecond(World& world) {
  auto& all = world.shared<Escorts>().all;
  for (Escort& escort : all) {
    const uint32_t owner = escort.members[0].role;
    if (owner >= Roles::kFirstId) meetRobber(world, escort);
    if (!isOver(world, escort)) {
      if (owner >= Roles::kFirstId) sendHelper(world, escort);
      continue;
    }
    for (const Escort::Member& member : std::array(escort.members)) {
      Session* session = world.sessionOf(member.role);
      if (!session) continue;
      // The owner collects his share himself: clients find his escort by the hero who leads it, if he is still there,
      // and in the hall of the guild.
      const bool isCollected = member.role == owner && find(session->role->heroes, member.uid) && guildOf(world, owner);
      if (!isCollected) pay(*session, escort);
    }
  }
  // Over are those where no player waits for anything.
  std::erase_if(all, [&](const Escort& escort) {
    const auto isPlayer = [](const Escort::Member& member) { return member.role >= Roles::kFirstId; };
    return isOver(world, escort) && std::ranges::none_of(escort.members, isPlayer);
  });
}

const AddArea escorts({
    .requestHandlers = {{25, 1, raiseCamp},
                        {25, 2, begin},
                        {25, 3, help},
                        {25, 4, showCall},
                        {25, 7, collect},
                        {25, 8, report},
                        {25, 9, [](Session& session, Reader&) { sendEscorts(session); }}},
    .everySecond = everySecond,
});

}  // namespace
}  // namespace peer
