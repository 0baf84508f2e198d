#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Role;
using peer::Thing;

// New players of each character class.
class Newcomers : public testing::TestWithParam<int> {
 protected:
  // Returns the percentage of idle battles in a chapter that the player wins.
  int winRate(int chapter) {
    constexpr int kBattles = 200;
    int won = 0;
    for (int i = 0; i < kBattles; ++i) {
      const int mission = random_.oneOf(missionsOf(played_.world, chapter));
      const peer::Encounter battle{.kind = peer::Encounter::Story, .place = chapter, .mission = mission};
      if (simulateFight(played_.world, role_, battle, random_).isWon()) ++won;
    }
    return 100 * won / kBattles;
  }

  static constexpr int kKinds = 10;  // number of kinds of equipment
  // Gives the lead hero a piece of equipment of this kind, with the lowest quality.
  void putOnPlainPiece(int kind) {
    const auto pieceId = static_cast<uint16_t>(100 * kind + 1);
    addEquipment(played_.world, role_, pieceId, random_).wearer = role_.heroes.front().uid;
  }

  static constexpr uint64_t kSeed = 3;
  PlayedWorld played_{kSeed, static_cast<uint8_t>(GetParam())};
  Role& role_ = *played_.role;
  peer::Random random_{1};
};

// The player follows the beginner's guide: his lead hero puts the sword on, and fights the first boss.
TEST_P(Newcomers, FirstBossIsEasyOnlyUntilHeIsBeaten) {
  constexpr int kFights = 100, kFewestVictories = 90;
  const peer::Equipment& sword = role_.equipment.front();
  played_.request(PutOnOrTakeOff, putOn(Weapon, sword.uid, role_.heroes.front().uid));
  ASSERT_NE(sword.wearer, 0u);
  // Makes the player a newcomer again, except that he has opened these chapters.
  const auto startAgain = [&](int highestChapter) {
    role_.level = 1;
    role_.experience = 0;
    role_.bossAttempts = 3;
    role_.lastBattle = 0;
    role_.chapter = 1;
    role_.highestChapter = highestChapter;
    played_.newestChapter = highestChapter;
  };

  int won = 0;
  for (int i = 0; i < kFights; ++i) {
    startAgain(1);
    played_.fightChapterBoss(1);
    if (played_.newestChapter == 2) ++won;
    EXPECT_EQ(played_.newestChapter, role_.highestChapter) << "The client must receive each new chapter.";
    EXPECT_EQ(played_.chapter, 1) << "The idle battles stay here, because the player would lose in the next chapter.";
  }
  EXPECT_GE(won, kFewestVictories) << "A newcomer must nearly always beat the first boss.";

  // After the first victory, this boss is as strong as the other monsters of his chapter. The next boss is always too
  // strong for a newcomer.
  for (const int chapter : {1, 2}) {
    startAgain(2);
    played_.fightChapterBoss(chapter);
    EXPECT_EQ(role_.bossAttempts, 3u) << "A defeat costs no attempt.";
    EXPECT_EQ(played_.chapter, 1);
  }
}

TEST_P(Newcomers, MostBattlesInTheFirstChapterAreWon) {
  constexpr int kChapter = 1;
  EXPECT_GE(winRate(kChapter), 90);
}

// In this test, the player has a partner and plain equipment. His level is two below the one that the map shows.
TEST_P(Newcomers, AtLeastHalfOfTheBattlesInTheSecondChapterAreWon) {
  constexpr int kChapter = 2, kLevelsBelow = 2;
  const int chapterLevel = played_.world.tables["StoryBaseData"][kChapter].number(peer::StoryColumn::Level);
  role_.level = static_cast<uint16_t>(chapterLevel - kLevelsBelow);
  role_.heroes[1].position = 1;
  for (int kind = 1; kind <= kKinds; ++kind) {
    putOnPlainPiece(kind);
  }
  EXPECT_GE(winRate(kChapter), 50);
}

// Idle battles only move on to the next chapter if wouldWin() is true. The test compares its forecast with the real
// rate of victories, for many levels and sets of equipment.
TEST_P(Newcomers, IdleBattlesMoveOnOnlyIfThePlayerWouldWin) {
  constexpr int kNextChapter = 2, kOutfits = 100, kLowestLevel = 5, kLevels = 6;
  constexpr int kChanceOfPiece = 70;  // percent, for each kind of equipment
  role_.heroes[1].position = 1;
  int movedOn = 0;
  for (int outfit = 0; outfit < kOutfits; ++outfit) {
    role_.level = static_cast<uint16_t>(kLowestLevel + outfit % kLevels);
    role_.equipment.clear();
    for (int kind = 1; kind <= kKinds; ++kind) {
      if (random_.percentChance(kChanceOfPiece)) putOnPlainPiece(kind);
    }
    if (!wouldWin(played_.world, role_, kNextChapter)) continue;
    ++movedOn;
    EXPECT_GE(winRate(kNextChapter), 70) << "The forecast was too good for a player of level " << role_.level << ".";
  }
  EXPECT_GT(movedOn, 0) << "Some outfits must be good enough for the next chapter.";
}

INSTANTIATE_TEST_SUITE_P(OfEachCharacterClass, Newcomers, testing::Values(1, 2, 3));

// Clients show the player how often he wins in a chapter. In this test, he has lost most battles, but is strong now.
TEST(ChapterStatistics, RecentFightsCountMoreThanOldDefeats) {
  constexpr int64_t kMinute = 60'000;  // milliseconds
  PlayedWorld played;
  played.role->level = 30;
  peer::ChapterRecord& record = played.role->chapters[1];
  record = {.fights = 900, .wins = 90};
  for (int i = 0; i < 100; ++i) {
    played.world.skip(kMinute);
    played.fightInChapter(1);
  }
  const int64_t seventyPercent = 70 * record.fights / 100;
  EXPECT_GT(record.wins, seventyPercent) << "The player has won all recent battles.";
}

TEST(Recruiting, DrawsForIngotsBringStrongHeroes) {
  constexpr int kLowestQuality = 4;  // shown as stars
  PlayedWorld played;
  Role& role = *played.role;
  role.ingots = 100'000;
  const size_t heroesBefore = role.heroes.size();
  constexpr size_t kDraws = 5, kHeroesPerDraw = 10;
  for (size_t i = 0; i < kDraws; ++i) {
    played.requestDraw(DrawKind::TenForIngots);
  }
  ASSERT_EQ(role.heroes.size(), heroesBefore + kDraws * kHeroesPerDraw);
  for (size_t i = heroesBefore; i < role.heroes.size(); ++i) {
    EXPECT_GE(played.row(role.heroes[i]).number(peer::HeroColumn::Quality), kLowestQuality);
  }
}

}  // namespace
