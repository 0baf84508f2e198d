#include <algorithm>
#include <iomanip>
#include <map>
#include <ranges>

#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"
#include "tests/world/Screening.h"

namespace {

using peer::Encounter;
using peer::Equipment;
using peer::Hero;
using peer::Role;
using peer::Row;
using peer::Thing;

// Teams that have come as far as somebody should be, and whether they win.
class Fighting : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr int kMost = 60, kFew = 40;  // percent

  const Row& chapter(int number) const { return world.tables["StoryBaseData"][number]; }
  int levelOf(int mission) const {
    return world
        .tables["MonsterBaseData"][world.tables["MissionBaseData"][mission].number(peer::MissionColumn::Monsters)]
        .number(peer::MonsterColumn::Level);
  }
  int chapterAt(int level) const {
    int last = 0;
    for (const Row& row : world.tables["StoryBaseData"]) {
      if (row.number(peer::StoryColumn::Level) <= level) last = row.number(peer::StoryColumn::Id);
    }
    return last;
  }

  // The best of each kind that the monsters of a chapter leave behind for such a hero. Chapter 0 has none.
  std::map<int, uint16_t> gearOf(int number, const Hero& hero) const {
    constexpr int kAnyRace = 4;
    std::map<int, uint16_t> best;
    std::map<int, int> quality;
    for (const int mission : missionsOf(world, number)) {
      const Row& drops =
          world.tables["DesignDrop"][world.tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop)];
      for (size_t i = 0; i < static_cast<size_t>(drops.number(peer::DropColumn::Count)); ++i) {
        const Thing thing = thingAt(drops, peer::DropColumn::Drops + 4 * i);
        if (thing.kind != Thing::Equipment) continue;
        const Row& piece = world.tables["EquipBaseData"][thing.id];
        const int kind = piece.number(peer::EquipmentColumn::Type),
                  race = piece.number(peer::EquipmentColumn::RaceLimit);
        if ((race != kAnyRace && race != row(hero).number(peer::HeroColumn::Race)) ||
            piece.number(peer::EquipmentColumn::Quality) <= quality[kind]) {
          continue;
        }
        quality[kind] = piece.number(peer::EquipmentColumn::Quality);
        best[kind] = thing.id;
      }
    }
    return best;
  }
  // All places taken, and everybody dressed.
  void team(int level, int gear) {
    level_ = level;
    gear_ = gear;
    role->level = static_cast<uint16_t>(level);
    role->experience = 0;
    role->equipment.clear();
    int16_t place = 1;
    for (auto hero = role->heroes.rbegin(); hero->position != 0; ++hero) {  // the best partners have joined last
      const bool isGrown = hero->level == 0;                                // with the player
      const bool fits =
          isGrown && row(*hero).number(peer::HeroColumn::OpenLevel) <= level && place < openLineupSlots(world, level);
      hero->position = fits ? place++ : Hero::kOutsideLineup;
    }
    for (const Hero* hero : lineupHeroes(*role)) {
      for (const auto& [kind, id] : gearOf(gear, *hero)) {
        if (kind > wearableKinds(*hero)) continue;
        Equipment& piece = addEquipment(world, *role, id, random_);
        piece.wearer = hero->uid;
        while (piece.enhancement < level / 10) {
          raiseEnhancement(world, piece);
        }
      }
    }
  }

  // In percent.
  int wins(Encounter encounter, int fights = 200) {
    constexpr int kLucky = 4;  // fights in the same pieces: no two are alike
    int won = 0;
    for (int i = 0; i < fights; ++i) {
      if (i % kLucky == 0) team(level_, gear_);
      if (encounter.kind == Encounter::Story) encounter.mission = random_.oneOf(missionsOf(world, encounter.place));
      won += simulateFight(world, *role, encounter, random_).isWon();
    }
    return 100 * won / fights;
  }

  // Of a hundred fights, in their order.
  struct Course {
    std::vector<double> seconds;
    std::vector<int> blows;
  };
  template <class Fight>
  Course courseOf(const Fight& fight) {
    Course course;
    for (uint64_t i = 0; i < 100; ++i) {
      team(level_, gear_);
      world.random = peer::Random(i);  // whatever the finds of the last fight have drawn
      const auto told = fight();
      const auto [seconds, blows] = screening_.show(*role, told);
      course.seconds.push_back(seconds);
      course.blows.push_back(blows);
    }
    std::ranges::sort(course.seconds);
    std::ranges::sort(course.blows);
    return course;
  }

  peer::Random random_{1};
  int level_ = 1, gear_ = 0;  // of the team
  Screening screening_;
};

