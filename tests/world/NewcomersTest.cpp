#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Body;
using peer::Role;
using peer::Thing;

class Newcomers : public testing::TestWithParam<int> {};

// As the guide has it: he puts on the sword, and goes to the first boss.
TEST_P(Newcomers, BeatTheFirstBossAndHearOfTheNextChapter) {
  constexpr int kTries = 100;
  PlayedWorld played(3, static_cast<uint8_t>(GetParam()));
  Role& role = *played.role;
  const peer::Equipment& sword = role.equipment.front();
  played.ask(4, 1, Body().u16(1).u16(1).u64(role.heroes.front().uid).u64(sword.uid));
  ASSERT_NE(sword.wearer, 0u);
  const auto begin = [&](int highestChapter) {
    role.level = 1;
    role.experience = 0;
    role.bossAttempts = 3;
    role.lastBattle = 0;
    role.chapter = 1;
    role.highestChapter = played.newestChapter = highestChapter;
  };
  const auto fightBoss = [&](int chapter) {
    played.ask(8, 1, Body().u16(static_cast<uint16_t>(chapter)).u16(1).u16(0));
  };
  int won = 0;
  for (int i = 0; i < kTries; ++i) {
    begin(1);
    fightBoss(1);
    won += played.newestChapter == 2;
    EXPECT_EQ(played.newestChapter, role.highestChapter);
    EXPECT_EQ(played.chapter, 1) << "he would lose in the next one";
  }
  EXPECT_GE(won, 90);

  // Beaten once, the boss is as strong as his chapter, and so is the next one: nobody is left among such enemies.
  for (const int chapter : {1, 2}) {
    begin(2);
    fightBoss(chapter);
    EXPECT_EQ(role.bossAttempts, 3u) << "lost";
    EXPECT_EQ(played.chapter, 1);
  }
}

TEST_P(Newcomers, WinMostOfTheirFirstBattles) {
  constexpr int kBattles = 200, kMost = 90;  // percent
  const PlayedWorld played(3, static_cast<uint8_t>(GetParam()));
  peer::Random random(1);
  int won = 0;
  for (int i = 0; i < kBattles; ++i) {
    const int mission = random.oneOf(missionsOf(played.world, 1));
    won += simulateFight(played.world, *played.role, {peer::Encounter::Story, 1, mission}, random).isWon();
  }
  EXPECT_GE(100 * won / kBattles, kMost);
}
// In plain clothes and with a friend, from the lowest level on that the battle page names.
TEST_P(Newcomers, WinHalfOfTheirBattlesInTheSecondChapter) {
  constexpr int kChapter = 2, kBelow = 2, kBattles = 200, kKinds = 10;
  PlayedWorld played(3, static_cast<uint8_t>(GetParam()));
  Role& role = *played.role;
  peer::Random random(1);
  role.level =
      static_cast<uint16_t>(played.world.tables["StoryBaseData"][kChapter].number(peer::StoryColumn::Level) - kBelow);
  role.heroes[1].position = 1;
  for (int kind = 1; kind <= kKinds; ++kind) {
    addEquipment(played.world, role, static_cast<uint16_t>(100 * kind + 1), random).wearer = role.heroes.front().uid;
  }
  int won = 0;
  for (int i = 0; i < kBattles; ++i) {
    const int mission = random.oneOf(missionsOf(played.world, kChapter));
    won += simulateFight(played.world, role, {peer::Encounter::Story, kChapter, mission}, random).isWon();
  }
  EXPECT_GE(100 * won / kBattles, 50);
}

// However often it is asked, as they grow and wear this and that.
TEST_P(Newcomers, AreLedOnlyWhereTheyWin) {
  constexpr int kNext = 2, kOutfits = 100, kBattles = 200, kKinds = 10;
  PlayedWorld played(3, static_cast<uint8_t>(GetParam()));
  Role& role = *played.role;
  role.heroes[1].position = 1;
  peer::Random random(1);
  int ledOn = 0;
  for (int outfit = 0; outfit < kOutfits; ++outfit) {
    role.level = static_cast<uint16_t>(5 + outfit % 6);
    role.equipment.clear();
    for (int kind = 1; kind <= kKinds; ++kind) {
      if (random.percentChance(70)) {
        addEquipment(played.world, role, static_cast<uint16_t>(100 * kind + 1), random).wearer = role.heroes[0].uid;
      }
    }
    if (!wouldWin(played.world, role, kNext)) continue;
    ++ledOn;
    int won = 0;
    for (int i = 0; i < kBattles; ++i) {
      const int mission = random.oneOf(missionsOf(played.world, kNext));
      won += simulateFight(played.world, role, {peer::Encounter::Story, kNext, mission}, random).isWon();
    }
    EXPECT_GE(100 * won / kBattles, 70) << role.level;
  }
  EXPECT_GT(ledOn, 0);
}

INSTANTIATE_TEST_SUITE_P(OfEachRace, Newcomers, testing::Values(1, 2, 3));

// Somebody who has grown strong is told so within the hour, however often he was beaten there.
TEST(Statistics, TellOfTheLastFights) {
  PlayedWorld played;
  played.role->level = 30;
  peer::ChapterRecord& record = played.role->chapters[1] = {.fights = 900, .wins = 90};
  for (int i = 0; i < 100; ++i) {
    played.world.skip(60'000);
    played.ask(8, 1, Body().u16(1).u16(0).u16(0));
  }
  EXPECT_GT(record.wins, 70 * record.fights / 100);
}

TEST(Recruiting, BringsStrongHeroesForIngots) {
  PlayedWorld played;
  Role& role = *played.role;
  role.ingots = 100'000;
  const size_t before = role.heroes.size();
  for (int i = 0; i < 5; ++i) {
    played.ask(12, 2, Body().u32(3));
  }
  ASSERT_EQ(role.heroes.size(), before + 50);
  for (size_t i = before; i < role.heroes.size(); ++i) {
    EXPECT_GE(played.row(role.heroes[i]).number(peer::HeroColumn::Quality), 4) << "stars";
  }
}

}  // namespace
