#include "peer/areas/Guilds.h"

#include <set>

#include "peer/Columns.h"
#include "peer/areas/Trade.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Guild;
using peer::GuildMember;

TEST(Guilds, TakeWhomTheirLeaderWantsAndLeaveRoomForFriends) {
  constexpr uint32_t kPower = 5000;
  PlayedWorld played;
  peer::World& world = played.world;
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  guild.leastPower = kPower;
  for (int visits = 0; visits < 30; ++visits) {
    played.wait(1800);
  }
  EXPECT_GT(guild.members.size(), 2u);
  EXPECT_LT(guild.members.size(), guild.memberLimit(world));
  for (const GuildMember& member : guild.members) {
    EXPECT_TRUE(member.id == played.role->id || leadHeroCombatPower(world, *world.player(member.id)) >= int{kPower});
  }
}

TEST(Guilds, DoWithoutWhomTheirLeaderHasExpelled) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  addBot(played.world, guild);
  EXPECT_EQ(guild.members.back().contribution, 0u) << "who has just come";
  const uint32_t expelled = guild.members.back().id;
  played.ask(21, 6, peer::Body().u32(expelled));
  ASSERT_EQ(guild.members.size(), 2u) << "whoever wants to leave needs somebody to lead it";
  for (int visits = 0; visits < 5; ++visits) {
    played.wait(1800);
  }
  EXPECT_GT(guild.members.size(), 2u);
  EXPECT_FALSE(guild.findMember(expelled));
}

TEST(Guilds, TellTheirLeaderWhoHasTakenOver) {
  PlayedWorld played;
  peer::World& world = played.world;
  peer::Role& away = makeRole(world, "else", {.name = "WuYan", .race = 1});
  away.lastBattle = world.now();
  addGuild(world, "听潮阁", away.id).members.push_back({.id = played.role->id, .post = GuildMember::Officer});
  played.wait(6 * 24 * 3600);
  played.ask(21, 25);
  const std::string letters = away.states.toJson()["mailbox"]["mails"].dump();
  EXPECT_NE(letters.find(played.role->name), letters.npos) << letters;
}

TEST(Guilds, FindSomebodyForALonelyLeaderWhoAsksForLess) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  for (const uint32_t power : {2'000'000u, 0u}) {
    played.ask(21, 16, peer::Body().u32(power));
  }
  EXPECT_EQ(guild.members.size(), 2u);
}

// The chat names a call by a number, and goes on showing it.
TEST(Guilds, KeepEachCallForHelpThatOfTheSameEscort) {
  PlayedWorld played;
  Guild& guild = addGuild(played.world, "听潮阁", played.role->id);
  const auto add = [&] {
    for (int i = 0; i < 5; ++i) {
      addBot(played.world, guild);
    }
  };
  const auto called = [&](uint32_t number) {
    const auto packets = played.ask(25, 4, peer::Body().u32(number));
    const auto escort = std::ranges::find(packets, 25, &peer::Packet::main);
    return escort == packets.end() ? 0 : peer::Reader(escort->body).u32();
  };
  add();
  const std::pair before{called(8), called(9)};
  EXPECT_NE(before.first, before.second);
  add();
  EXPECT_EQ(std::pair(called(8), called(9)), before);
}

TEST(Guilds, ListWhatTheirMembersHaveDoneToday) {
  PlayedWorld played;
  peer::World& world = played.world;
  peer::Role& away = makeRole(world, "else", {.name = "WuYan", .race = 1});
  startNewDayIfDue(world, away);
  away.lastBattle = world.now();
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  guild.members.push_back({.id = away.id, .checkIn = 2});
  const auto listed = [&](size_t place) {
    const auto packets = played.ask(21, 7);
    const auto list = std::ranges::find(packets, 7, &peer::Packet::sub);
    return list == packets.end() ? -1 : +list->body.at(4 + 50 + place);
  };
  constexpr size_t kCheckIn = 29, kHoursAway = 46;
  EXPECT_EQ(listed(kCheckIn), 2);
  EXPECT_EQ(listed(kHoursAway), 1) << "0 is for those who play";
  played.wait(24 * 3600);
  EXPECT_EQ(listed(kCheckIn), 0) << "that was yesterday";
}

TEST(Guilds, SendTheirHerbsAfterWhoHasLeft) {
  PlayedWorld played;
  const peer::Hero& lead = played.role->heroes.front();
  played.role->state<peer::Trade>().herbs = {{lead.uid, lead.id, 1, played.world.now()}};
  played.wait(500);
  EXPECT_TRUE(isAway(played.world, *played.role, lead.uid));
  played.wait(200);
  EXPECT_FALSE(isAway(played.world, *played.role, lead.uid));
  EXPECT_GE(played.role->countOf(501), 2u);
}

TEST(Guilds, RefuseHerbTripsWithoutAGuildOnce) {
  PlayedWorld played;
  const peer::Body trip = peer::Body().u64(played.role->heroes.front().uid).u8(1);
  EXPECT_EQ(played.ask(24, 4, trip).size(), 1u) << "clients take a second refusal for that of another request";
}

// Nobody hears the call of an escort but who is made up, whoever plays meanwhile.
TEST(Guilds, HelpWithinAMinute) {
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
  EXPECT_NE(escorts.at(0).members[1].role, 0u);
}

// What items say of the guild's trade, some road brings.
TEST(Guilds, TradeInWhatIsSaidToComeFromIt) {
  const PlayedWorld played;
  const peer::Tables& tables = played.world.tables;
  for (const auto& [source, kind] : {std::pair{"押镖", peer::TradeKind::Escort}, {"采药", peer::TradeKind::Herbs}}) {
    std::set<int> brought;
    for (const peer::Row& road : tables["BusinessSkillMap"]) {
      if (road.text(peer::TradeMapColumn::Kinds).find(std::to_string(static_cast<int>(kind))) == std::string::npos) {
        continue;
      }
      for (const peer::Thing& thing :
           tripEarnings(played.world, kind, static_cast<uint8_t>(road.number(peer::TradeMapColumn::Id)))) {
        if (thing.kind == peer::Thing::Item) brought.insert(thing.id);
      }
    }
    for (const peer::Row& item : tables["ItemBaseData"]) {
      const bool isSaid = item.text(peer::ItemColumn::Sources).find(source) != std::string::npos;
      EXPECT_TRUE(!isSaid || brought.contains(item.number(peer::ItemColumn::Id)))
          << item.text(peer::ItemColumn::Name) << " from " << source;
    }
  }
}

// Each boss is one for a guild that has grown: a few days, and none recovers before he falls.
TEST(Guilds, BeatTheirBosses) {
  PlayedWorld played;
  peer::World& world = played.world;
  const int chapters = static_cast<int>(world.tables["SociatyCopy"].size());
  Guild& guild = addGuild(world, "听潮阁", played.role->id);
  for (int chapter = 1; chapter <= chapters; ++chapter) {
    constexpr size_t kForFriends = 3;
    constexpr int kRecoversAfter = 7;
    guild.level = 2 * chapter;
    while (guild.members.size() + kForFriends < guild.memberLimit(world)) {
      addBot(world, guild);
    }
    int days = 0;
    do {
      played.wait(24 * 3600);
      played.ask(21, 17);
      ++days;
    } while (guild.bosses[chapter - 1].life > 0 && days <= kRecoversAfter);
    EXPECT_GE(days, 3) << chapter;
    EXPECT_LE(days, kRecoversAfter - 1) << chapter;
  }
}

}  // namespace
