// The escorts of the guild's trade.
//
// - The guild needs a trade camp. The officers raise its level, and the guild's fund pays for that. The level decides
//   to which maps members can send escorts.
// - A member can send an escort with one of his heroes, if the hero's trade skill is good enough for the map. The VIP
//   level decides how many escorts he can have at once, and how many other members can help him with a hero each.
// - When half of the time is over, a robber attacks every second escort. If the owner has no helper, the robber takes a
//   third of the silver.
// - At the end, the owner and each helper receive the same earnings, which aren't divided among them. The trade skills
//   of their heroes rise by one level.
#include <algorithm>
#include <cstdlib>
#include <span>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/areas/Cultivation.h"
#include "peer/areas/Trade.h"

namespace peer {
namespace {

// Sub ids of main id 25. A reply has the same sub id as its request.
enum EscortMessage : uint8_t {
  BuildCamp = 1,
  StartEscort = 2,
  JoinEscort = 3,
  ViewEscort = 4,
  CollectEarnings = 7,
  EscortReport = 8,
  ListEscorts = 9,
  EscortUpdate = 11
};

}  // namespace

bool Escort::hasMember(uint32_t roleId) const {
  return std::ranges::find(members, roleId, &Member::role) != members.end();
}

Body escortRecord(const World& world, const Escort& escort) {
  const uint32_t secondsOnTheWay = secondsSince(world, escort.start);
  const Role* owner = world.player(escort.members[0].role);
  const uint8_t ownerVipLevel = owner ? owner->vip : uint8_t{0};

  Body body;
  body.u32(escort.id).u8(escort.map).u32(secondsOnTheWay).u8(ownerVipLevel).zeros(1);
  for (const Escort::Member& member : escort.members) {
    const Role* player = world.player(member.role);
    const std::string name = player ? player->name : "";
    const auto level = static_cast<uint8_t>(player ? player->level : 0);
    const uint8_t reincarnation = player ? reincarnationLevel(*player) : uint8_t{0};
    const auto icon = static_cast<uint16_t>(world.tables["HeroBaseData"][member.hero].number(HeroColumn::Icon));
    body.u32(member.role).u16(icon).u8(level).zeros(1).text(name, 24).u8(reincarnation);
  }
  return body;
}

void sendEscorts(Session& session) {
  Body records;
  uint8_t count = 0;
  for (const Escort& escort : session.world.shared<Escorts>().all) {
    if (!escort.hasMember(session.role->id)) continue;
    records.raw(escortRecord(session.world, escort).bytes());
    ++count;
  }
  session.send(25, ListEscorts, Body().u8(count).raw(records.bytes()));
}

bool isMapOpen(const World& world, const Guild& guild, uint8_t map) {
  // The cell is a list such as "1,2,4". The added commas let the search find whole numbers only.
  const std::string openMaps = "," + world.tables["SociatyConvoy"][guild.camp].text(CampColumn::Maps) + ",";
  return openMaps.find("," + std::to_string(map) + ",") != std::string::npos;
}

namespace {

// Columns of BusinessVip, by VIP level.
namespace VipColumn {
enum : size_t {
  Members = 1,  // highest number of members of an escort, including its owner
  Escorts = 2   // highest number of escorts that a player can own at the same time
};
}

int memberLimit(const World& world, const Role& owner) {
  return world.tables["BusinessVip"][owner.vip].number(VipColumn::Members);
}

int escortLimit(const World& world, const Role& owner) {
  return world.tables["BusinessVip"][owner.vip].number(VipColumn::Escorts);
}

bool isFinished(const World& world, const Escort& escort) {
  return world.hasPassed(escort.start + tripDuration(world, escort.map));
}

void sendEscortUpdate(const World& world, const Escort& escort) {
  for (const Escort::Member& member : escort.members) {
    Session* session = world.sessionOf(member.role);
    if (session) session->send(25, EscortUpdate, escortRecord(world, escort));
  }
}

Escort* findEscort(World& world, uint32_t id) {
  std::vector<Escort>& escorts = world.shared<Escorts>().all;
  const auto found = std::ranges::find(escorts, id, &Escort::id);
  return found == escorts.end() ? nullptr : &*found;
}

// Adds an escort that departs now. Its owner is its only member.
Escort& addEscort(World& world, const Escort::Member& owner, uint8_t map) {
  constexpr uint32_t kFirstId = 5001;  // the escorts of bots have lower ids
  Escorts& escorts = world.shared<Escorts>();
  Escort& escort = escorts.all.emplace_back();
  escort.id = kFirstId + escorts.sent;
  ++escorts.sent;
  escort.map = map;
  escort.start = world.now();
  escort.members[0] = owner;
  return escort;
}

// --- The camp ---

void buildCamp(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  Guild& guild = *membership.guild;

  // The request contains the level that the client shows. If the camp has another one, another officer has just paid.
  const uint8_t shownLevel = request.u8();
  if (shownLevel != guild.camp) return session.refuse(Refusal::FundJustUsed);

  const std::optional<Refusal> refusal = raiseCamp(session.world, guild, session.role->id);
  if (refusal) return session.refuse(*refusal);
  sendGuildUpdate(session.world, guild);
  session.send(25, BuildCamp, Body().u8(static_cast<uint8_t>(guild.camp)));
}

// --- The player's own escorts ---

bool canStartAnotherEscort(const World& world, const Role& role) {
  int ownEscorts = 0;
  for (const Escort& escort : world.shared<Escorts>().all) {
    if (escort.members[0].role == role.id) ++ownEscorts;
  }
  return ownEscorts < escortLimit(world, role);
}

// Sends one of the player's heroes on the way with a new escort.
void startEscort(Session& session, Reader& request) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  World& world = session.world;
  Role& role = *session.role;

