#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"

namespace {

using peer::Hero;
using peer::Role;
using peer::Row;

// Three players who differ by their race only: the same partners and clothes, and what the game teaches their heroes.
class Races : public testing::TestWithParam<int>, protected PlayedWorld {
 protected:
  static constexpr int kWithGems = 30;  // at this level, in every piece

  Races() {
    for (const uint8_t race : {1, 2, 3}) {
      players_.push_back(&makeRole(world, "race" + std::to_string(race), {.name = "Somebody", .race = race}));
      grow(*players_.back());
    }
  }

  // In percent. Each begins half of the fights.
  double wins(const Role& own, const Role& other) {
    constexpr int kFights = 2000;  // with fewer, luck alone is worth three percent
    const auto ours = lineup(world, own);
    auto theirs = lineup(world, other);
    for (peer::Fighter& fighter : theirs) {
      fighter.slot += 8;
    }
    int won = 0;
    for (int i = 0; i < kFights; ++i) {
      auto first = ours, second = theirs;
      won += peer::fight(first, second, world.tables, world.random).stars > 0;
      first = ours, second = theirs;
      won += peer::fight(second, first, world.tables, world.random).stars == 0;
    }
    return 50.0 * won / kFights;
  }

  std::vector<Role*> players_;

 private:
  void grow(Role& player) {
    player.level = static_cast<uint16_t>(GetParam());
    callAreas(&peer::Area::onRoleCreated, world, player);  // the lead hero learns
    int16_t place = 0;
    for (Hero& hero : player.heroes) {
      const bool fits =
          row(hero).number(peer::HeroColumn::OpenLevel) <= player.level && place < openLineupSlots(world, player.level);
      hero.position = fits ? place++ : Hero::kOutsideLineup;
    }
    player.equipment.clear();
    for (const Hero* hero : lineupHeroes(player)) {
      for (int kind = 1; kind <= wearableKinds(*hero); ++kind) {
        dress(player, *hero, kind);
      }
    }
  }
  // The best that the level allows.
  void dress(Role& player, const Hero& hero, int kind) {
    constexpr int kAnyRace = 4;
    const Row* best = nullptr;
    for (const Row& piece : world.tables["EquipBaseData"]) {
      const bool fits = piece.number(peer::EquipmentColumn::Type) == kind &&
                        piece.number(peer::EquipmentColumn::RaceLimit) == kAnyRace &&
                        piece.number(peer::EquipmentColumn::LevelLimit) <= player.level;
      if (fits &&
          (!best || piece.number(peer::EquipmentColumn::Quality) > best->number(peer::EquipmentColumn::Quality))) {
        best = &piece;
      }
    }
    if (!best) return;
    peer::Equipment& piece =
        addEquipment(world, player, static_cast<uint16_t>(best->number(peer::EquipmentColumn::Id)), world.random);
    piece.wearer = hero.uid;
    piece.stats.fill(peer::highestStat(*best) / 2);
    piece.enhancement = static_cast<uint16_t>(player.level / 10);
    if (GetParam() == kWithGems) piece.gems = {702, 722, 732};
    setMainValues(world, piece);
  }
};

TEST_P(Races, AreWorthTheSame) {
  for (const auto& [own, other] : {std::pair{0, 1}, {0, 2}, {1, 2}}) {
    const double won = wins(*players_[static_cast<size_t>(own)], *players_[static_cast<size_t>(other)]);
    EXPECT_GE(won, 44) << "race " << own + 1 << " against " << other + 1;
    EXPECT_LE(won, 56) << "race " << own + 1 << " against " << other + 1;
  }
}
// The last boss whom they would go to.
TEST_P(Races, DoAsWellAgainstMonsters) {
  constexpr int kFights = 1000, kMostApart = 9;  // percent
  peer::Encounter boss{.kind = peer::Encounter::StoryBoss};
  for (const Row& chapter : world.tables["StoryBaseData"]) {
    const int mission = chapter.number(peer::StoryColumn::BossMission),
              monster = world.tables["MissionBaseData"][mission].number(peer::MissionColumn::Monsters);
    if (world.tables["MonsterBaseData"][monster].number(peer::MonsterColumn::Level) > GetParam() + 1) break;
    boss.place = chapter.number(peer::StoryColumn::Id);
    boss.mission = mission;
  }
  std::vector<int> won;
  for (const Role* player : players_) {
    int& wins = won.emplace_back();
    for (int i = 0; i < kFights; ++i) {
      wins += simulateFight(world, *player, boss, world.random).isWon();
    }
  }
  const auto [fewest, most] = std::ranges::minmax(won);
  EXPECT_LE(100 * (most - fewest), kMostApart * kFights) << testing::PrintToString(won);
}
INSTANTIATE_TEST_SUITE_P(AtLevel, Races, testing::Values(12, 24, 30, 40, 60, 100));

}  // namespace