TEST_F(Fighting, FitsTheLevelsOnTheMap) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id);
    const Encounter story{Encounter::Story, number};
    team(row.number(peer::StoryColumn::Level), number - 1);
    EXPECT_GE(wins(story), kMost) << row.text(peer::StoryColumn::Name) << " for who has just arrived";
    if (number == 1) continue;
    team(chapter(number - 1).number(peer::StoryColumn::Level), std::max(number - 2, 0));
    EXPECT_LE(wins(story), kFew) << row.text(peer::StoryColumn::Name) << " a chapter too early";
  }
}

TEST_F(Fighting, WithABossWantsTheGearOfHisChapter) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id), mission = row.number(peer::StoryColumn::BossMission),
              level = levelOf(mission);
    const Encounter boss{Encounter::StoryBoss, number, mission};
    team(level, number);
    EXPECT_GE(wins(boss), kMost) << row.text(peer::StoryColumn::Name);
    team(level, number - 1);
    EXPECT_LT(wins(boss), 50) << row.text(peer::StoryColumn::Name) << " in the gear of the chapter before";
    team(level, std::min(number - 1, 1));
    EXPECT_LE(wins(boss), number > 2 ? 5 : 50) << row.text(peer::StoryColumn::Name) << " in newcomer's gear";
  }
}

// A team of the level that a place names can win there, and not blindfold.
TEST_F(Fighting, ElsewhereFitsTheLevelsToo) {
  constexpr int kAdventures = 20, kFights = 40;  // from that level on
  // There they begin.
  const int gentle = world.tables["ldlhBaseData"][1].number(peer::DungeonColumn::Missions);
  const auto check = [&](Encounter encounter, int level) {
    team(level, chapterAt(level));
    const std::string where = std::to_string(encounter.kind) + ": " + std::to_string(encounter.mission);
    EXPECT_GE(wins(encounter, kFights), 50) << where;
    if (encounter.mission == gentle) return;
    encounter.strength = 300;
    EXPECT_LE(wins(encounter, kFights), kFew) << where;
  };
  for (const auto& [kind, table] :
       {std::pair{Encounter::River, "ldlhBaseData"}, std::pair{Encounter::Valley, "bhgBaseData"}}) {
    for (const Row& row : world.tables[table]) {
      for (const int mission : row.nonZeroNumbers(peer::DungeonColumn::Missions, 20)) {
        check({kind, row.number(peer::DungeonColumn::Id), mission}, row.number(peer::DungeonColumn::Level));
      }
    }
  }
  for (const Row& row : world.tables["EvilTask"]) {
    check({Encounter::Trial, row.number(peer::TrialColumn::Id), row.number(peer::TrialColumn::Mission)},
          row.number(peer::TrialColumn::Level));
  }
  int before = 0;
  for (const Row& row : world.tables["MingmenTask"]) {
    const int mission = row.number(peer::NobleHouseColumn::Mission), level = levelOf(mission);
    EXPECT_GT(level, std::exchange(before, level)) << "each master is ahead of the one before";
    check({Encounter::NobleHouse, row.number(peer::NobleHouseColumn::Id), mission}, std::max(level, kAdventures));
  }
}

// Who has just heard of the adventures still wears what the second chapter has left him.
TEST_F(Fighting, OnTheFirstRiverBeginsGentlyAndGetsHarder) {
  constexpr int kRiver = 1, kLevel = 20, kGear = 2;
  team(kLevel, kGear);
  const std::vector<int> stages =
      world.tables["ldlhBaseData"][kRiver].nonZeroNumbers(peer::DungeonColumn::Missions, 20);
  EXPECT_GE(wins({Encounter::River, kRiver, stages.front()}), kMost);
  for (const int stage : stages | std::views::drop(1)) {
    EXPECT_LE(wins({Encounter::River, kRiver, stage}), kFew) << stage;
  }
}

// The first victory over one of the last masters is for those who go on growing; then he is there every day.
TEST_F(Fighting, WithAMasterIsHardOnlyOnce) {
  constexpr int kLast = 64, kFights = 40;
  const auto wins = [&](int open) {
    int won = 0;
    for (int i = 0; i < kFights; ++i) {
      world.roles.change(*role, {{"nobleHouses", {{"open", open}, {"today", 0}}}});
      const auto told = ask(8, 14, peer::Body().u16(kLast).u16(0));
      won += std::ranges::any_of(told, [](const auto& packet) { return packet.main == 8 && packet.sub == 14; });
    }
    return won;
  };
  team(78, 8);
  EXPECT_EQ(wins(kLast), 0);
  EXPECT_GT(wins(kLast + 1), kFights / 2);
}

