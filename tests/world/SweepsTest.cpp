#include <map>

#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Body;
using peer::Packet;
using peer::Reader;

class Sweeps : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr int kMission = 202, kCost = 5, kSecondsABattle = 180;
  static constexpr uint32_t kStamina = 100;

  Sweeps() {
    role->level = 13;
    role->stamina = kStamina;
    role->chapter = role->highestChapter = 3;
    role->chapters[2] = {.fights = 10, .wins = 7};
    role->chapters[3] = {.fights = 4, .wins = 1};
  }
  std::vector<Packet> start(uint16_t battles = 10) { return ask(8, 7, Body().u16(kMission).u16(battles)); }
  static Reader find(const std::vector<Packet>& packets, uint8_t main, uint8_t sub) {
    for (const Packet& packet : packets) {
      if (packet.main == main && packet.sub == sub) return Reader(packet.body);
    }
    ADD_FAILURE() << "no " << int{main} << '/' << int{sub};
    return Reader("");
  }
};

TEST_F(Sweeps, TakeStaminaThatComesBack) {
  start();
  EXPECT_EQ(role->stamina, kStamina - 10 * kCost);
  wait(1);  // from now on some of it lacks
  told();
  wait(3 * 240);
  const std::vector<Packet> packets = told();
  EXPECT_EQ(find(packets, 2, 21).u8(), 3);
  EXPECT_EQ(role->stamina, kStamina - 10 * kCost + 3);
  wait(24 * 3600);
  EXPECT_EQ(role->stamina, 110u) << "as much as the level holds";
}

TEST_F(Sweeps, AreOpenWhereOnlyTheBossWasBeaten) {
  role->chapters.erase(2);
  start(9);  // of the ten of a day
  EXPECT_EQ(role->stamina, kStamina - 9 * kCost);
  wait(9 * kSecondsABattle);
  ask(8, 8);
  EXPECT_FALSE(role->chapters.contains(2)) << "else the battles would never go there by themselves";
  const uint32_t stamina = role->stamina;
  start(1);
  EXPECT_EQ(role->stamina, stamina - kCost) << "and again";
}

TEST_F(Sweeps, BossesMoveNobodyFromWhereHeHasGone) {
  role->level = 100;
  role->chapters.erase(2);  // of which only the boss was beaten
  for (const auto& [boss, here] : {std::pair{1, 3}, {2, 1}, {3, 1}}) {
    role->bossAttempts = 3;
    role->lastBattle = 0;
    role->chapter = here;
    ask(8, 1, Body().u16(static_cast<uint16_t>(boss)).u16(1).u16(0));
    EXPECT_EQ(role->bossAttempts, 2u) << "beaten";
    EXPECT_EQ(chapter, here) << "where they go on";
  }
  EXPECT_EQ(newestChapter, 4);
  const int64_t fights = role->chapters[3].fights;
  role->lastBattle = 0;
  role->chapter = 3;
  ask(8, 1, Body().u16(3).u16(1).u16(0));
  EXPECT_EQ(role->chapters[3].fights, fights) << "the statistics are those of the battles that go on";
}

// Clients whose battle is late ask again, before they know that it has led on.
TEST_F(Sweeps, BattlesLeadOnWhoeverHasNotChosenAndNobodyBack) {
  role->level = 100;
  role->lastBattle = 0;
  role->chapter = 1;
  role->highestChapter = 3;
  role->chapters.clear();
  const auto goesOn = [&](uint16_t from = 1) {
    ask(8, 1, Body().u16(from).u16(0).u16(0));
    return chapter;
  };
  EXPECT_EQ(goesOn(), 2);
  wait(6);
  EXPECT_EQ(goesOn(), 2);
  wait(7);
  EXPECT_EQ(goesOn(), 1) << "he has seen it, and wants to go back";
  for (int i = 0; i < 5; ++i) {
    wait(60);
    EXPECT_EQ(goesOn(), 1) << "where he stays";
  }
  wait(60);
  EXPECT_EQ(goesOn(3), 3);
  role->bossAttempts = 1;
  wait(60);
  ask(8, 1, Body().u16(3).u16(1).u16(0));
  EXPECT_EQ(chapter, 4) << "which wasn't open when he chose";
}