  const uint64_t heroUid = request.u64();
  const uint8_t map = request.u8();
  const Hero* hero = find(role.heroes, heroUid);
  const bool canStart = hero && isMapOpen(world, *membership.guild, map) && canStartAnotherEscort(world, role) &&
                        canStartTrip(world, role, heroUid, TradeKind::Escort, map);
  if (!canStart) return session.refuse(Refusal::NotPossible);

  role.countAction(DailyAction::Escort);
  const Escort& escort = addEscort(world, {role.id, hero->id, hero->uid}, map);
  sendEscortUpdate(world, escort);
  session.send(25, StartEscort);
}

// --- Help for the escorts of other members ---

// Returns whether the escort's owner is in the same guild as the player.
bool isOfOwnGuild(Session& session, const Escort& escort) {
  const Guild* guild = findGuildByMember(session.world, session.role->id);
  return guild && guild == findGuildByMember(session.world, escort.members[0].role);
}

// Returns whether heroes can still join the escort. They can't in its last hour. If the whole escort takes an hour or
// less, they can't in the second half of its time. Clients have the same rule, and tell players who are too late.
bool hasTimeForHelp(const World& world, const Escort& escort) {
  constexpr int64_t kHour = 3600 * 1000;  // milliseconds
  const int64_t duration = tripDuration(world, escort.map);
  const int64_t timeLeft = duration - (world.now() - escort.start);
  const int64_t timeWithoutHelp = duration > kHour ? kHour : duration / 2;
  return timeLeft > timeWithoutHelp;
}

// Returns the id of the bot whose call for help the player has tapped in the guild's chat. `calledId` is the id of the
// escort in this call.
//
// The chat of the desktop program invents the calls of bots, and with them the ids of the escorts. If such an id isn't
// the id of a bot in the guild, it stands for one of the first five bots in the list of members. New members are added
// at the end of this list, so that the same call always leads to the same bot.
uint32_t findCallingBot(const Guild& guild, uint32_t calledId) {
  constexpr size_t kMostCallers = 5;
  std::vector<uint32_t> bots;
  for (const GuildMember& member : guild.members) {
    if (member.id == calledId) return calledId;
    if (member.isBot()) bots.push_back(member.id);
  }
  if (bots.empty()) return calledId;
  return bots[calledId % std::min(bots.size(), kMostCallers)];
}

// Adds the escort of a bot who has called for help in the chat. The escort departs now, and has the id of the bot.
Escort& addBotEscort(World& world, uint32_t botId) {
  constexpr uint16_t kHeroId = 10;  // clients show only his picture
  constexpr uint8_t kMap = 2;       // the map in the calls of all bots
  Escort& escort = addEscort(world, {botId, kHeroId}, kMap);
  escort.id = botId;
  return escort;
}

// Sends a single escort. Clients request it after a tap on a call for help in the guild's chat, and to update an escort
// that they show. The player can view it even if it is his own, or if it is too late to join it.
void sendRequestedEscort(Session& session, Reader& request) {
  World& world = session.world;
  const Membership membership = requireMembership(session);
  if (!membership) return;

  const uint32_t requestedId = request.u32();
  const bool isCallOfBot = requestedId < Roles::kFirstId;
  const uint32_t escortId = isCallOfBot ? findCallingBot(*membership.guild, requestedId) : requestedId;
  const Escort* escort = findEscort(world, escortId);
  if (!escort && isCallOfBot) escort = &addBotEscort(world, escortId);
  if (!escort) return session.refuse(Refusal::NotFound);

  const bool canView = escort->hasMember(session.role->id) || isOfOwnGuild(session, *escort);
  if (!canView) return session.refuse(Refusal::NotPossible);
  session.send(25, ViewEscort, escortRecord(world, *escort));
}

// Lets one of the player's heroes take a free slot in the escort of another member.
void joinEscort(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  const uint32_t escortId = request.u32();
  const uint8_t slotNumber = request.u8();  // 1 is the owner's slot

  const Hero* hero = find(role.heroes, heroUid);
  Escort* escort = findEscort(world, escortId);
  const Role* owner = escort ? world.player(escort->members[0].role) : nullptr;
  if (!hero || !owner) return session.refuse(Refusal::NotPossible);

  const bool isSlotForHelpers =
      slotNumber >= 2 && slotNumber <= escort->members.size() && slotNumber <= memberLimit(world, *owner);
  const bool canJoin = isOfOwnGuild(session, *escort) && !escort->hasMember(role.id) &&
                       hasTimeForHelp(world, *escort) && isSlotForHelpers &&
                       canStartTrip(world, role, heroUid, TradeKind::Escort, escort->map);
  if (!canJoin) return session.refuse(Refusal::NotPossible);

  Escort::Member& slot = escort->members[slotNumber - 1u];
  const bool isFree = slot.role == 0;
  if (!isFree) return session.refuse(Refusal::OthersWereFaster);
  slot = {role.id, hero->id, hero->uid};
  sendEscortUpdate(world, *escort);
  session.send(25, JoinEscort, Body().u32(escort->id));
}

// --- The end of an escort ---

// Earnings of each member of an escort.
struct EscortEarnings {
  std::vector<Thing> things;  // without the stolen silver
  uint32_t stolenSilver = 0;
};

// Returns what each member of the escort earns. If it was robbed, a third of the silver is missing.
EscortEarnings escortEarnings(const World& world, const Escort& escort) {
  EscortEarnings result{tripEarnings(world, TradeKind::Escort, escort.map)};
  if (!escort.isRobbed) return result;
  for (Thing& thing : result.things) {
    if (thing.kind != Thing::Silver) continue;
    result.stolenSilver = thing.count / 3;
    thing.count -= result.stolenSilver;
  }
  return result;
}

// Returns the report of the attack on an escort, or "" if nobody has attacked it. It has the form that clients expect:
// "Name#12#1#银两*500" or "Name#12#0#". These are the robber's name and role id, whether he has won, and what he has
// taken.
std::string attackLog(const World& world, const Escort& escort, uint32_t stolenSilver) {
  const Role* robber = world.player(escort.robber);
  if (!robber) return "";
  const std::string log = robber->name + '#' + std::to_string(robber->id);
  return escort.isRobbed ? log + "#1#银两*" + std::to_string(stolenSilver) : log + "#0#";
}

// Sends the report of a finished escort: what the player will receive for it, the new level of his hero's skill, and
// the attack of the robber.
void sendEscortReport(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t escortId = request.u32();
  const Escort* escort = findEscort(world, escortId);
  const bool hasReport = escort && escort->hasMember(role.id) && isFinished(world, *escort);
  if (!hasReport) return session.refuse(Refusal::NotPossible);

  const Escort::Member& member = *std::ranges::find(escort->members, role.id, &Escort::Member::role);
  const TradeSkill* skill = findOrAddTradeSkill(world, role, member.uid, TradeKind::Escort);
  const uint8_t formerLevel = skill ? skill->level : uint8_t{0};
  const uint8_t newLevel = levelAfterTrip(world, skill);

  const EscortEarnings earnings = escortEarnings(world, *escort);
  std::vector<Gain> gains;
  for (const Thing& thing : earnings.things) {
    gains.push_back({thing});
  }
  const auto seconds = static_cast<uint32_t>(tripDuration(world, escort->map) / 1000);
  const std::string log = attackLog(world, *escort, earnings.stolenSilver);
  session.send(25, EscortReport,
               Body()
                   .u8(formerLevel)
                   .u32(seconds)
                   .raw(rewardRecords(gains).bytes())
                   .u16(member.hero)
                   .u8(newLevel)
                   .text(log, 500));
}

// Ends the player's part in a finished escort: removes him from its members, raises his hero's trade skill, and gives
// him his earnings.
void removeAndPayPlayer(Session& session, Escort& escort) {
  World& world = session.world;
  Role& role = *session.role;
  Escort::Member& slot = *std::ranges::find(escort.members, role.id, &Escort::Member::role);
  const Hero* hero = find(role.heroes, slot.uid);  // null if the player has sold him meanwhile
  slot = {};

  TradeSkill* skill = hero ? findOrAddTradeSkill(world, role, hero->uid, TradeKind::Escort) : nullptr;
  const uint8_t newLevel = levelAfterTrip(world, skill);
  if (skill) skill->level = newLevel;

  std::vector<Gain> gains;
  for (const Thing& thing : escortEarnings(world, escort).things) {
    give(world, role, thing, gains);
  }
  sendMoney(session);
  const uint16_t heroId = hero ? hero->id : uint16_t{0};
  session.send(25, CollectEarnings, Body().u32(escort.id).raw(rewardRecords(gains).bytes()).u16(heroId).u8(newLevel));
}

// Handles the request of an escort's owner for his earnings. The helpers receive theirs from payOnlineMembers.
void collectEarnings(Session& session, Reader& request) {
  const uint32_t escortId = request.u32();
  Escort* escort = findEscort(session.world, escortId);
  const bool canCollect = escort && escort->members[0].role == session.role->id && isFinished(session.world, *escort);
  if (!canCollect) return session.refuse(Refusal::NotPossible);
  removeAndPayPlayer(session, *escort);
}

// Pays all members of a finished escort who are online, except an owner who can collect his earnings himself. The owner
// can do so in the guild hall, where clients show the escort with his hero. So he must be in a guild and still have
// this hero.
void payOnlineMembers(World& world, Escort& escort) {
  const uint32_t ownerId = escort.members[0].role;
  const std::array<Escort::Member, 5> members = escort.members;  // a copy, because the loop removes members
  for (const Escort::Member& member : members) {
    Session* session = world.sessionOf(member.role);
    if (!session) continue;
    const bool canCollectHimself =
        member.role == ownerId && find(session->role->heroes, member.uid) && findGuildByMember(world, ownerId);
    if (!canCollectHimself) removeAndPayPlayer(*session, escort);
  }
}

// --- Escorts on the way ---

// Lets a bot of the guild join a player's escort every twenty seconds, until all slots are taken. The bots don't wait
// for the player's call for help, because it reaches only the chat, and not this server. A quarter of the escorts get
// no help.
void addHelperIfDue(World& world, Escort& escort) {
  constexpr int64_t kTimePerHelper = 20 * 1000;  // milliseconds
  constexpr uint16_t kHeroId = 11;               // clients show only his picture
  const bool areBotsBusy = escort.id % 4 == 0;
  if (areBotsBusy) return;

  const uint32_t ownerId = escort.members[0].role;
  const Role* owner = world.player(ownerId);
  const Guild* guild = findGuildByMember(world, ownerId);
  if (!owner || !guild) return;

  // By now, the owner's slot should be taken, and one more for each twenty seconds on the way. A bot joins only if one
  // of these slots is still free.
  constexpr size_t kOwnerSlots = 1;
  const auto helpersDue = static_cast<size_t>((world.now() - escort.start) / kTimePerHelper);
  const auto slotLimit = static_cast<size_t>(memberLimit(world, *owner));
  const size_t dueSlotCount = std::min({kOwnerSlots + helpersDue, slotLimit, escort.members.size()});
  const std::span<Escort::Member> dueSlots = std::span(escort.members).first(dueSlotCount);
  const auto freeSlot = std::ranges::find(dueSlots, 0u, &Escort::Member::role);
  if (freeSlot == dueSlots.end()) return;

  for (const GuildMember& member : guild->members) {
    if (!member.isBot() || escort.hasMember(member.id)) continue;
    *freeSlot = {member.id, kHeroId};
    return sendEscortUpdate(world, escort);
  }
}

// Returns the ids of all bots who can rob the escort. Their levels are similar to the owner's level.
std::vector<uint32_t> possibleRobbers(const World& world, const Escort& escort, const Role& owner) {
  constexpr int kMostLevelsApart = 5;
  std::vector<uint32_t> robbers;
  for (uint32_t id = 1; id <= Bots::kLast; ++id) {
    const int levelsApart = std::abs(world.player(id)->level - owner.level);
    if (levelsApart <= kMostLevelsApart && !escort.hasMember(id)) robbers.push_back(id);
  }
  return robbers;
}

// Lets a bot attack a player's escort when half of its time is over. He attacks only every second escort, and wins if
// the owner has no helper.
void letRobberAttackIfDue(World& world, Escort& escort) {
  const Role* owner = world.player(escort.members[0].role);
  const bool isHalfOver = world.now() - escort.start >= tripDuration(world, escort.map) / 2;
  if (!owner || escort.isHalfWay || !isHalfOver) return;
  escort.isHalfWay = true;

  const bool isSafe = escort.id % 2 != 0;
  if (isSafe) return;
  const std::vector<uint32_t> robbers = possibleRobbers(world, escort, *owner);
  if (robbers.empty()) return;

  escort.robber = world.random.oneOf(robbers);
  const auto isTaken = [](const Escort::Member& slot) { return slot.role != 0; };
  const bool hasHelper = std::ranges::count_if(escort.members, isTaken) > 1;
  escort.isRobbed = !hasHelper;
}

void everySecond(World& world) {
  std::vector<Escort>& escorts = world.shared<Escorts>().all;
  for (Escort& escort : escorts) {
    // The robber must come before the escort is paid. If the server was off for a while, both are due at the same time.
    const bool isOwnedByPlayer = escort.members[0].isPlayer();
    if (isOwnedByPlayer) letRobberAttackIfDue(world, escort);
    if (isFinished(world, escort)) {
      payOnlineMembers(world, escort);
    } else if (isOwnedByPlayer) {
      addHelperIfDue(world, escort);
    }
  }

  // A finished escort stays until all players have received their earnings.
  std::erase_if(escorts, [&](const Escort& escort) {
    return isFinished(world, escort) && std::ranges::none_of(escort.members, &Escort::Member::isPlayer);
  });
}

const AddArea escorts({
    .requestHandlers = {{25, BuildCamp, buildCamp},
                        {25, StartEscort, startEscort},
                        {25, JoinEscort, joinEscort},
                        {25, ViewEscort, sendRequestedEscort},
                        {25, CollectEarnings, collectEarnings},
                        {25, EscortReport, sendEscortReport},
                        {25, ListEscorts, [](Session& session, Reader&) { sendEscorts(session); }}},
    .everySecond = everySecond,
});

}  // namespace
}  // namespace peer
