// Guilds: founded, joined, left and led; check-ins, the guild's shop and its exercise room.
#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/NewRole.h"
#include "peer/Reports.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"
#include "peer/areas/Guilds.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

constexpr uint16_t kLeastLevel = 18;
constexpr size_t kLongestName = 21;  // bytes
constexpr uint32_t kLongAway = 144;  // hours, after which a leader can be replaced

// 0 only while somebody plays.
uint32_t hoursAway(const World& world, const GuildMember& member) {
  const Role* role = world.player(member.id);
  if (!role || member.id < Roles::kFirstId) return member.away;
  constexpr int64_t kHour = 3600 * 1000;
  if (world.sessionOf(member.id)) return 0;
  return static_cast<uint32_t>(std::max<int64_t>((world.now() - role->lastBattle) / kHour, 1));
}

// --- Records ---

Body record(const World& world, const Guild& guild) {
  constexpr size_t kNotice = 128;  // may be full to its last byte
  const std::string_view notice = std::string_view(guild.notice).substr(0, kNotice);
  Body body;
  body.u32(guild.id).text(guild.name, 24).raw(notice).to(28 + kNotice);
  body.u8(static_cast<uint8_t>(guild.members.size())).u8(static_cast<uint8_t>(guild.level));
  body.u32(experienceOf(world, guild)).u32(guild.fund).u32(0).u32(guild.leastPower);
  body.u32(static_cast<uint32_t>(guild.bosses.size()));
  return body.u8(static_cast<uint8_t>(guild.exerciseRoom)).u8(static_cast<uint8_t>(guild.camp));
}

Body record(const World& world, const GuildMember& member, uint32_t contribution) {
  const Role* role = world.player(member.id);
  const bool isMadeUp = member.id < Roles::kFirstId;
  const bool isOfToday = isMadeUp || (role && role->today == world.today());  // who is away keeps his last day's
  Body body;
  body.u32(member.id).text(role ? role->name : "", 24).u8(member.post).u8(isOfToday ? member.checkIn : 0);
  body.u32(role ? role->level : 0).zeros(8);
  return body.u32(contribution);
}

void sendList(Session& session, uint8_t sub, const std::vector<const Guild*>& list) {
  Body body;
  body.u32(static_cast<uint32_t>(list.size()));
  for (const Guild* guild : list) {
    body.raw(record(session.world, *guild).bytes());
  }
  session.send(21, sub, body);
}

// --- Finding one ---

// Some at a time, in turn.
void list(Session& session, Reader&) {
  constexpr size_t kAtOnce = 4;
  const auto& all = guilds(session.world).all;
  size_t& listed = session.role->state<GuildDay>().listed;
  std::vector<const Guild*> some;
  for (size_t i = 0; i < std::min(kAtOnce, all.size()); ++i) {
    some.push_back(&all[(listed + i) % all.size()]);
  }
  listed = all.empty() ? 0 : (listed + some.size()) % all.size();
  sendList(session, 1, some);
}

void find(Session& session, Reader& request) {
  const Guild* guild = findGuild(session.world, request.u32());
  if (!guild) return session.refuse(Refusal::NotFound);
  session.send(21, 9, record(session.world, *guild));
}

void rank(Session& session, Reader&) {
  constexpr size_t kMost = 10;
  std::vector<const Guild*> best;
  for (const Guild& guild : guilds(session.world).all) {
    best.push_back(&guild);
  }
  std::ranges::stable_sort(best, std::greater{}, [](const Guild* guild) {
    return std::tuple(guild->level, guild->experience, guild->members.size());
  });
  best.resize(std::min(best.size(), kMost));
  sendList(session, 8, best);
}

// --- Coming and going ---

void view(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const World& world = session.world;
  const Body own = record(world, *membership.member, session.role->contribution);  // what he can buy for it
  session.send(21, 2, record(world, *membership.guild).raw(own.bytes()));
}

// The reply stands between what the client has to know for it, and the guild itself, which leads into the hall.
void welcome(Session& session, uint8_t reply) {
  Reader none("");
  sendMembership(session);
  session.send(21, reply);
  view(session, none);
  sendGuild(session.world, *guildOf(session.world, session.role->id));
}