// Long before the next battle only two kinds of players ask for the chapter where they are: who has chosen to stay, and
// who has lost the last one with the connection.
TEST_F(Sweeps, BattlesLeadNobodyOnWhoStays) {
  role->level = 100;
  const peer::Body second = Body().u16(2).u16(0).u16(0);
  for (const bool isLost : {false, true}) {
    role->state<peer::BattleRules>() = {};
    role->chapter = 2;
    role->chapters[3] = {.fights = 1};
    wait(60);
    ask(8, 1, second);
    role->chapters.erase(3);
    if (isLost) logOut(), logIn();
    wait(13);
    ask(8, 1, second);
    wait(60);
    ask(8, 1, second);
    EXPECT_EQ(chapter, isLost ? 3 : 2);
  }
}

TEST_F(Sweeps, GiveBackWhatWasNotFought) {
  start();
  world.skip(1000 * (3 * kSecondsABattle + 20));
  const std::vector<Packet> packets = ask(8, 8);
  EXPECT_EQ(role->stamina, kStamina - 3 * kCost);
  Reader result = find(packets, 8, 8);
  const uint32_t experience = result.u32();
  result.raw(8);
  EXPECT_EQ(result.u32(), 3u) << "battles";
  // Worth what somebody who watches wins in that time; twice as much on the first day.
  const auto each =
      static_cast<uint32_t>(world.tables["MissionBaseData"][kMission].number(peer::MissionColumn::Experience));
  EXPECT_EQ(experience, 2 * each * 3 * (kSecondsABattle / battleInterval(world, 2)));
}

TEST_F(Sweeps, AreReportedAsBattlesOfTheirChapter) {
  start();
  world.skip(1000 * 10 * kSecondsABattle);
  const std::vector<Packet> packets = ask(8, 8);
  std::vector<int> chapters;  // around the result
  for (const Packet& packet : packets) {
    if (packet.main == 2 && packet.sub == 11) chapters.push_back(Reader(packet.body).u16());
    if (packet.main == 8 && packet.sub == 8) chapters.push_back(0);
  }
  EXPECT_EQ(chapters, (std::vector{2, 0, 2, 3}));
  EXPECT_EQ(role->chapter, 3);
  EXPECT_EQ(role->chapters[2].fights, 10);
}

// Clients sweep no chapter in which they know of no victory.
TEST_F(Sweeps, ThatEndAtOnceLeaveTheirChapterAsItWas) {
  role->chapters[2] = {.fights = 1077, .wins = 1023};  // as a night leaves it
  start();
  std::map<int, int> winRates;
  for (const Packet& packet : ask(8, 8)) {
    if (packet.main != 2 || packet.sub != 11) continue;
    Reader chapter(packet.body);
    const int id = chapter.u16();
    chapter.raw(8);
    winRates[id] = chapter.u16();
  }
  EXPECT_EQ(winRates[2], 95) << "not 94";
  EXPECT_EQ(winRates[3], 25);
}

TEST_F(Sweeps, AreCountedByTheDay) {
  role->vip = 6;  // whose sweeps end at once
  role->stamina = 1000;
  constexpr auto kStarts = peer::Refusal{};
  const auto refusal = [&](uint16_t battles) {
    const std::vector<Packet> packets = start(battles);
    return packets.back().sub == 7 ? kStarts : static_cast<peer::Refusal>(find(packets, 2, 1).i32());
  };
  EXPECT_EQ(refusal(6), kStarts);
  ask(8, 8);
  EXPECT_EQ(refusal(5), peer::Refusal::TooFewAttemptsLeft) << "ten a day";
  role->vip = 0;
  EXPECT_EQ(refusal(4), kStarts);
  ask(8, 8);
  EXPECT_EQ(refusal(4), kStarts) << "what was not fought counts for nothing";
  ask(8, 8);
  wait(24 * 3600);
  EXPECT_EQ(refusal(10), kStarts);
  wait(3600);
  ask(8, 8);
  EXPECT_EQ(refusal(1), peer::Refusal::DoneForToday);
}

