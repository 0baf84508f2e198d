// Guilds and their members.
//
// - From level 18 on, a player can join a guild that has a free place, if his lead hero has the combat power that the
//   guild requires.
// - For 100 ingots, he can create a guild instead. Five bots join it at once.
// - A guild has one leader. Its level decides how many members and officers it can have.
// - The leader and the officers can expel members with a lower post, give them any post up to their own, and change the
//   guild's notice and its required combat power.
// - The leader can leave the guild only after he has made another member the leader. If he hasn't played for six days,
//   any member can take over his post.
#include <algorithm>
#include <tuple>

#include "peer/Area.h"
#include "peer/NewRole.h"
#include "peer/Transaction.h"
#include "peer/areas/Guilds.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of main id 21. A reply has the same sub id as its request.
enum GuildMessage : uint8_t {
  ListGuilds = 1,
  OwnGuild = 2,
  JoinGuild = 3,
  LeaveGuild = 4,
  CreateGuild = 5,
  ExpelMember = 6,
  ListMembers = 7,
  GuildRanking = 8,
  FindGuild = 9,
  ChangePost = 10,
  ChangeNotice = 15,
  ChangeRequiredPower = 16,
  TakeOver = 25
};

constexpr uint16_t kRequiredLevel = 18;  // level for joining or creating a guild

// --- Records of guilds and members ---

Body guildRecord(const World& world, const Guild& guild) {
  // A notice that fills its whole field has no zero at its end, unlike other texts in messages.
  constexpr size_t kNoticeSize = 128;
  const std::string_view notice = std::string_view(guild.notice).substr(0, kNoticeSize);
  const auto exerciseRoom = static_cast<uint8_t>(guild.exerciseRoom);
  const auto camp = static_cast<uint8_t>(guild.camp);
  // Here, the exercise room comes before the camp. In sendGuildUpdate, it is the other way round.
  return Body()
      .u32(guild.id)
      .text(guild.name, 24)
      .raw(notice)
      .zeros(kNoticeSize - notice.size())
      .raw(guildNumbers(world, guild).bytes())
      .u8(exerciseRoom)
      .u8(camp);
}

// Returns the record of a member. Clients show `contribution` beside his name: either all contribution points that he
// has earned in the guild, or those that he can still spend.
Body memberRecord(const World& world, const GuildMember& member, uint32_t contribution) {
  const Role* player = world.player(member.id);  // null if his file is missing
  const std::string name = player ? player->name : "";
  const uint32_t level = player ? player->level : 0;

  // If a player hasn't been online today, his stored check-in is from an earlier day.
  const bool isCheckInFromToday = member.isBot() || (player && player->today == world.today());
  const uint8_t checkIn = isCheckInFromToday ? member.checkIn : 0;

  return Body().u32(member.id).text(name, 24).u8(member.post).u8(checkIn).u32(level).zeros(8).u32(contribution);
}

// --- Lists of guilds ---

void sendGuilds(Session& session, GuildMessage subId, const std::vector<const Guild*>& sentGuilds) {
  Body body;
  body.u32(static_cast<uint32_t>(sentGuilds.size()));
  for (const Guild* guild : sentGuilds) {
    body.raw(guildRecord(session.world, *guild).bytes());
  }
  session.send(21, subId, body);
}

// Sends a player the next four guilds, so that he can choose one to join. After the last guild, the first one follows
// again.
void sendNextGuilds(Session& session, Reader&) {
  constexpr size_t kGuildsPerReply = 4;
  const std::vector<Guild>& all = guilds(session.world).all;
  const size_t count = std::min(kGuildsPerReply, all.size());

  size_t& firstIndex = session.role->state<GuildDay>().listed;
  std::vector<const Guild*> nextGuilds;
  for (size_t i = 0; i < count; ++i) {
    nextGuilds.push_back(&all[(firstIndex + i) % all.size()]);
  }
  if (!all.empty()) firstIndex = (firstIndex + count) % all.size();
  sendGuilds(session, ListGuilds, nextGuilds);
}

void sendGuildById(Session& session, Reader& request) {
  const uint32_t guildId = request.u32();
  const Guild* guild = findGuildById(session.world, guildId);
  if (!guild) return session.refuse(Refusal::NotFound);
  session.send(21, FindGuild, guildRecord(session.world, *guild));
}

// Sends the ten best guilds. The level decides their order, then the experience, and then the number of members.
void sendRanking(Session& session, Reader&) {
  constexpr size_t kShownGuilds = 10;
  std::vector<const Guild*> ranking;
  for (const Guild& guild : guilds(session.world).all) {
    ranking.push_back(&guild);
  }
  std::ranges::stable_sort(ranking, std::greater{}, [](const Guild* guild) {
    return std::tuple(guild->level, guild->experience, guild->members.size());
  });
  ranking.resize(std::min(ranking.size(), kShownGuilds));
  sendGuilds(session, GuildRanking, ranking);
}

// --- Joining and creating guilds ---