void join(Session& session, Reader& request) {
  World& world = session.world;
  const Role& role = *session.role;
  Guild* guild = findGuild(world, request.u32());
  Transaction transaction(session);
  transaction.require(guild && !guildOf(world, role.id), Refusal::NotPossible);
  transaction.require(role.level >= kLeastLevel, Refusal::LevelTooLow);
  if (guild) {
    transaction.require(guild->members.size() < guild->most(world), Refusal::GuildFull);
    transaction.require(static_cast<uint32_t>(leadHeroCombatPower(world, role)) >= guild->leastPower,
                        Refusal::PowerTooLow);
  }
  if (!transaction.commit()) return;
  guild->members.push_back({.id = role.id});
  welcome(session, 3);
}

void found(Session& session, Reader& request) {
  constexpr uint32_t kPrice = 100;
  constexpr int kCompanions = 5;
  World& world = session.world;
  const Role& role = *session.role;
  const std::string name = request.text(24);
  const auto& all = guilds(world).all;
  Transaction transaction(session);
  transaction.require(!guildOf(world, role.id), Refusal::NotPossible)
      .require(role.level >= kLeastLevel, Refusal::LevelTooLow);
  transaction.require(isFitForName(name, kLongestName), Refusal::NameUnfit);
  transaction.require(std::ranges::find(all, name, &Guild::name) == all.end(), Refusal::NameTaken)
      .addCost(ingots(kPrice));
  if (!transaction.commit()) return;
  Guild& guild = addGuild(world, name, role.id);
  guild.notice = "初来乍到，请多指教。";
  for (int i = 0; i < kCompanions; ++i) {
    addBot(world, guild);
  }
  transaction.sendBalances();
  welcome(session, 5);
}

// A leader who is alone could hand the guild to nobody, and so never leave it.
void keepCompany(World& world, Guild& guild) {
  if (guild.members.size() != 1) return;
  addBot(world, guild);
  sendGuild(world, guild);
}

void remove(Guild& guild, uint32_t role) {
  std::erase_if(guild.members, [=](const GuildMember& member) { return member.id == role; });
  for (GuildBoss& boss : guild.bosses) {
    boss.blows.erase(role);
  }
}

void leave(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const bool goes = membership.member->post != GuildMember::Leader;
  if (goes) {
    Guild& guild = *membership.guild;
    remove(guild, session.role->id);
    sendGuild(session.world, guild);
    keepCompany(session.world, guild);
  }
  session.send(21, 4, Body().u8(goes));
}

// --- Members ---

void sendMembers(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const World& world = session.world;
  std::vector<GuildMember> members = membership.guild->members;
  std::ranges::stable_sort(members, std::greater{}, &GuildMember::post);
  Body body;
  body.u32(static_cast<uint32_t>(members.size()));
  for (const GuildMember& member : members) {
    body.raw(record(world, member, member.contribution).bytes()).u32(hoursAway(world, member));
  }
  session.send(21, 7, body);
}

// Nobody rules over his equals.
void expel(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  const uint32_t id = request.u32();
  const GuildMember* member = membership.guild->member(id);
  if (!member) return session.refuse(Refusal::NotFound);
  if (member->post >= membership.member->post) return session.refuse(Refusal::PostTooLow);
  remove(*membership.guild, id);
  if (Session* expelled = session.world.sessionOf(id)) sendMembership(*expelled);
  if (Role* expelled = session.world.roles.find(id)) {
    sendMail(
        session.world, *expelled,
        {.title = "帮派来信", .text = membership.guild->name + "已将你请出帮派。山水有相逢，江湖上还有别的去处。"});
  }
  sendGuild(session.world, *membership.guild);
  session.send(21, 6, Body().u32(id));
  keepCompany(session.world, *membership.guild);
}

void lead(Guild& guild, GuildMember& next) {
  for (GuildMember& member : guild.members) {
    if (member.post == GuildMember::Leader) member.post = GuildMember::Ordinary;
  }
  next.post = GuildMember::Leader;
}