TEST_F(Sweeps, LeaveTheBestPiecesToANearlyFullBag) {
  std::vector<uint16_t> pieces;  // of growing quality
  for (int quality = 1; quality <= 5; ++quality) {
    const auto piece = std::ranges::find(world.tables["EquipBaseData"], quality, [](const peer::Row& row) {
      return row.number(peer::EquipmentColumn::Quality);
    });
    pieces.push_back(static_cast<uint16_t>(piece->number(peer::EquipmentColumn::Id)));
  }
  while (role->freeEquipmentSlots() > 2) {
    give(world, *role, {peer::Thing::Equipment, pieces.front(), 1});
  }
  peer::MissionRewards rewards{.pendingPieces = {pieces[0], pieces[3], pieces[1], pieces[4], pieces[2]}};
  grantRewards(world, *role, rewards);
  EXPECT_EQ(role->freeEquipmentSlots(), 0u);
  ASSERT_EQ(rewards.things.size(), 2u);
  EXPECT_EQ(rewards.things[0].thing.id, pieces[4]);
  EXPECT_EQ(rewards.things[1].thing.id, pieces[3]);
  EXPECT_GT(rewards.silver, 0u) << "for the others";
}

// Clients list the items and heroes of the last message about finds.
TEST_F(Sweeps, TellAllItemsAndHeroesOfANightAtOnce) {
  std::map<uint64_t, uint32_t> before, listed;
  const size_t heroesBefore = role->heroes.size();
  size_t heroes = 0;
  for (const peer::Item& item : role->items) {
    before[item.uid] = item.count;
  }
  role->chapter = 1;
  role->chapters[1] = {.fights = 10, .wins = 10};
  role->bagExpansions = 20;
  role->lastBattle = world.now();
  logOut();
  world.skip(12 * 3600 * 1000);
  logIn();
  for (const Packet& packet : told()) {
    if (packet.main != 2 || packet.sub != 16) continue;
    listed.clear();
    Reader finds(packet.body);
    for (int items = finds.u16(); items > 0; --items) {
      finds.u16();
      const uint32_t count = finds.u32();
      finds.u8();
      listed[finds.u64()] += count;
    }
    constexpr size_t kPiece = 35, kSkill = 15;
    finds.raw(kPiece * finds.u16());
    finds.raw(kSkill * finds.u16());
    heroes = finds.u16();
  }
  EXPECT_FALSE(listed.empty());
  EXPECT_GT(heroes, 0u);
  EXPECT_EQ(heroes, role->heroes.size() - heroesBefore);
  for (const peer::Item& item : role->items) {
    if (item.count <= before[item.uid]) continue;
    EXPECT_GE(listed[item.uid], item.count - before[item.uid]) << item.id;
  }
}

TEST_F(Sweeps, FindNoStaminaOfTheHoursWhenNoneLacked) {
  role->stamina = 60;
  wait(1);
  role->stamina = 150;  // a drink
  wait(10 * 3600);
  role->stamina = 60;
  wait(1);
  EXPECT_EQ(role->stamina, 60u);
}

// Up to an hour without a word.
TEST_F(Sweeps, PayForEveryAbsence) {
  for (const int minutes : {2, 30, 90}) {
    SCOPED_TRACE(minutes);
    role->chapter = 1;
    role->chapters[1] = {.fights = 1, .wins = 1};
    role->lastBattle = world.now();
    const auto before = std::pair(role->level, role->experience);
    logOut();
    world.skip(minutes * 60 * 1000);
    logIn();
    EXPECT_EQ(std::pair(role->level, role->experience) > before, minutes > 2) << "no battle is over that soon";
    const std::vector<Packet> packets = told();
    const auto isResult = [](const Packet& packet) { return packet.main == 8 && packet.sub == 8; };
    EXPECT_EQ(std::ranges::any_of(packets, isResult), minutes > 60);
  }
}

