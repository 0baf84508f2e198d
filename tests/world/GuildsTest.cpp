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

// Waits for some half hours. The bots of the world get a chance to act after each one.
void waitHalfHours(PlayedWorld& played, int count) {
  for (int i = 0; i < count; ++i) {
    played.wait(kHour / 2);
  }
}

TEST(Guilds, BotsJoinIfTheyAreStrongEnoughAndLeaveRoomForPlayers) {
  constexpr uint32_t kRequiredPower = 5000;
  PlayedWorld played;
  peer::World& world = played.world;
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  guild.leastPower = kRequiredPower;
  waitHalfHours(played, 30);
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
  EXPECT_EQ(guild.members.back().contribution, 0u) << "A new member has contributed nothing.";

  const uint32_t expelledBot = guild.members.back().id;
  played.request(ExpelMember, Body().u32(expelledBot));
  ASSERT_EQ(guild.members.size(), 2u)
      << "Another bot joins, because a leader can only leave a guild that has another member.";
  waitHalfHours(played, 5);
  EXPECT_GT(guild.members.size(), 2u) << "Further bots must have joined.";
  EXPECT_FALSE(guild.findMember(expelledBot)) << "The expelled bot must not be among them.";
}

// An officer can take the guild over when its leader has been away for days.
TEST(Guilds, FormerLeaderGetsAMailAboutHisSuccessor) {
  PlayedWorld played;
  peer::World& world = played.world;
  peer::Role& formerLeader = makeRole(world, "else", {.name = "WuYan", .race = 1});
  formerLeader.lastBattle = world.now();  // the leader was online until now
  addGuild(world, "听潮阁", formerLeader.id).members.push_back({.id = played.role->id, .post = GuildMember::Officer});

  played.wait(6 * kDay);
  played.request(TakeOverGuild);
  const std::string mails = formerLeader.states.toJson()["mailbox"]["mails"].dump();
  EXPECT_NE(mails.find(played.role->name), mails.npos)
      << "A mail must name the new leader. These are all mails: " << mails;
}

// A leader without members can't leave his guild. So a bot joins at once when the leader's requirements allow it.
TEST(Guilds, BotJoinsALonelyLeaderWhoRequiresLessPower) {
  constexpr uint32_t kMoreThanBotsHave = 2'000'000, kNoPower = 0;
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  for (const uint32_t requiredPower : {kMoreThanBotsHave, kNoPower}) {
    played.request(ChangeRequiredPower, Body().u32(requiredPower));
  }
  EXPECT_EQ(guild.members.size(), 2u) << "Bots fulfil the second requirement, so one must have joined.";
}

// Members call for help with their escorts. The chat shows a call for a long time. After a tap, the client requests the
// escort by the number in the call.
TEST(Guilds, CallsForHelpBelongToTheSameEscortAfterBotsHaveJoined) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  const auto addFiveBots = [&] {
    for (int i = 0; i < 5; ++i) {
      addBot(played.world, guild);
    }
  };
  const auto escortOfCall = [&](uint32_t number) {
    return played.find(played.request(ViewEscort, Body().u32(number)), ViewEscort).u32();
  };
  constexpr uint32_t kCall = 8, kOtherCall = 9;

  addFiveBots();
  const uint32_t escort = escortOfCall(kCall), otherEscort = escortOfCall(kOtherCall);
  EXPECT_NE(escort, otherEscort) << "Different calls must belong to different escorts.";

  addFiveBots();
  EXPECT_EQ(escortOfCall(kCall), escort) << "The new members must not change the escort of a call.";
  EXPECT_EQ(escortOfCall(kOtherCall), otherEscort);
}

// The player's guild has another member, who has checked in today and isn't online any more.
TEST(Guilds, MemberListShowsCheckInsOfToday) {
  constexpr uint8_t kTier = 2;  // of the check-in
  PlayedWorld played;
  peer::World& world = played.world;
  peer::Role& member = makeRole(world, "else", {.name = "WuYan", .race = 1});
  startNewDayIfDue(world, member);
  member.lastBattle = world.now();
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  guild.members.push_back({.id = member.id, .checkIn = kTier});

  constexpr size_t kFirstMember = 4, kMemberSize = 50, kSecondMember = kFirstMember + kMemberSize;
  constexpr Field<uint8_t> kCheckIn{29}, kHoursAway{46};
  // Requests the list of members, and returns a field of the second one.
  const auto listedForSecondMember = [&](Field<uint8_t> field) {
    const auto replies = played.request(ListMembers);
    const auto list = std::ranges::find(replies, ListMembers, idOf);
    return list == replies.end() ? -1 : field.in(list->body, kSecondMember);
  };

  EXPECT_EQ(listedForSecondMember(kCheckIn), kTier);
  EXPECT_EQ(listedForSecondMember(kHoursAway), 1) << "0 would mean that he is online.";
  played.wait(kDay);
  EXPECT_EQ(listedForSecondMember(kCheckIn), 0) << "The check-in was yesterday.";
}