void tellPost(const World& world, const Guild& guild, const GuildMember& member) {
  sendToGuildMembers(world, guild, 10, Body().u32(member.id).u32(member.post));
}

void setPost(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  Guild& guild = *membership.guild;
  const uint32_t id = request.u32(), post = request.u32();
  GuildMember* member = guild.member(id);
  if (!member || post > GuildMember::Leader || member->post == post) return session.refuse(Refusal::NotPossible);
  if (member->post >= membership.member->post || post > membership.member->post)
    return session.refuse(Refusal::PostTooLow);
  const auto seats = session.world.tables["SociatyBase"][guild.level].number(GuildColumn::Officers);
  if (post == GuildMember::Officer && std::ranges::count(guild.members, post, &GuildMember::post) >= seats) {
    return session.refuse(Refusal::TooSlow);  // clients ask only while they see a place
  }
  if (post == GuildMember::Leader) {
    lead(guild, *member);
  } else {
    member->post = static_cast<uint8_t>(post);
  }
  tellPost(session.world, guild, *member);
}

void takeOver(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const auto leader = std::ranges::find(membership.guild->members, GuildMember::Leader, &GuildMember::post);
  Role* former = leader == membership.guild->members.end() ? nullptr : session.world.roles.find(leader->id);
  const bool isFree = leader == membership.guild->members.end() ||
                      (&*leader != membership.member && hoursAway(session.world, *leader) >= kLongAway);
  session.send(21, 25, Body().u8(isFree));
  if (!isFree) return;
  lead(*membership.guild, *membership.member);
  const std::string news = "你多日未归，" + session.role->name + "已接任" + membership.guild->name + "帮主。";
  if (former) sendMail(session.world, *former, {.title = "帮派来信", .text = news});
  for (const GuildMember& member : membership.guild->members) {
    Session* other = session.world.sessionOf(member.id);
    if (other && other != &session) other->send(21, 10, Body().u32(membership.member->id).u32(GuildMember::Leader));
  }
}

// --- Management ---

void setNotice(Session& session, Reader& request) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  membership.guild->notice = request.text(128);
  session.send(21, 15);
}

void setLeastPower(Session& session, Reader& request) {
  constexpr uint32_t kMost = 2'000'000;
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  const uint32_t power = request.u32();
  if (power > kMost) return session.refuse(Refusal::NotPossible);
  membership.guild->leastPower = power;
  session.send(21, 16, Body().u32(power));
  keepCompany(session.world, *membership.guild);  // those whom a higher one has kept away
}

// --- Check-ins ---

namespace CheckInColumn {
enum : size_t { Price = 1, Contribution = 3, Experience = 4 };
}

void checkIn(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const size_t kind = request.u8();
  GuildDay& day = role.state<GuildDay>();
  if (kind < 1 || kind > day.checkIns.size()) return session.refuse(Refusal::NotPossible);
  const Membership membership = requireMembership(session);
  if (!membership) return;
  uint8_t& count = day.checkIns[kind - 1];
  const Row& award = world.tables["SociatySigninAward"].at(kind - 1);
  const auto contribution = static_cast<uint32_t>(award.number(CheckInColumn::Contribution));
  Transaction transaction(session);
  transaction.require(count < world.tables["SociatySignin"][role.vip].number(kind), Refusal::DoneForToday);
  transaction.addCost(
      {kind == 1 ? Thing::Silver : Thing::Ingots, 0, static_cast<uint32_t>(award.number(CheckInColumn::Price))});
  transaction.addReward({Thing::Contribution, 0, contribution});
  if (!transaction.commit()) return;
  role.countAction(DailyAction::GuildCheckIn);
  membership.member->checkIn = std::max(membership.member->checkIn, static_cast<uint8_t>(kind));
  addCapped(world, *membership.guild, *membership.member, contribution,
            static_cast<uint32_t>(award.number(CheckInColumn::Experience)));
  ++count;
  sendGuildMoney(session);
  session.send(21, 11, Body().u8(static_cast<uint8_t>(kind)).u8(count));
}

