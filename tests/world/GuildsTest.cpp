#include "peer/areas/Guilds.h"

#include <set>

#include "peer/Columns.h"
#include "peer/areas/Trade.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Body;
using peer::Guild;
using peer::GuildMember;

constexpr int64_t kHour = PlayedWorld::kHour, kDay = PlayedWorld::kDay;

// Waits until a bot has had this many chances to join the player's guild. There is one every half hour.
void giveBotsChancesToJoin(PlayedWorld& played, int chances) {
  for (int i = 0; i < chances; ++i) {
    played.wait(kHour / 2);
  }
}

// Adds another player, who was online until now.
peer::Role& addPlayerWhoHasJustLoggedOut(peer::World& world) {
  peer::Role& player = makeRole(world, "otherAccount", {.name = "WuYan", .race = 1});
  player.lastBattle = world.now();
  return player;
}

// A member of the player's guild, as clients list him.
struct ListedMember {
  int checkIn;    // size of today's donation: 1 to 3, or 0 without a check-in
  int hoursAway;  // 0 while he is online
};
// Requests the list of members, and returns the second one. The leader comes first.
ListedMember listedSecondMember(PlayedWorld& played) {
  constexpr size_t kFirstMember = 4, kMemberSize = 50, kSecondMember = kFirstMember + kMemberSize;
  constexpr Field<uint8_t> kCheckIn{29}, kHoursAway{46};
  const auto replies = played.request(ListMembers);
  const auto list = std::ranges::find(replies, ListMembers, idOf);
  if (list == replies.end()) return {-1, -1};
  return {kCheckIn.in(list->body, kSecondMember), kHoursAway.in(list->body, kSecondMember)};
}

// Taps a call for help in the guild's chat, and returns the id of the escort that the server then shows.
uint32_t idOfEscortInCall(PlayedWorld& played, uint32_t callNumber) {
  return played.find(played.request(ViewEscort, Body().u32(callNumber)), ViewEscort).u32();
}

// Begins an escort with the player's lead hero.
const peer::Escort& beginEscort(PlayedWorld& played) {
  constexpr uint32_t kId = 5001;  // bots help with most escorts, but not if the id is a multiple of four
  constexpr uint8_t kFirstMap = 1;
  const peer::Hero& lead = played.role->heroes.front();
  const peer::Escort::Member owner{played.role->id, lead.id, lead.uid};
  auto& escorts = played.world.shared<peer::Escorts>().all;
  escorts = {{.id = kId, .map = kFirstMap, .start = played.world.now(), .members = {{owner}}}};
  return escorts.front();
}

// Returns the ids of all items that a kind of trips brings, on any map.
std::set<int> itemsFromTrips(const peer::World& world, peer::TradeKind kind) {
  std::set<int> items;
  for (const peer::Row& map : world.tables["BusinessSkillMap"]) {
    const std::string& permittedKinds = map.text(peer::TradeMapColumn::Kinds);  // such as "1,2"
    const bool isPermitted = permittedKinds.find(std::to_string(static_cast<int>(kind))) != std::string::npos;
    if (!isPermitted) continue;
    const auto mapId = static_cast<uint8_t>(map.number(peer::TradeMapColumn::Id));
    for (const peer::Thing& thing : tripEarnings(world, kind, mapId)) {
      if (thing.kind == peer::Thing::Item) items.insert(thing.id);
    }
  }
  return items;
}

// Adds bots to a guild until only the places for players are free.
void fillWithBots(peer::World& world, Guild& guild) {
  constexpr size_t kPlacesForPlayers = 3;
  while (guild.members.size() + kPlacesForPlayers < guild.memberLimit(world)) {
    addBot(world, guild);
  }
}

// Lets the bots of the player's guild attack a boss day after day, and returns the day on which he falls. Gives up on
// the seventh day.
int daysUntilBossFalls(PlayedWorld& played, const Guild& guild, int chapter) {
  constexpr int kLastDay = 7;
  for (int day = 1; day < kLastDay; ++day) {
    played.wait(kDay);
    played.request(ViewGuildDungeon);  // the first request of a day lets the bots attack
    const bool hasFallen = guild.bosses[chapter - 1].life == 0;
    if (hasFallen) return day;
  }
  return kLastDay;
}

