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

// Tests of guilds. At first, the player is in none.
class Guilds : public testing::Test, protected PlayedWorld {
 protected:
  // Adds a guild with the player as its leader and only member.
  Guild& addOwnGuild() { return addGuild(world, "听潮阁", role->id); }

  // Waits until a bot has had this many chances to join the player's guild. There is one every half hour.
  void giveBotsChancesToJoin(int chances) {
    for (int i = 0; i < chances; ++i) {
      wait(kHour / 2);
    }
  }

  peer::Role& addOtherPlayer() { return makeRole(world, "otherAccount", {.name = "WuYan", .race = 1}); }
  // Adds another player, who was online until now.
  peer::Role& addPlayerWhoHasJustLoggedOut() {
    peer::Role& player = addOtherPlayer();
    player.lastBattle = world.now();
    return player;
  }

  // A member of the player's guild, as clients list him.
  struct ListedMember {
    int checkIn;    // size of today's donation: 1 to 3, or 0 without a check-in
    int hoursAway;  // 0 while he is online
  };
  // Requests the list of members, and returns the second one. The leader comes first.
  ListedMember listedSecondMember() {
    constexpr size_t kFirstMember = 4, kMemberSize = 50, kSecondMember = kFirstMember + kMemberSize;
    constexpr FieldAt<uint8_t> kCheckIn{29}, kHoursAway{46};
    const auto replies = request(ListMembers);
    const auto list = std::ranges::find(replies, ListMembers, idOf);
    if (list == replies.end()) return {-1, -1};
    return {kCheckIn.in(list->body, kSecondMember), kHoursAway.in(list->body, kSecondMember)};
  }

  // Taps a call for help in the guild's chat, and returns the id of the escort that the server then shows.
  uint32_t idOfEscortInCall(uint32_t callNumber) {
    return find(request(ViewEscort, Body().u32(callNumber)), ViewEscort).u32();
  }

  // Begins an escort with the player's lead hero.
  const peer::Escort& beginEscort() {
    constexpr uint32_t kId = 5001;  // bots help with most escorts, but not if the id is a multiple of four
    constexpr uint8_t kFirstMap = 1;
    const peer::Hero& lead = role->heroes.front();
    const peer::Escort::Member owner{role->id, lead.id, lead.uid};
    auto& escorts = world.shared<peer::Escorts>().all;
    escorts = {{.id = kId, .map = kFirstMap, .start = world.now(), .members = {{owner}}}};
    return escorts.front();
  }