// --- The shop ---

struct Goods {
  uint16_t item;
  uint32_t price;  // contribution
  uint16_t aDay;
};
constexpr Goods kGoods[]{{500, 1, 5},  {502, 2, 9},   {501, 2, 5},   {1500, 40, 5},  {604, 60, 3},
                         {504, 80, 3}, {6010, 90, 5}, {509, 150, 2}, {6001, 200, 2}, {1200, 300, 1}};

uint16_t left(const Role& role, uint32_t number) {
  const auto& bought = role.state<GuildDay>().bought;
  const auto known = bought.find(number);
  return static_cast<uint16_t>(kGoods[number - 1].aDay - (known == bought.end() ? 0 : known->second));
}

// A guild has one thing more to sell than levels.
uint32_t offered(const Guild& guild) {
  return static_cast<uint32_t>(std::min<size_t>(guild.level + 1, std::size(kGoods)));
}

void openShop(Session& session, Reader&) {
  constexpr uint8_t kItem = 0, kContribution = 12;
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const uint32_t count = offered(*membership.guild);
  Body body;
  body.u8(static_cast<uint8_t>(count));
  for (uint32_t number = 1; number <= count; ++number) {
    const Goods& goods = kGoods[number - 1];
    const bool isForSale = isUseful(session.world, *session.role, goods.item);
    body.u16(static_cast<uint16_t>(number)).u8(0).u8(kItem).u16(goods.item).u16(0);
    body.u16(isForSale ? left(*session.role, number) : 0).u8(kContribution).u32(goods.price).u8(0);
  }
  session.send(21, 13, body);
}

void buy(Session& session, Reader& request) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const uint32_t number = request.u16(), count = request.u16();
  if (number < 1 || number > offered(*membership.guild) || count != 1) return session.refuse(Refusal::NotPossible);
  const Goods& goods = kGoods[number - 1];
  Transaction transaction(session);
  transaction.require(left(*session.role, number) > 0, Refusal::DoneForToday);
  transaction.addCost({Thing::Contribution, 0, goods.price}).addReward(item(goods.item));
  if (!transaction.commit()) return;
  ++session.role->state<GuildDay>().bought[number];
  transaction.sendBalances();
  sendMembership(session);
  const uint16_t rest = left(*session.role, number);
  session.send(
      21, 14,
      Body().u16(static_cast<uint16_t>(number)).u16(rest).raw(reward(transaction.gains().front()).bytes()).zeros(20));
}

// --- The exercise room ---

void build(Session& session, Reader&) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  Guild& guild = *membership.guild;
  if (const auto refusal = raiseExerciseRoom(session.world, guild, session.role->id)) return session.refuse(*refusal);
  sendGuild(session.world, guild);
  session.send(21, 23, Body().u32(guild.fund).u8(static_cast<uint8_t>(guild.exerciseRoom)));
}

namespace ExerciseRoomColumn {
enum : size_t { PlayerLevel = 3, Price = 4, Experience = 5, Times = 6 };
}

void exercise(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const World& world = session.world;
  Role& role = *session.role;
  uint8_t& exercises = role.state<GuildDay>().exercises;
  const Row& room = world.tables["SociatyExpRoom"][membership.guild->exerciseRoom];
  Transaction transaction(session);
  transaction.require(membership.guild->exerciseRoom > 0 && role.level < room.number(ExerciseRoomColumn::PlayerLevel),
                      Refusal::NotPossible);
  transaction.require(exercises < room.number(ExerciseRoomColumn::Times), Refusal::DoneForToday)
      .addCost(ingots(static_cast<uint32_t>(room.number(ExerciseRoomColumn::Price))));
  if (!transaction.commit()) return;
  ++exercises;
  const uint16_t before = role.level;
  const auto experience = static_cast<uint32_t>(room.number(ExerciseRoomColumn::Experience));
  const bool hasRisen = gainExperience(world, role, experience);
  transaction.sendBalances();
  sendLevel(session);
  if (hasRisen) callAreas(&Area::onLevelUp, session);
  session.send(21, 24, Body().u8(exercises).u32(experience).u8(static_cast<uint8_t>(role.level - before)));
}