// Sends the player's guild and his own record as a member, with the contribution points that he can still spend.
void sendOwnGuild(Session& session) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const World& world = session.world;
  const Body guild = guildRecord(world, *membership.guild);
  const Body member = memberRecord(world, *membership.member, session.role->contribution);
  session.send(21, OwnGuild, Body().raw(guild.bytes()).raw(member.bytes()));
}

// Sends the reply to a player who has just joined or created a guild, and also the guild. Clients expect this order:
// first his membership, then the reply itself, and then the guild, which opens the guild hall. At the end, all members
// receive the guild's new number of members.
void sendJoinedGuild(Session& session, GuildMessage reply) {
  sendMembership(session);
  session.send(21, reply);
  sendOwnGuild(session);
  sendGuildUpdate(session.world, *findGuildByMember(session.world, session.role->id));
}

void joinGuild(Session& session, Reader& request) {
  World& world = session.world;
  const Role& role = *session.role;
  const uint32_t guildId = request.u32();
  Guild* guild = findGuildById(world, guildId);
  if (!guild || findGuildByMember(world, role.id)) return session.refuse(Refusal::NotPossible);
  if (role.level < kRequiredLevel) return session.refuse(Refusal::LevelTooLow);
  if (guild->members.size() >= guild->memberLimit(world)) return session.refuse(Refusal::GuildFull);

  const auto power = static_cast<uint32_t>(leadHeroCombatPower(world, role));
  if (power < guild->leastPower) return session.refuse(Refusal::PowerTooLow);

  guild->members.push_back({.id = role.id});
  sendJoinedGuild(session, JoinGuild);
}

void createGuild(Session& session, Reader& request) {
  constexpr uint32_t kPrice = 100;     // ingots
  constexpr size_t kLongestName = 21;  // bytes
  constexpr int kInitialBots = 5;
  World& world = session.world;
  const Role& role = *session.role;

  const std::string name = request.text(24);
  const std::vector<Guild>& all = guilds(world).all;
  const bool isNameTaken = std::ranges::find(all, name, &Guild::name) != all.end();
  Transaction transaction(session);
  transaction.require(!findGuildByMember(world, role.id), Refusal::NotPossible)
      .require(role.level >= kRequiredLevel, Refusal::LevelTooLow)
      .require(isValidName(name, kLongestName), Refusal::NameInvalid)
      .require(!isNameTaken, Refusal::NameTaken)
      .addCost(ingots(kPrice));
  if (!transaction.commit()) return;

  Guild& guild = addGuild(world, name, role.id);
  guild.notice = "初来乍到，请多指教。";
  for (int i = 0; i < kInitialBots; ++i) {
    addBot(world, guild);
  }
  transaction.sendBalances();
  sendJoinedGuild(session, CreateGuild);
}

// --- Leaving a guild ---

// Adds a bot if the leader is the only member. Without another member, he could never leave the guild, because he must
// first hand over his post.
void addBotIfAlone(World& world, Guild& guild) {
  if (guild.members.size() != 1) return;
  addBot(world, guild);
  sendGuildUpdate(world, guild);
}

// Removes a member, and his damage from the rankings of the guild's dungeon.
void removeMember(Guild& guild, uint32_t roleId) {
  std::erase_if(guild.members, [=](const GuildMember& member) { return member.id == roleId; });
  for (GuildBoss& boss : guild.bosses) {
    boss.blows.erase(roleId);
  }
}

void leaveGuild(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;

  const bool canLeave = membership.member->post != GuildMember::Leader;
  if (canLeave) {
    Guild& guild = *membership.guild;
    removeMember(guild, session.role->id);
    sendGuildUpdate(session.world, guild);
    addBotIfAlone(session.world, guild);
  }
  session.send(21, LeaveGuild, Body().u8(canLeave));
}

void expelMember(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  World& world = session.world;
  Guild& guild = *membership.guild;

  const uint32_t roleId = request.u32();
  const GuildMember* member = guild.findMember(roleId);
  if (!member) return session.refuse(Refusal::NotFound);
  const bool hasLowerPost = member->post < membership.member->post;
  if (!hasLowerPost) return session.refuse(Refusal::PostTooLow);

  removeMember(guild, roleId);
  if (Session* expelledSession = world.sessionOf(roleId)) sendMembership(*expelledSession);
  if (Role* expelledRole = world.roles.find(roleId)) {
    const std::string text = guild.name + "已将你请出帮派。山水有相逢，江湖上还有别的去处。";
    sendMail(world, *expelledRole, {.title = "帮派来信", .text = text});
  }
  sendGuildUpdate(world, guild);
  session.send(21, ExpelMember, Body().u32(roleId));
  addBotIfAlone(world, guild);
}

// --- Members and posts ---

// Returns the hours since a member was last online, or 0 if he is online. Clients show every member with 0 hours as
// online, so a player who has just left gets 1.
uint32_t hoursAway(const World& world, const GuildMember& member) {
  constexpr int64_t kHour = 3600 * 1000;         // milliseconds
  const Role* player = world.player(member.id);  // null if his file is missing
  if (!player || member.isBot()) return member.away;
  if (world.sessionOf(member.id)) return 0;

  // Heroes fight all the time while their player is online, so their last battle shows when he left.
  const int64_t hoursSinceLastBattle = (world.now() - player->lastBattle) / kHour;
  return static_cast<uint32_t>(std::max<int64_t>(hoursSinceLastBattle, 1));
}

