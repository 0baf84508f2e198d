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
  int percentWon(int chapter) {
    constexpr int kBattles = 200;
    int won = 0;
    for (int i = 0; i < kBattles; ++i) {
      const int mission = random_.oneOf(missionsOf(played_.world, chapter));
      const peer::Encounter battle{.kind = peer::Encounter::Story, .place = chapter, .mission = mission};
      if (simulateFight(played_.world, role_, battle, random_).isWon()) ++won;
    }
    return 100 * won / kBattles;
  }

  static constexpr int kKindsOfEquipment = 10;
  // Gives the lead hero a piece of equipment of this kind, with the lowest quality.
  void putOnPlainPiece(int kind) {
    const auto pieceId = static_cast<uint16_t>(100 * kind + 1);
    addEquipment(played_.world, role_, pieceId, random_).wearer = role_.heroes.front().uid;
  }

  void putPartnerIntoLineup() { role_.heroes[1].position = 1; }

  // Gives the player a partner, another level from 5 to 10, and plain pieces of most kinds of equipment.
  void turnIntoAnotherPlayer() {
    constexpr uint16_t kLowestLevel = 5, kHighestLevel = 10;
    constexpr int kChanceOfPiece = 70;  // percent, for each kind
    const bool isNextLevelAllowed = role_.level >= kLowestLevel && role_.level < kHighestLevel;
    role_.level = isNextLevelAllowed ? static_cast<uint16_t>(role_.level + 1) : kLowestLevel;
    putPartnerIntoLineup();
    role_.equipment.clear();
    for (int kind = 1; kind <= kKindsOfEquipment; ++kind) {
      if (random_.percentChance(kChanceOfPiece)) putOnPlainPiece(kind);
    }
  }

  // The beginner's guide leads new players to their sword, and then to the first boss.
  void putOnSword() {
    const peer::Equipment& sword = role_.equipment.front();
    played_.request(PutOnOrTakeOff, putOn(Weapon, sword.uid, role_.heroes.front().uid));
    ASSERT_NE(sword.wearer, 0u);
  }
  struct Progress {
    int bossesBeaten;
  };
  // Makes the player a newcomer again, who has only beaten some bosses.
  void startAgain(Progress progress) {
    role_.level = 1;
    role_.experience = 0;
    role_.bossAttempts = 3;
    role_.lastBattle = 0;
    role_.chapter = 1;
    role_.highestChapter = 1 + progress.bossesBeaten;
    played_.newestChapter = role_.highestChapter;
  }
  // Lets the player fight the boss of a chapter, and returns whether he wins. Only a victory uses up an attempt.
  bool beatsBoss(int chapter) {
    const uint32_t attemptsBefore = role_.bossAttempts;
    played_.fightChapterBoss(chapter);
    return role_.bossAttempts < attemptsBefore;
  }
  // Lets a newcomer fight the first boss until he wins. Nearly always, one fight is enough.
  void beatFirstBoss() {
    constexpr int kMostFights = 10;
    for (int i = 0; i < kMostFights; ++i) {
      startAgain({.bossesBeaten = 0});
      if (beatsBoss(1)) return;
    }
    ADD_FAILURE() << "The first boss is too strong.";
  }

  static constexpr uint64_t kSeed = 3;
  PlayedWorld played_{kSeed, static_cast<uint8_t>(GetParam())};
  Role& role_ = *played_.role;
  peer::Random random_{1};
};

// Until the player has beaten him, the first boss has only 4 percent of his strength.
TEST_P(Newcomers, FirstBossIsEasyOnlyUntilHeIsBeaten) {
  putOnSword();
  int victories = 0;
  for (int i = 0; i < 100; ++i) {
    startAgain({.bossesBeaten = 0});
    if (beatsBoss(1)) ++victories;
  }
  EXPECT_GE(victories, 90) << "A newcomer must nearly always beat the first boss.";

  startAgain({.bossesBeaten = 1});
  EXPECT_FALSE(beatsBoss(1)) << "After the first victory, the boss has his full strength, so a newcomer can't win.";
}

TEST_P(Newcomers, SecondBossIsTooStrong) {
  putOnSword();
  startAgain({.bossesBeaten = 1});
  EXPECT_FALSE(beatsBoss(2)) << "A newcomer must first reach higher levels.";
}

TEST_P(Newcomers, VictoryOverTheFirstBossOpensAChapterWithoutMovingTheIdleBattles) {
  putOnSword();
  beatFirstBoss();
  EXPECT_EQ(role_.highestChapter, 2);
  EXPECT_EQ(played_.shownHighestChapter(), 2) << "The client must receive the new chapter.";
  EXPECT_EQ(played_.shownIdleChapter(), 1) << "The player would lose idle battles in the second chapter.";
}

TEST_P(Newcomers, MostBattlesInTheFirstChapterAreWon) {
  constexpr int kChapter = 1;
  EXPECT_GE(percentWon(kChapter), 90);
}

// After a victory over the first boss, players can fight in the second chapter before they have the level that the map
// shows for it. This player is two levels below it. He has a partner and plain equipment.
TEST_P(Newcomers, AtLeastHalfOfTheBattlesInTheSecondChapterAreWon) {
  constexpr int kChapter = 2, kLevelsBelow = 2;
  const int chapterLevel = played_.world.tables["StoryBaseData"][kChapter].number(peer::StoryColumn::Level);
  role_.level = static_cast<uint16_t>(chapterLevel - kLevelsBelow);
  putPartnerIntoLineup();
  for (int kind = 1; kind <= kKindsOfEquipment; ++kind) {
    putOnPlainPiece(kind);
  }
  EXPECT_GE(percentWon(kChapter), 50);
}

// The function wouldWin() forecasts whether a player wins at least 80 percent of the battles in a chapter. Only then do
// his idle battles move on to it.
TEST_P(Newcomers, PlayersReallyWinInTheNextChapterIfThisIsForecast) {
  constexpr int kNextChapter = 2;
  constexpr int kForecast = 80, kTolerance = 10;  // percent
  int playersForecastToWin = 0;
  for (int i = 0; i < 100; ++i) {
    turnIntoAnotherPlayer();  // a player of level 5 to 10 with random equipment
    if (!wouldWin(played_.world, role_, kNextChapter)) continue;
    ++playersForecastToWin;
    EXPECT_GE(percentWon(kNextChapter), kForecast - kTolerance) << "at level " << role_.level;
  }
  EXPECT_GT(playersForecastToWin, 0) << "Some players must be strong enough for the next chapter.";
}

INSTANTIATE_TEST_SUITE_P(OfEachCharacterClass, Newcomers, testing::Values(1, 2, 3));

// Clients show the player how often he wins in a chapter. This number should show his present strength, so the server
// lets old battles count less and less. In this test, the player has won only a tenth of his old battles, but wins the
// last hundred.
TEST(ChapterStatistics, RecentVictoriesCountMoreThanOldDefeats) {
  constexpr int64_t kMinute = 60'000;  // milliseconds
  PlayedWorld played;
  played.role->level = 30;  // strong enough to win all battles now
  peer::ChapterRecord& record = played.role->chapters[1];
  record = {.fights = 1000, .wins = 100};
  for (int i = 0; i < 100; ++i) {
    played.world.skip(kMinute);
    played.fightInChapter(1);
  }
  const double percentWon = 100.0 * static_cast<double>(record.wins) / static_cast<double>(record.fights);
  EXPECT_GT(percentWon, 70) << "The number must have risen by two thirds of the way from 10 to 100 percent.";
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