// Clients show each fight to its end before they ask for the next.
TEST_F(Fighting, KeepsItsTime) {
  constexpr size_t kUsual = 50, kNearlyAll = 90, kQuickest = 5;
  constexpr int kLastLevel = 75, kFewestBlows = 6, kMinute = 60;
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id), from = number == 1 ? 1 : row.number(peer::StoryColumn::Level);
    const int to = world.tables["StoryBaseData"].has(number + 1) ? chapter(number + 1).number(peer::StoryColumn::Level)
                                                                 : kLastLevel;
    const double interval = battleInterval(world, number);
    const auto story = [&] { return fight({Encounter::Story, number, random_.oneOf(missionsOf(world, number))}); };
    for (const auto& [level, gear] : {std::pair{from, number - 1}, {(from + to) / 2, number}, {to, number}}) {
      team(level, gear);
      const Course course = courseOf(story);
      std::cout << row.text(peer::StoryColumn::Name) << ", level " << std::setw(2) << level << ", every " << interval
                << " s: " << std::fixed << std::setprecision(0) << course.seconds[kUsual] << " s, nine of ten within "
                << course.seconds[kNearlyAll] << " s, " << course.blows[kUsual] << " blows\n";
      EXPECT_LE(course.seconds[kNearlyAll], interval) << row.text(peer::StoryColumn::Name) << " at level " << level;
      EXPECT_GE(course.blows[kQuickest], kFewestBlows) << row.text(peer::StoryColumn::Name) << " at level " << level;
    }
    const int boss = row.number(peer::StoryColumn::BossMission);
    team(levelOf(boss), number);
    EXPECT_LE(courseOf([&] { return fight({Encounter::StoryBoss, number, boss}); }).seconds[kNearlyAll], kMinute);
    EXPECT_LE(courseOf([&] { return fightAgainst(*role); }).seconds[kNearlyAll], kMinute) << "a duel";
  }
  for (const auto& [kind, table, stage, mission] :
       {std::tuple{Encounter::Trial, "EvilTask", size_t{peer::TrialColumn::Id}, size_t{peer::TrialColumn::Mission}},
        {Encounter::NobleHouse, "MingmenTask", size_t{peer::NobleHouseColumn::Id},
         size_t{peer::NobleHouseColumn::Mission}}}) {
    for (const Row& row : world.tables[table]) {
      if (row.number(stage) % 8 != 0) continue;
      const int id = row.number(mission), level = std::max(levelOf(id), 20);
      team(level, chapterAt(level));
      const Encounter encounter{kind, row.number(stage), id};
      EXPECT_LE(courseOf([&] { return fight(encounter); }).seconds[kNearlyAll], kMinute)
          << table << ' ' << row.number(stage);
    }
  }
}

TEST_F(Fighting, WithMastersWantsMoreThanTheirLevelsFromTheTwentyFirstOn) {
  const auto lifeOfLast = [](const std::vector<peer::Packet>& told) {
    const auto units = std::ranges::find_if(told, [](const auto& each) { return each.main == 8 && each.sub == 2; });
    constexpr size_t kUnit = 14, kLife = 2;
    return units == told.end() ? 0 : peer::Reader(units->body.substr(units->body.size() - kUnit + kLife)).u32();
  };
  team(100, 8);
  for (uint16_t stage = 1; stage <= 21; ++stage) {
    const int mission = world.tables["MingmenTask"][stage].number(peer::NobleHouseColumn::Mission);
    const uint32_t usual = lifeOfLast(fight({Encounter::NobleHouse, stage, mission}));
    const uint32_t his = lifeOfLast(ask(8, 14, peer::Body().u16(stage).u16(0).u16(0)));
    EXPECT_EQ(his > usual, stage > 20) << stage;
  }
}

// Easy stages alone, and no powers bought: whoever has grown comes further, and nobody to the end.
TEST_F(Fighting, LeadsFurtherIntoTheDreamlandAsTheTeamGrows) {
  constexpr int kStages = 100, kRuns = 12, kDay = 24 * 3600;
  const auto stagesWon = [&] {
    for (uint16_t stage = 1; stage <= kStages; ++stage) {
      const auto offer = ask(8, 9, peer::Body().u16(stage));
      if (offer.empty() || offer.front().main != 8) return stage - 1;
      peer::Reader missions(offer.front().body);
      missions.u16();
      ask(8, 10, peer::Body().u16(stage).u16(missions.u16()));
    }
    return kStages;
  };
  int before = 0;
  for (const int level : {30, 45, 60, 75}) {
    int won = 0;
    for (int i = 0; i < kRuns; ++i) {
      wait(kDay);
      team(level, chapterAt(level));
      won += stagesWon();
    }
    won /= kRuns;
    std::cout << "level " << level << ": " << won << '\n';
    EXPECT_GT(won, before) << level;
    EXPECT_LT(won, kStages) << level;
    before = won;
  }
}

}  // namespace