// Of the second chapter only the boss was beaten, and the third is new, was lost, or was won by luck.
TEST_F(Sweeps, TheNightIsSpentWhereThePlayerHasChosen) {
  struct Choice {
    uint16_t level;
    int chosen, spent, lost = 0, won = 0;
  };
  for (const auto& [level, chosen, spent, lost, won] : {Choice{60, 3, 3},
                                                        {60, 2, 2},
                                                        {60, 1, 1},
                                                        {54, 3, 3},  // which pays nearly twice as much as the second
                                                        {40, 3, 2},
                                                        {3, 3, 1},
                                                        {60, 3, 3, 1},
                                                        {3, 3, 1, 1},
                                                        {3, 3, 1, 0, 1}}) {
    SCOPED_TRACE(std::to_string(level) + ", lost: " + std::to_string(lost) + ", won: " + std::to_string(won));
    role->level = level;
    role->chapters = {{1, {.fights = 10, .wins = 10}}};
    if (lost + won > 0) role->chapters[chosen] = {.fights = lost + won, .wins = won};
    role->chapter = chosen == 3 ? 1 : 3;
    role->lastBattle = world.now();
    ask(8, 1, Body().u16(static_cast<uint16_t>(chosen)).u16(0).u16(0));
    ASSERT_EQ(role->chapter, chosen);
    const uint32_t before = role->silver;
    logOut();
    world.skip(12 * 3600 * 1000);
    logIn();
    EXPECT_GT(role->silver, before);
    int last = 0;
    for (const Packet& packet : told()) {
      if (packet.main == 2 && packet.sub == 11) last = Reader(packet.body).u16();
      if (packet.main == 8 && packet.sub == 8) break;
    }
    EXPECT_EQ(last, spent);
  }
}

// They would keep the battles from going there.
TEST_F(Sweeps, RecordsWithoutABattleAreForgotten) {
  world.roles.change(*role, nlohmann::json::parse(R"({"chapters": [[2, {"fights": 9}], [3, {"fights": 0}]]})"));
  EXPECT_TRUE(role->chapters.contains(2));
  EXPECT_FALSE(role->chapters.contains(3));
}

// Finds were not counted from the beginning.
TEST_F(Sweeps, OldRecordsTellOfTheFindsSince) {
  for (const char* record : {R"({"fights": 80, "wins": 80})", R"({"fights": 80, "wins": 80, "pieces": 0})"}) {
    const auto past = nlohmann::json::parse(record);
    world.roles.change(*role, {{"chapters", nlohmann::json::array({nlohmann::json::array({3, past})})}});
    role->chapters[3].fights += 10;
    role->chapters[3].pieces += 500;
    logOut();
    told();
    logIn();
    const std::vector<Packet> packets = told();
    Reader chapter = find(packets, 2, 11);
    chapter.raw(12);
    EXPECT_EQ(chapter.u16(), 5000) << "in ten thousand battles";
  }
}

TEST_F(Sweeps, OneLostFightSpoilsNoNight) {
  role->chapter = 1;
  role->chapters[1] = {.fights = 1, .wins = 0};
  role->lastBattle = world.now();
  const uint32_t before = role->silver;
  logOut();
  world.skip(12 * 3600 * 1000);
  logIn();
  const int aVictory =
      world.tables["MissionBaseData"][missionsOf(world, 1).front()].number(peer::MissionColumn::Silver);
  EXPECT_GT(role->silver, before + 100 * static_cast<uint32_t>(aVictory));
  EXPECT_EQ(role->chapters[1].wins, role->chapters[1].fights) << "else nobody would be told that the boss would fall";
}

// The heroes had opened a chapter just before, whose battles take longer.
TEST_F(Sweeps, TheNextBattleBeginsRightAfterTheNight) {
  role->chapter = role->highestChapter = 4;
  role->lastBattle = world.now();
  logOut();
  world.skip(2 * 3600 * 1000);
  logIn();
  EXPECT_EQ(ask(8, 1, Body().u16(4).u16(0).u16(0)).front().main, 8);
}

}  // namespace