// --- The day ---

void beginDay(World& world, Role& role) {
  const size_t listed = role.state<GuildDay>().listed;
  role.state<GuildDay>() = {.listed = listed};
  Guild* guild = guildOf(world, role.id);
  if (guild) guild->member(role.id)->checkIn = 0;
}

// --- Those who are made up ---

// A leader who is made up builds what the fund allows, and appoints those who have done most.
void govern(World& world, Guild& guild, uint32_t leader) {
  const bool hasBuilt = !raiseCamp(world, guild, leader) || !raiseExerciseRoom(world, guild, leader);
  std::vector<GuildMember*> ordinary;
  for (GuildMember& member : guild.members) {
    if (member.post == GuildMember::Ordinary) ordinary.push_back(&member);
  }
  const auto seats = world.tables["SociatyBase"][guild.level].number(GuildColumn::Officers);
  if (!ordinary.empty() && std::ranges::count(guild.members, GuildMember::Officer, &GuildMember::post) < seats) {
    GuildMember& best = **std::ranges::max_element(ordinary, {}, &GuildMember::contribution);
    best.post = GuildMember::Officer;
    tellPost(world, guild, best);
  }
  if (hasBuilt) sendGuild(world, guild);
}

// Once a day, if they play at all.
void checkInStrangers(const World& world, Guild& guild) {
  constexpr uint32_t kDay = 24;  // hours
  const Row& award = world.tables["SociatySigninAward"].at(0);
  const auto contribution = static_cast<uint32_t>(award.number(CheckInColumn::Contribution));
  for (GuildMember& member : guild.members) {
    if (member.id >= Roles::kFirstId) continue;
    member.checkIn = member.away < kDay;
    if (!member.checkIn) continue;
    addCapped(world, guild, member, contribution, static_cast<uint32_t>(award.number(CheckInColumn::Experience)));
  }
}

// Now and then somebody knocks at the door of a guild that a player leads. The last places are for friends.
void goOn(World& world) {
  constexpr int64_t kEvery = 30 * 60 * 1000;
  constexpr size_t kForFriends = 3;
  Guilds& all = guilds(world);
  if (all.next > world.now()) return;
  const bool isFirst = std::exchange(all.next, world.now() + kEvery) == 0;
  const bool isNewDay = std::exchange(all.today, world.today()) != world.today();
  if (isFirst) return;
  for (Guild& guild : all.all) {
    if (isNewDay) checkInStrangers(world, guild);
    const auto leader = std::ranges::find(guild.members, GuildMember::Leader, &GuildMember::post);
    if (leader == guild.members.end()) continue;
    if (leader->id < Roles::kFirstId) {
      govern(world, guild, leader->id);
    } else if (guild.members.size() + kForFriends < guild.most(world)) {
      addBot(world, guild);
      sendGuild(world, guild);
    }
  }
}

void tellDay(Session& session) {
  sendMembership(session);
  session.send(2, 56, Body().u8(session.role->state<GuildDay>().exercises));
}

const AddArea guild({
    .requestHandlers = {{21, 1, list},
                        {21, 2, view},
                        {21, 3, join},
                        {21, 4, leave},
                        {21, 5, found},
                        {21, 6, expel},
                        {21, 7, sendMembers},
                        {21, 8, rank},
                        {21, 9, find},
                        {21, 10, setPost},
                        {21, 11, checkIn},
                        {21, 13, openShop},
                        {21, 14, buy},
                        {21, 15, setNotice},
                        {21, 16, setLeastPower},
                        {21, 23, build},
                        {21, 24, exercise},
                        {21, 25, takeOver}},
    .fillPlayerRecord = [](const World&, const Role& role,
                           Record& record) { record.set<uint8_t>(576, role.state<GuildDay>().exercises); },
    .onLogin = sendMembership,
    .onDayStart = beginDay,
    .sendNewDay = tellDay,
    .everySecond = goOn,
});

}  // namespace
}  // namespace peer
