#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Hero;
using peer::Role;
using peer::Row;

// Compares three players who differ only in their character class. They have the same partners and equipment, and the
// skills that the game teaches their lead heroes. The tests' parameter is the level of the players.
class CharacterClasses : public testing::TestWithParam<int>, protected PlayedWorld {
 protected:
  // Players of this level have gems in all their pieces. Those of the other levels have none.
  static constexpr int kLevelWithGems = 30;

  CharacterClasses() {
    for (const uint8_t characterClass : {1, 2, 3}) {
      players_.push_back(
          &makeRole(world, "class" + std::to_string(characterClass), {.name = "Somebody", .race = characterClass}));
      prepare(*players_.back());
    }
  }

  // Returns the percentage of fights that the first player wins. In half of the fights, his team has the first slots,
  // and in the others the second player's team.
  double winRate(const Role& firstPlayer, const Role& secondPlayer) {
    constexpr int kPairsOfFights = 2000;  // with fewer ones, chance could change the result by three percent
    constexpr int kFirstSlotOfSecondTeam = 8;
    const auto firstTeam = lineup(world, firstPlayer);
    auto secondTeam = lineup(world, secondPlayer);
    for (peer::Fighter& fighter : secondTeam) {
      fighter.slot += kFirstSlotOfSecondTeam;
    }
    // Copies the teams, because a fight changes them.
    const auto firstTeamWins = [&](std::vector<peer::Fighter> team, std::vector<peer::Fighter> opponents) {
      return peer::fight(team, opponents, world.tables, world.random).stars > 0;
    };
    int won = 0;
    for (int i = 0; i < kPairsOfFights; ++i) {
      if (firstTeamWins(firstTeam, secondTeam)) ++won;
      if (!firstTeamWins(secondTeam, firstTeam)) ++won;
    }
    return 100.0 * won / (2 * kPairsOfFights);
  }

  // Returns the last boss of the story whose level is at most one above this player level.
  peer::Encounter bossForLevel(int playerLevel) const {
    peer::Encounter boss{.kind = peer::Encounter::StoryBoss};
    for (const Row& chapter : world.tables["StoryBaseData"]) {
      const int mission = chapter.number(peer::StoryColumn::BossMission);
      const int monster = missionRow(mission).number(peer::MissionColumn::Monsters);
      if (world.tables["MonsterBaseData"][monster].number(peer::MonsterColumn::Level) > playerLevel + 1) break;
      boss.place = chapter.number(peer::StoryColumn::Id);
      boss.mission = mission;
    }
    return boss;
  }

  std::vector<Role*> players_;

 private:
  void prepare(Role& player) {
    player.level = static_cast<uint16_t>(GetParam());
    callAreas(&peer::Area::onRoleCreated, world, player);  // teaches the lead hero his skills
    int16_t slot = 0;
    for (Hero& hero : player.heroes) {
      const bool isOpen = row(hero).number(peer::HeroColumn::OpenLevel) <= player.level;
      const bool canJoin = isOpen && slot < openLineupSlots(world, player.level);
      hero.position = canJoin ? slot : Hero::kOutsideLineup;
      if (canJoin) ++slot;
    }
    player.equipment.clear();
    for (const Hero* hero : lineupHeroes(player)) {
      for (int kind = 1; kind <= wearableKinds(*hero); ++kind) {
        putOnBestPiece(player, *hero, kind);
      }
    }
  }
  // Gives a hero the best piece of a kind that the player's level allows and that every character class can wear.
  void putOnBestPiece(Role& player, const Hero& hero, int kind) {
    constexpr int kAnyClass = 4;
    const auto qualityOf = [](const Row& piece) { return piece.number(peer::EquipmentColumn::Quality); };
    const Row* best = nullptr;
    for (const Row& piece : world.tables["EquipBaseData"]) {
      const bool fits = piece.number(peer::EquipmentColumn::Type) == kind &&
                        piece.number(peer::EquipmentColumn::RaceLimit) == kAnyClass &&
                        piece.number(peer::EquipmentColumn::LevelLimit) <= player.level;
      if (!fits) continue;
      if (!best || qualityOf(piece) > qualityOf(*best)) best = &piece;
    }
    if (!best) return;
    peer::Equipment& piece =
        addEquipment(world, player, static_cast<uint16_t>(best->number(peer::EquipmentColumn::Id)), world.random);
    piece.wearer = hero.uid;
    piece.stats.fill(peer::highestStat(*best) / 2);
    piece.enhancement = static_cast<uint16_t>(player.level / 10);
    if (player.level == kLevelWithGems) piece.gems = {702, 722, 732};  // item ids
    setMainValues(world, piece);
  }
};

TEST_P(CharacterClasses, PlayersOfAllClassesAreEquallyStrong) {
  constexpr double kHalf = 50, kLargestDeviation = 6;  // percent
  for (const auto& [first, second] : {std::pair<size_t, size_t>{1, 2}, {1, 3}, {2, 3}}) {
    const double percentWon = winRate(*players_[first - 1], *players_[second - 1]);
    EXPECT_GE(percentWon, kHalf - kLargestDeviation) << "Class " << first << " is too weak against class " << second;
    EXPECT_LE(percentWon, kHalf + kLargestDeviation) << "Class " << first << " is too strong against class " << second;
  }
}

TEST_P(CharacterClasses, PlayersOfAllClassesBeatABossAboutEquallyOften) {
  constexpr int kFights = 1000, kLargestDifference = 90;
  const int playerLevel = GetParam();
  const peer::Encounter boss = bossForLevel(playerLevel);
  std::vector<int> victoriesOfClasses;
  for (const Role* player : players_) {
    int victories = 0;
    for (int i = 0; i < kFights; ++i) {
      if (simulateFight(world, *player, boss, world.random).isWon()) ++victories;
    }
    victoriesOfClasses.push_back(victories);
  }
  const auto [fewest, most] = std::ranges::minmax(victoriesOfClasses);
  EXPECT_LE(most - fewest, kLargestDifference)
      << "victories of each class in " << kFights << " fights: " << testing::PrintToString(victoriesOfClasses);
}
INSTANTIATE_TEST_SUITE_P(AtLevel, CharacterClasses, testing::Values(12, 24, 30, 40, 60, 100));

}  // namespace