TEST(Guilds, BotsJoinIfTheyAreStrongEnoughAndLeaveRoomForPlayers) {
  constexpr uint32_t kRequiredPower = 5000;
  PlayedWorld played;
  peer::World& world = played.world;
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  guild.leastPower = kRequiredPower;
  giveBotsChancesToJoin(played, 30);  // more than the guild has places
  EXPECT_GT(guild.members.size(), 2u) << "Some bots must have joined.";
  EXPECT_LT(guild.members.size(), guild.memberLimit(world)) << "Bots must leave room for players.";
  for (const GuildMember& member : guild.members) {
    const bool isLeader = member.id == played.role->id;
    if (isLeader) continue;
    EXPECT_GE(leadHeroCombatPower(world, *world.player(member.id)), int{kRequiredPower}) << "bot " << member.id;
  }
}

TEST(Guilds, ExpelledBotsDoNotComeBack) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  addBot(played.world, guild);
  const uint32_t expelledBot = guild.members.back().id;
  played.request(ExpelMember, Body().u32(expelledBot));
  ASSERT_EQ(guild.members.size(), 2u) << "Another bot must join at once, so that the leader isn't alone.";
  giveBotsChancesToJoin(played, 5);
  EXPECT_GT(guild.members.size(), 2u) << "Further bots must have joined.";
  EXPECT_FALSE(guild.findMember(expelledBot)) << "The expelled bot must not be among them.";
}

TEST(Guilds, NewMembersHaveContributedNothing) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  addBot(played.world, guild);
  EXPECT_EQ(guild.members.back().contribution, 0u);
}

// An officer can take the guild over if its leader has been away for six days.
TEST(Guilds, ReplacedLeaderGetsAMailAboutHisSuccessor) {
  PlayedWorld played;
  const peer::Role& officer = *played.role;
  const peer::Role& leader = addPlayerWhoHasJustLoggedOut(played.world);
  Guild& guild = addGuild(played.world, "听潮阁", leader.id);
  guild.members.push_back({.id = officer.id, .post = GuildMember::Officer});

  played.wait(6 * kDay);
  played.request(TakeOverGuild);
  const std::string mails = leader.states.toJson()["mailbox"]["mails"].dump();
  EXPECT_NE(mails.find(officer.name), mails.npos) << "A mail must name the new leader. These are all mails: " << mails;
}

// A leader can't leave a guild without other members. So a bot joins a lonely leader as soon as one is strong enough.
TEST(Guilds, BotJoinsWhenALonelyLeaderRequiresLessPowerThanBefore) {
  constexpr uint32_t kMoreThanBotsHave = 2'000'000, kNoPower = 0;
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  played.request(ChangeRequiredPower, Body().u32(kMoreThanBotsHave));
  ASSERT_EQ(guild.members.size(), 1u) << "No bot is strong enough, so the leader must still be alone.";

  played.request(ChangeRequiredPower, Body().u32(kNoPower));
  EXPECT_EQ(guild.members.size(), 2u) << "Now every bot is strong enough, so one must have joined.";
}

// If the player taps a call for help in the guild's chat, the server shows him the escort of a bot. It chooses the bot
// by the number of the call. There can be more calls than bots.
TEST(Guilds, EachCallForHelpKeepsItsEscortWhenBotsJoin) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  const auto addFiveBots = [&] {
    for (int i = 0; i < 5; ++i) {
      addBot(played.world, guild);
    }
  };
  constexpr uint32_t kCall = 8, kOtherCall = 9;  // numbers

  addFiveBots();
  const uint32_t escort = idOfEscortInCall(played, kCall);
  const uint32_t otherEscort = idOfEscortInCall(played, kOtherCall);
  EXPECT_NE(escort, otherEscort) << "Each call must have an escort of its own.";

  addFiveBots();
  EXPECT_EQ(idOfEscortInCall(played, kCall), escort) << "The server must still choose the same bot.";
  EXPECT_EQ(idOfEscortInCall(played, kOtherCall), otherEscort) << "The server must still choose the same bot.";
}

// Members check in with a daily donation. The list shows its size.
TEST(Guilds, MemberListShowsOnlyCheckInsOfToday) {
  constexpr uint8_t kNoDonation = 0, kMediumDonation = 2;
  PlayedWorld played;
  const peer::Role& member = addPlayerWhoHasJustLoggedOut(played.world);
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  guild.members.push_back({.id = member.id, .checkIn = kMediumDonation});
  EXPECT_EQ(listedSecondMember(played).checkIn, kMediumDonation) << "The member has checked in today.";

  played.wait(kDay);
  EXPECT_EQ(listedSecondMember(played).checkIn, kNoDonation) << "The check-in was yesterday.";
}