// The player is in no guild, but his hero is still gathering herbs.
TEST(Guilds, HerbTripsAreStillPaidAfterThePlayerHasLeftTheGuild) {
  constexpr uint16_t kMedicine = 501;
  constexpr uint8_t kFirstMap = 1;
  constexpr int kSecondsOfTrip = 600, kShortTime = 100;
  PlayedWorld played;
  const peer::Hero& lead = played.role->heroes.front();
  played.role->state<peer::Trade>().herbs = {{lead.uid, lead.id, kFirstMap, played.world.now()}};
  played.wait(kSecondsOfTrip - kShortTime);
  EXPECT_TRUE(isAway(played.world, *played.role, lead.uid)) << "The trip isn't over yet.";
  played.wait(2 * kShortTime);
  EXPECT_FALSE(isAway(played.world, *played.role, lead.uid)) << "The trip is over.";
  EXPECT_GE(played.role->countOf(kMedicine), 2u) << "The trip must have brought medicine.";
}

TEST(Guilds, HerbTripsWithoutAGuildAreRefusedOnce) {
  PlayedWorld played;
  constexpr uint8_t kMap = 1;
  const peer::Body trip = Body().u64(played.role->heroes.front().uid).u8(kMap);
  EXPECT_EQ(played.request(StartHerbTrip, trip).size(), 1u)
      << "Clients would take a second refusal for the reply to another request.";
}

// A player begins an escort with his lead hero. The members of his guild can send heroes for the other slots.
TEST(Guilds, BotsJoinAnEscortWithinAMinute) {
  PlayedWorld played;
  peer::World& world = played.world;
  const peer::Role& owner = makeRole(world, "else", {.name = "WuYan", .race = 1});
  const peer::Hero& lead = owner.heroes.front();
  Guild& guild = addGuild(world, "听潮阁", owner.id);
  guild.members.push_back({.id = played.role->id});
  addBot(world, guild);
  auto& escorts = world.shared<peer::Escorts>().all;
  escorts = {{.id = 5001, .map = 1, .start = world.now(), .members = {{{owner.id, lead.id, lead.uid}}}}};

  played.wait(60);
  const auto& secondSlot = escorts.at(0).members[1];
  EXPECT_NE(secondSlot.role, 0u) << "A bot must have sent a hero, but the slot is still free.";
}

// The descriptions of some items say that players get them from escorts or herb trips.
TEST(Guilds, EscortsAndHerbTripsBringAllItemsThatNameThemAsTheirSource) {
  const PlayedWorld played;
  const peer::Tables& tables = played.world.tables;
  for (const auto& [source, kind] : {std::pair{"押镖", peer::TradeKind::Escort}, {"采药", peer::TradeKind::Herbs}}) {
    std::set<int> earnings;
    for (const peer::Row& map : tables["BusinessSkillMap"]) {
      const std::string kindNumber = std::to_string(static_cast<int>(kind));
      if (map.text(peer::TradeMapColumn::Kinds).find(kindNumber) == std::string::npos) continue;
      const auto mapId = static_cast<uint8_t>(map.number(peer::TradeMapColumn::Id));
      for (const peer::Thing& thing : tripEarnings(played.world, kind, mapId)) {
        if (thing.kind == peer::Thing::Item) earnings.insert(thing.id);
      }
    }
    for (const peer::Row& item : tables["ItemBaseData"]) {
      const bool isNamed = item.text(peer::ItemColumn::Sources).find(source) != std::string::npos;
      if (!isNamed) continue;
      EXPECT_TRUE(earnings.contains(item.number(peer::ItemColumn::Id)))
          << "No map brings " << item.text(peer::ItemColumn::Name) << ", which names " << source << " as its source.";
    }
  }
}

// In this test, the guild's level suits each boss. The members, who are nearly all bots, need several days for a boss,
// but they win before he recovers.
TEST(Guilds, MembersBeatEachBossWithinAWeek) {
  constexpr size_t kPlacesForPlayers = 3;
  constexpr int kFewestDays = 3, kDaysUntilRecovery = 7;
  PlayedWorld played;
  peer::World& world = played.world;
  const int chapters = static_cast<int>(world.tables["SociatyCopy"].size());
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  for (int chapter = 1; chapter <= chapters; ++chapter) {
    guild.level = 2 * chapter;
    while (guild.members.size() + kPlacesForPlayers < guild.memberLimit(world)) {
      addBot(world, guild);
    }

    int days = 0;
    do {
      played.wait(kDay);
      played.request(ViewGuildDungeon);
      ++days;
    } while (guild.bosses[chapter - 1].life > 0 && days <= kDaysUntilRecovery);
    EXPECT_GE(days, kFewestDays) << "The boss of chapter " << chapter << " is too weak.";
    EXPECT_LE(days, kDaysUntilRecovery - 1) << "The boss of chapter " << chapter << " is too strong.";
  }
}

}  // namespace