// Sends all members, the leader first.
void sendMembers(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const World& world = session.world;
  std::vector<GuildMember> members = membership.guild->members;
  std::ranges::stable_sort(members, std::greater{}, &GuildMember::post);

  Body body;
  body.u32(static_cast<uint32_t>(members.size()));
  for (const GuildMember& member : members) {
    body.raw(memberRecord(world, member, member.contribution).bytes()).u32(hoursAway(world, member));
  }
  session.send(21, ListMembers, body);
}

// Makes a member the leader. The former leader becomes an ordinary member.
void setLeader(Guild& guild, GuildMember& newLeader) {
  for (GuildMember& member : guild.members) {
    if (member.post == GuildMember::Leader) member.post = GuildMember::Ordinary;
  }
  newLeader.post = GuildMember::Leader;
}

void changePost(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  const World& world = session.world;
  Guild& guild = *membership.guild;
  const uint8_t ownPost = membership.member->post;

  const uint32_t roleId = request.u32();
  const uint32_t newPost = request.u32();
  GuildMember* member = guild.findMember(roleId);
  if (!member || newPost > GuildMember::Leader || member->post == newPost) {
    return session.refuse(Refusal::NotPossible);
  }
  const bool isAllowed = member->post < ownPost && newPost <= ownPost;
  if (!isAllowed) return session.refuse(Refusal::PostTooLow);
  // Clients offer the post of an officer only while it is vacant. So somebody else has just filled it.
  const bool isPostTaken = newPost == GuildMember::Officer && !guild.hasVacantOfficerPost(world);
  if (isPostTaken) return session.refuse(Refusal::OthersWereFaster);

  if (newPost == GuildMember::Leader) {
    setLeader(guild, *member);
  } else {
    member->post = static_cast<uint8_t>(newPost);
  }
  // For a new leader, this message is enough: clients make the former leader an ordinary member.
  sendPost(world, guild, *member);
}

// Tells a former leader by mail who has taken over his post.
void mailFormerLeader(World& world, Role& formerLeader, const std::string& newLeader, const Guild& guild) {
  const std::string text = "你多日未归，" + newLeader + "已接任" + guild.name + "帮主。";
  sendMail(world, formerLeader, {.title = "帮派来信", .text = text});
}

// Makes the player the leader of his guild, if it has no leader or if the leader hasn't played for six days.
void takeOverLeadership(Session& session, Reader&) {
  constexpr uint32_t kHoursUntilTakeOver = 6 * 24;
  const Membership membership = requireMembership(session);
  if (!membership) return;
  World& world = session.world;
  Guild& guild = *membership.guild;

  const GuildMember* leader = guild.findLeader();
  const bool isPlayerLeader = leader == membership.member;
  const bool canTakeOver = !leader || (!isPlayerLeader && hoursAway(world, *leader) >= kHoursUntilTakeOver);
  session.send(21, TakeOver, Body().u8(canTakeOver));
  if (!canTakeOver) return;

  setLeader(guild, *membership.member);
  Role* formerLeader = leader ? world.roles.find(leader->id) : nullptr;  // null for a bot
  if (formerLeader) mailFormerLeader(world, *formerLeader, session.role->name, guild);

  // Send the new post to all members except the player himself. After the reply, his client requests the list of
  // members, which contains his new post.
  for (const GuildMember& member : guild.members) {
    Session* memberSession = world.sessionOf(member.id);
    if (!memberSession || memberSession == &session) continue;
    memberSession->send(21, ChangePost, Body().u32(membership.member->id).u32(GuildMember::Leader));
  }
}

// --- The notice and the required combat power ---

void changeNotice(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  membership.guild->notice = request.text(128);
  session.send(21, ChangeNotice);
}

void changeRequiredPower(Session& session, Reader& request) {
  constexpr uint32_t kMostPower = 2'000'000;
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;

  const uint32_t power = request.u32();
  if (power > kMostPower) return session.refuse(Refusal::NotPossible);
  membership.guild->leastPower = power;
  session.send(21, ChangeRequiredPower, Body().u32(power));

  // If no bot had the combat power that was required before, the leader may still be alone.
  addBotIfAlone(session.world, *membership.guild);
}

const AddArea guild({
    .requestHandlers = {{21, ListGuilds, sendNextGuilds},
                        {21, OwnGuild, [](Session& session, Reader&) { sendOwnGuild(session); }},
                        {21, JoinGuild, joinGuild},
                        {21, LeaveGuild, leaveGuild},
                        {21, CreateGuild, createGuild},
                        {21, ExpelMember, expelMember},
                        {21, ListMembers, sendMembers},
                        {21, GuildRanking, sendRanking},
                        {21, FindGuild, sendGuildById},
                        {21, ChangePost, changePost},
                        {21, ChangeNotice, changeNotice},
                        {21, ChangeRequiredPower, changeRequiredPower},
                        {21, TakeOver, takeOverLeadership}},
    .onLogin = sendMembership,
});

}  // namespace
}  // namespace peer