TEST(Guilds, MemberWhoHasJustLoggedOutIsNotListedAsOnline) {
  PlayedWorld played;
  const peer::Role& member = addPlayerWhoHasJustLoggedOut(played.world);
  addGuild(played.world, "听潮阁", played.role->id).members.push_back({.id = member.id});
  EXPECT_EQ(listedSecondMember(played).hoursAway, 1) << "Clients show members with 0 hours as online.";
}

// The player is in no guild, but his hero is still gathering herbs. A trip to the first map takes ten minutes.
TEST(Guilds, HerbTripsAreStillPaidAfterThePlayerHasLeftTheGuild) {
  constexpr int kMinute = 60;
  constexpr uint16_t kMedicine = 501;
  constexpr uint8_t kFirstMap = 1;
  PlayedWorld played;
  const uint32_t medicineBefore = played.role->countOf(kMedicine);
  const peer::Hero& hero = played.role->heroes.front();
  const peer::HerbTrip trip{.uid = hero.uid, .hero = hero.id, .map = kFirstMap, .start = played.world.now()};
  played.role->state<peer::Trade>().herbs = {trip};

  played.wait(9 * kMinute);
  EXPECT_TRUE(isAway(played.world, *played.role, hero.uid)) << "The trip isn't over yet.";
  played.wait(2 * kMinute);
  EXPECT_FALSE(isAway(played.world, *played.role, hero.uid)) << "The trip is over.";
  EXPECT_EQ(played.role->countOf(kMedicine), medicineBefore + 2) << "The trip must have brought two medicines.";
}

TEST(Guilds, HerbTripWithoutAGuildBringsASingleRefusal) {
  constexpr uint8_t kMap = 1;
  PlayedWorld played;
  const uint64_t hero = played.role->heroes.front().uid;
  const std::vector<peer::Packet> replies = played.request(StartHerbTrip, Body().u64(hero).u8(kMap));
  EXPECT_TRUE(PlayedWorld::isRefused(replies));
  EXPECT_EQ(replies.size(), 1u) << "Clients would take a second refusal for the reply to another request.";
}

// The player begins an escort with his lead hero. Members of his guild can send heroes for the other slots.
TEST(Guilds, BotJoinsAnEscortWithinAMinute) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  addBot(played.world, guild);
  const uint32_t bot = guild.members.back().id;
  const peer::Escort& escort = beginEscort(played);

  played.wait(60);
  const peer::Escort::Member& secondSlot = escort.members[1];
  EXPECT_EQ(secondSlot.role, bot) << "The bot must have sent a hero for the second slot.";
}

// The descriptions of some items name escorts or herb trips as a source of the item.
TEST(Guilds, TripsBringTheItemsWhoseDescriptionsNameThem) {
  const PlayedWorld played;
  for (const auto& [nameOfTrips, kind] :
       {std::pair{"押镖", peer::TradeKind::Escort}, {"采药", peer::TradeKind::Herbs}}) {
    const std::set<int> broughtItems = itemsFromTrips(played.world, kind);
    for (const peer::Row& item : played.world.tables["ItemBaseData"]) {
      const std::string& sources = item.text(peer::ItemColumn::Sources);
      const bool areTripsNamed = sources.find(nameOfTrips) != std::string::npos;
      if (!areTripsNamed) continue;
      EXPECT_TRUE(broughtItems.contains(item.number(peer::ItemColumn::Id)))
          << item.text(peer::ItemColumn::Name) << " names " << nameOfTrips << " as a source, but no trip brings it.";
    }
  }
}

// The guild's dungeon has a boss in each chapter. A boss recovers after a week, so the members must beat him before.
// The test assumes that the guild rises by two levels, and so gets room for more members, before each boss.
TEST(Guilds, BotsBeatEachBossOfTheDungeonInThreeToSixDays) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  const int chapters = static_cast<int>(played.world.tables["SociatyCopy"].size());
  for (int chapter = 1; chapter <= chapters; ++chapter) {
    guild.level = 2 * chapter;
    fillWithBots(played.world, guild);
    const int days = daysUntilBossFalls(played, guild, chapter);
    EXPECT_GE(days, 3) << "The boss of chapter " << chapter << " is too weak.";
    EXPECT_LE(days, 6) << "The boss of chapter " << chapter << " is too strong.";
  }
}

}  // namespace