  // Returns the ids of all items that a kind of trips brings, on any map.
  std::set<int> itemsFromTrips(peer::TradeKind kind) const {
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

  // The guild's dungeon has a boss in each chapter.
  int chaptersOfDungeon() const { return static_cast<int>(world.tables["SociatyCopy"].size()); }
  // Adds bots to a guild until only the places for players are free.
  void fillWithBots(Guild& guild) {
    constexpr size_t kPlacesForPlayers = 3;
    while (guild.members.size() + kPlacesForPlayers < guild.memberLimit(world)) {
      addBot(world, guild);
    }
  }

  // Lets the bots of the player's guild attack a boss day after day, and returns the day on which he falls. Gives up on
  // the seventh day.
  int daysUntilBossFalls(const Guild& guild, int chapter) {
    constexpr int kLastDay = 7;
    for (int day = 1; day < kLastDay; ++day) {
      wait(kDay);
      request(ViewGuildDungeon);  // the first request of a day lets the bots attack
      const bool hasFallen = guild.bosses[chapter - 1].life == 0;
      if (hasFallen) return day;
    }
    return kLastDay;
  }
};

TEST_F(Guilds, BotsJoinIfTheyAreStrongEnoughAndLeaveRoomForPlayers) {
  constexpr uint32_t kRequiredPower = 5000;
  Guild& guild = addOwnGuild();
  guild.leastPower = kRequiredPower;
  giveBotsChancesToJoin(30);  // more than the guild has places
  EXPECT_GT(guild.members.size(), 2u) << "Some bots must have joined.";
  EXPECT_LT(guild.members.size(), guild.memberLimit(world)) << "Bots must leave room for players.";
  for (const GuildMember& member : guild.members) {
    const bool isLeader = member.id == role->id;
    if (isLeader) continue;
    EXPECT_GE(leadHeroCombatPower(world, *world.player(member.id)), int{kRequiredPower}) << "bot " << member.id;
  }
}

TEST_F(Guilds, ExpelledBotsDoNotComeBack) {
  Guild& guild = addOwnGuild();
  addBot(world, guild);
  const uint32_t expelledBot = guild.members.back().id;
  request(ExpelMember, Body().u32(expelledBot));
  ASSERT_EQ(guild.members.size(), 2u) << "Another bot must join at once, so that the leader isn't alone.";
  giveBotsChancesToJoin(5);
  EXPECT_GT(guild.members.size(), 2u) << "Further bots must have joined.";
  EXPECT_FALSE(guild.findMember(expelledBot)) << "The expelled bot must not be among them.";
}

TEST_F(Guilds, NewMembersHaveContributedNothing) {
  Guild& guild = addOwnGuild();
  addBot(world, guild);
  EXPECT_EQ(guild.members.back().contribution, 0u);
}

// An officer can take the guild over if its leader has been away for six days.
TEST_F(Guilds, ReplacedLeaderGetsAMailAboutHisSuccessor) {
  const peer::Role& officer = *role;
  const peer::Role& leader = addPlayerWhoHasJustLoggedOut();
  Guild& guild = addGuild(world, "听潮阁", leader.id);
  guild.members.push_back({.id = officer.id, .post = GuildMember::Officer});

  wait(6 * kDay);
  request(TakeOverGuild);
  const std::string mails = leader.states.toJson()["mailbox"]["mails"].dump();
  EXPECT_NE(mails.find(officer.name), mails.npos) << "A mail must name the new leader. These are all mails: " << mails;
}

// A leader can't leave a guild without other members. So a bot joins a lonely leader as soon as one is strong enough.
TEST_F(Guilds, BotJoinsWhenALonelyLeaderRequiresLessPowerThanBefore) {
  constexpr uint32_t kMoreThanBotsHave = 2'000'000, kNoPower = 0;
  Guild& guild = addOwnGuild();
  request(ChangeRequiredPower, Body().u32(kMoreThanBotsHave));
  ASSERT_EQ(guild.members.size(), 1u) << "No bot is strong enough, so the leader must still be alone.";

  request(ChangeRequiredPower, Body().u32(kNoPower));
  EXPECT_EQ(guild.members.size(), 2u) << "Now every bot is strong enough, so one must have joined.";
}

// If the player taps a call for help in the guild's chat, the server shows him the escort of a bot. It chooses the bot
// by the number of the call.
TEST_F(Guilds, EachCallForHelpKeepsItsEscortWhenBotsJoin) {
  Guild& guild = addOwnGuild();
  const auto addFiveBots = [&] {
    for (int i = 0; i < 5; ++i) {
      addBot(world, guild);
    }
  };
  constexpr uint32_t kCall = 8, kOtherCall = 9;  // higher than the number of bots at first, but not at the end

  addFiveBots();
  const uint32_t escort = idOfEscortInCall(kCall);
  const uint32_t otherEscort = idOfEscortInCall(kOtherCall);
  EXPECT_NE(escort, otherEscort) << "Each call must have an escort of its own.";

  addFiveBots();
  EXPECT_EQ(idOfEscortInCall(kCall), escort) << "The server must still choose the same bot.";
  EXPECT_EQ(idOfEscortInCall(kOtherCall), otherEscort) << "The server must still choose the same bot.";
}

// Members check in with a daily donation. The list shows its size.
TEST_F(Guilds, MemberListShowsOnlyCheckInsOfToday) {
  constexpr uint8_t kNoDonation = 0, kMediumDonation = 2;
  const peer::Role& member = addOtherPlayer();
  Guild& guild = addOwnGuild();
  guild.members.push_back({.id = member.id, .checkIn = kMediumDonation});
  EXPECT_EQ(listedSecondMember().checkIn, kMediumDonation) << "The member has checked in today.";

  wait(kDay);
  EXPECT_EQ(listedSecondMember().checkIn, kNoDonation) << "The check-in was yesterday.";
}

TEST_F(Guilds, MemberWhoHasJustLoggedOutIsNotListedAsOnline) {
  const peer::Role& member = addPlayerWhoHasJustLoggedOut();
  addOwnGuild().members.push_back({.id = member.id});
  EXPECT_EQ(listedSecondMember().hoursAway, 1) << "Clients show members with 0 hours as online.";
}

// The player is in no guild, but his hero is still gathering herbs. A trip to the first map takes ten minutes, and
// brings two medicines.
TEST_F(Guilds, HerbTripsStillBringMedicineAfterThePlayerHasLeftTheGuild) {
  constexpr int kMinute = 60;
  constexpr uint16_t kMedicine = 501;
  constexpr uint8_t kFirstMap = 1;
  const uint32_t medicineBefore = role->countOf(kMedicine);
  const peer::Hero& hero = role->heroes.front();
  const peer::HerbTrip trip{.uid = hero.uid, .hero = hero.id, .map = kFirstMap, .start = world.now()};
  role->state<peer::Trade>().herbs = {trip};

  wait(9 * kMinute);
  EXPECT_TRUE(isAway(world, *role, hero.uid)) << "The trip isn't over yet.";
  wait(2 * kMinute);
  EXPECT_FALSE(isAway(world, *role, hero.uid)) << "The trip is over.";
  EXPECT_EQ(role->countOf(kMedicine), medicineBefore + 2);
}

TEST_F(Guilds, HerbTripWithoutAGuildBringsASingleRefusal) {
  constexpr uint8_t kMap = 1;
  const uint64_t hero = role->heroes.front().uid;
  const std::vector<peer::Packet> replies = request(StartHerbTrip, Body().u64(hero).u8(kMap));
  EXPECT_TRUE(isRefused(replies));
  EXPECT_EQ(replies.size(), 1u) << "Clients would take a second refusal for the reply to another request.";
}

// The player begins an escort with his lead hero. Members of his guild can send heroes for the other slots.
TEST_F(Guilds, BotJoinsAnEscortWithinAMinute) {
  Guild& guild = addOwnGuild();
  addBot(world, guild);
  const uint32_t bot = guild.members.back().id;
  const peer::Escort& escort = beginEscort();

  wait(60);
  const peer::Escort::Member& secondSlot = escort.members[1];
  EXPECT_EQ(secondSlot.role, bot) << "The bot must have sent a hero for the second slot.";
}

// The descriptions of some items name escorts or herb trips as a source of the item.
TEST_F(Guilds, EscortsAndHerbTripsBringAllItemsThatNameThemAsASource) {
  for (const auto& [nameOfTrips, kind] :
       {std::pair{"押镖", peer::TradeKind::Escort}, {"采药", peer::TradeKind::Herbs}}) {
    const std::set<int> broughtItems = itemsFromTrips(kind);
    for (const peer::Row& item : world.tables["ItemBaseData"]) {
      const std::string& sources = item.text(peer::ItemColumn::Sources);
      const bool areTripsASource = sources.find(nameOfTrips) != std::string::npos;
      if (!areTripsASource) continue;
      EXPECT_TRUE(broughtItems.contains(item.number(peer::ItemColumn::Id)))
          << item.text(peer::ItemColumn::Name) << " names " << nameOfTrips << " as a source, but no trip brings it.";
    }
  }
}

// The guild's dungeon has a boss in each chapter. A boss recovers after a week, so the members must beat him before.
// The test assumes that the guild rises by two levels, and so gets room for more members, before each boss.
TEST_F(Guilds, BotsBeatEachBossOfTheDungeonInThreeToSixDays) {
  Guild& guild = addOwnGuild();
  for (int chapter = 1; chapter <= chaptersOfDungeon(); ++chapter) {
    guild.level = 2 * chapter;
    fillWithBots(guild);
    const int days = daysUntilBossFalls(guild, chapter);
    EXPECT_GE(days, 3) << "The boss of chapter " << chapter << " is too weak.";
    EXPECT_LE(days, 6) << "The boss of chapter " << chapter << " is too strong.";
  }
}

}  // namespace
