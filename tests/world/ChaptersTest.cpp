#include <algorithm>
#include <iomanip>
#include <map>
#include <ranges>

#include "peer/Columns.h"
#include "tests/world/MeasuredPlayback.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Encounter;
using peer::Equipment;
using peer::Hero;
using peer::Role;
using peer::Row;
using peer::Thing;

// Checks how often typical lineups win. A typical lineup has all heroes that a player of a certain level can have, in
// the equipment that he has found so far.
class Battles : public testing::Test, protected PlayedWorld {
 protected:
  // A lineup that is strong enough for its opponents wins at least kOften percent of the battles. If it is still too
  // weak for them, it wins at most kRarely percent.
  static constexpr int kOften = 60, kRarely = 40;

  const Row& chapterRow(int number) const { return world.tables["StoryBaseData"][number]; }
  // Returns the player level for which a chapter is meant.
  int levelOfChapter(int number) const { return chapterRow(number).number(peer::StoryColumn::Level); }
  // Returns the highest chapter that is meant for players of this level.
  int chapterForLevel(int level) const {
    int highest = 0;
    for (const Row& row : world.tables["StoryBaseData"]) {
      if (row.number(peer::StoryColumn::Level) <= level) highest = row.number(peer::StoryColumn::Id);
    }
    return highest;
  }
  int levelOfMonsters(int mission) const {
    const int monster = missionRow(mission).number(peer::MissionColumn::Monsters);
    return world.tables["MonsterBaseData"][monster].number(peer::MonsterColumn::Level);
  }

  // Returns the best equipment that a hero can find in a chapter: the id of a piece for each kind. Chapter 0 stands for
  // a newcomer without equipment.
  std::map<int, uint16_t> equipmentFrom(int number, const Hero& hero) const {
    constexpr int kAnyClass = 4;
    std::map<int, uint16_t> best;
    std::map<int, int> quality;
    for (const int mission : missionsOf(world, number)) {
      const Row& drops = world.tables["DesignDrop"][missionRow(mission).number(peer::MissionColumn::Drop)];
      for (size_t i = 0; i < static_cast<size_t>(drops.number(peer::DropColumn::Count)); ++i) {
        const Thing thing = thingAt(drops, peer::DropColumn::Drops + peer::DropColumn::DropWidth * i);
        if (thing.kind != Thing::Equipment) continue;
        const Row& piece = world.tables["EquipBaseData"][thing.id];
        const int kind = piece.number(peer::EquipmentColumn::Type);
        const int requiredClass = piece.number(peer::EquipmentColumn::RaceLimit);
        const bool canWear = requiredClass == kAnyClass || requiredClass == row(hero).number(peer::HeroColumn::Race);
        if (!canWear || piece.number(peer::EquipmentColumn::Quality) <= quality[kind]) continue;
        quality[kind] = piece.number(peer::EquipmentColumn::Quality);
        best[kind] = thing.id;
      }
    }
    return best;
  }
  // Gives the role a typical lineup of this level, in the equipment of a chapter. percentWon() and playHundredFights()
  // later prepare the same lineup anew, because the stats of the pieces are random.
  void prepareLineup(int level, int equipmentChapter) {
    level_ = level;
    equipmentChapter_ = equipmentChapter;
    role->level = static_cast<uint16_t>(level);
    role->experience = 0;
    role->equipment.clear();
    int16_t slot = 1;
    // The best partners have joined last, so they get the first slots. The lead hero remains in slot 0.
    for (auto hero = role->heroes.rbegin(); hero->position != 0; ++hero) {
      const bool isPartner = hero->level == 0;  // his level rises with the player's, while recruits have their own
      const bool canJoin =
          isPartner && row(*hero).number(peer::HeroColumn::OpenLevel) <= level && slot < openLineupSlots(world, level);
      hero->position = canJoin ? slot : Hero::kOutsideLineup;
      if (canJoin) ++slot;
    }
    for (const Hero* hero : lineupHeroes(*role)) {
      for (const auto& [kind, id] : equipmentFrom(equipmentChapter, *hero)) {
        if (kind > wearableKinds(*hero)) continue;
        Equipment& piece = addEquipment(world, *role, id, random_);
        piece.wearer = hero->uid;
        while (piece.enhancement < level / 10) {
          raiseEnhancement(world, piece);
        }
      }
    }
  }

  // Returns the percentage of victories over these monsters, or in all missions of a chapter.
  int percentWon(Encounter encounter, int fights = 200) {
    constexpr int kFightsPerLineup = 4;  // then the pieces get other stats
    int won = 0;
    for (int i = 0; i < fights; ++i) {
      if (i % kFightsPerLineup == 0) prepareLineup(level_, equipmentChapter_);
      if (encounter.kind == Encounter::Story) encounter.mission = random_.oneOf(missionsOf(world, encounter.place));
      if (simulateFight(world, *role, encounter, random_).isWon()) ++won;
    }
    return 100 * won / fights;
  }

  // How long clients play a hundred fights back, and how many blows these have. Both lists are sorted, so the index is
  // a percentage.
  struct Playbacks {
    std::vector<double> seconds;
    std::vector<int> blows;
  };
  template <class Fight>
  Playbacks playHundredFights(const Fight& fight) {
    Playbacks playbacks;
    for (uint64_t i = 0; i < 100; ++i) {
      prepareLineup(level_, equipmentChapter_);
      world.random = peer::Random(i);  // otherwise, the rewards of the last fight would affect the result of this one
      const auto messages = fight();
      const auto [seconds, blows] = playback_.play(*role, messages);
      playbacks.seconds.push_back(seconds);
      playbacks.blows.push_back(blows);
    }
    std::ranges::sort(playbacks.seconds);
    std::ranges::sort(playbacks.blows);
    return playbacks;
  }

  peer::Random random_{1};
  int level_ = 1, equipmentChapter_ = 0;  // last arguments of prepareLineup()
  MeasuredPlayback playback_;
};

TEST_F(Battles, ChaptersSuitTheLevelsOnTheMap) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id);
    const Encounter story{Encounter::Story, number};
    prepareLineup(row.number(peer::StoryColumn::Level), number - 1);
    EXPECT_GE(percentWon(story), kOften) << row.text(peer::StoryColumn::Name)
                                         << " is too hard for players who have just reached its level.";
    if (number == 1) continue;
    prepareLineup(levelOfChapter(number - 1), std::max(number - 2, 0));
    EXPECT_LE(percentWon(story), kRarely)
        << row.text(peer::StoryColumn::Name) << " is too easy for players at the level of the chapter before.";
  }
}

TEST_F(Battles, BossesNeedTheEquipmentOfTheirChapter) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id);
    const int mission = row.number(peer::StoryColumn::BossMission);
    const int level = levelOfMonsters(mission);
    const std::string name = row.text(peer::StoryColumn::Name);
    const Encounter boss{Encounter::StoryBoss, number, mission};
    prepareLineup(level, number);
    EXPECT_GE(percentWon(boss), kOften) << "The boss of " << name << " is too hard in the equipment of his chapter.";
    prepareLineup(level, number - 1);
    EXPECT_LT(percentWon(boss), 50) << "The boss of " << name << " is too easy in the equipment of the chapter before.";

    // A newcomer has the equipment of the first chapter, or none when he fights the first boss.
    const int newcomersEquipment = number == 1 ? 0 : 1;
    const int highestPercentage = number > 2 ? 5 : 50;
    prepareLineup(level, newcomersEquipment);
    EXPECT_LE(percentWon(boss), highestPercentage)
        << "The boss of " << name << " is too easy in a newcomer's equipment.";
  }
}

// Players of the required level win at least half of these fights. Monsters of three times the strength would be too
// strong for them, which shows that the usual monsters aren't much too weak.
TEST_F(Battles, DungeonsTrialsAndNobleHousesSuitTheirLevels) {
  constexpr int kFights = 40;
  constexpr int kLowestLevel = 20;  // the adventure hub opens at this level
  const int easyFirstMission = world.tables["ldlhBaseData"][1].number(peer::DungeonColumn::Missions);
  const auto check = [&](const char* table, Encounter encounter, int level) {
    prepareLineup(level, chapterForLevel(level));
    const std::string mission = "Mission " + std::to_string(encounter.mission) + " in " + table;
    EXPECT_GE(percentWon(encounter, kFights), 50) << mission << " is too hard.";
    if (encounter.mission == easyFirstMission) return;
    encounter.strength = 300;
    EXPECT_LE(percentWon(encounter, kFights), kRarely) << mission << " is too easy.";
  };
  for (const auto& [kind, table] :
       {std::pair{Encounter::River, "ldlhBaseData"}, std::pair{Encounter::Valley, "bhgBaseData"}}) {
    for (const Row& row : world.tables[table]) {
      for (const int mission : row.nonZeroNumbers(peer::DungeonColumn::Missions, 20)) {
        check(table, {kind, row.number(peer::DungeonColumn::Id), mission}, row.number(peer::DungeonColumn::Level));
      }
    }
  }
  for (const Row& row : world.tables["EvilTask"]) {
    check("EvilTask", {Encounter::Trial, row.number(peer::TrialColumn::Id), row.number(peer::TrialColumn::Mission)},
          row.number(peer::TrialColumn::Level));
  }
  int levelBefore = 0;
  for (const Row& row : world.tables["MingmenTask"]) {
    const int mission = row.number(peer::NobleHouseColumn::Mission);
    const int level = levelOfMonsters(mission);
    EXPECT_GT(level, levelBefore) << "Each master has a higher level than the one before.";
    levelBefore = level;
    check("MingmenTask", {Encounter::NobleHouse, row.number(peer::NobleHouseColumn::Id), mission},
          std::max(level, kLowestLevel));
  }
}

// Players who have just opened the adventure hub have the equipment of the second chapter.
TEST_F(Battles, FirstRushRiverBeginsEasyAndGetsHarder) {
  constexpr int kRiver = 1, kLevel = 20, kEquipmentChapter = 2;
  prepareLineup(kLevel, kEquipmentChapter);
  const std::vector<int> stages =
      world.tables["ldlhBaseData"][kRiver].nonZeroNumbers(peer::DungeonColumn::Missions, 20);
  EXPECT_GE(percentWon({Encounter::River, kRiver, stages.front()}), kOften);
  for (const int stage : stages | std::views::drop(1)) {
    EXPECT_LE(percentWon({Encounter::River, kRiver, stage}), kRarely) << "The stage with mission " << stage;
  }
}

// The masters of the last noble houses are stronger until the first victory over them. Afterwards, players fight them
// every day.
TEST_F(Battles, LastMasterIsEasierAfterTheFirstVictory) {
  constexpr int kLastStage = 64, kFights = 40;
  constexpr uint16_t kFight = 0;  // in place of a sweep
  const auto victories = [&](int firstStageNeverWon) {
    int won = 0;
    for (int i = 0; i < kFights; ++i) {
      world.roles.change(*role, {{"nobleHouses", {{"open", firstStageNeverWon}, {"today", 0}}}});
      const auto replies = request(EnterNobleHouse, peer::Body().u16(kLastStage).u16(kFight));
      const bool isWon = std::ranges::count(replies, EnterNobleHouse, idOf) > 0;
      if (isWon) ++won;
    }
    return won;
  };
  prepareLineup(78, 8);
  EXPECT_EQ(victories(kLastStage), 0);
  EXPECT_GT(victories(kLastStage + 1), kFights / 2);
}

// Clients play each fight back to its end before they request the next one. So idle battles must be over before the
// next one is due. Players wait at most a minute for the end of other fights.
TEST_F(Battles, PlaybacksEndInTime) {
  constexpr size_t kMedian = 50, kNearlyAll = 90, kShortest = 5;  // indices of sorted results
  constexpr int kHighestLevel = 75, kFewestBlows = 6, kMinute = 60;
  for (const Row& row : world.tables["StoryBaseData"]) {
    const std::string name = row.text(peer::StoryColumn::Name);
    const int number = row.number(peer::StoryColumn::Id);
    const int firstLevel = number == 1 ? 1 : levelOfChapter(number);
    const bool isLastChapter = !world.tables["StoryBaseData"].has(number + 1);
    const int lastLevel = isLastChapter ? kHighestLevel : levelOfChapter(number + 1);
    const double interval = battleInterval(world, number);
    const auto story = [&] { return fight({Encounter::Story, number, random_.oneOf(missionsOf(world, number))}); };
    for (const auto& [level, equipmentChapter] :
         {std::pair{firstLevel, number - 1}, {(firstLevel + lastLevel) / 2, number}, {lastLevel, number}}) {
      prepareLineup(level, equipmentChapter);
      const Playbacks playbacks = playHundredFights(story);
      std::cout << name << ", level " << std::setw(2) << level << ", every " << interval << " s: " << std::fixed
                << std::setprecision(0) << playbacks.seconds[kMedian] << " s, nine of ten within "
                << playbacks.seconds[kNearlyAll] << " s, " << playbacks.blows[kMedian] << " blows\n";
      EXPECT_LE(playbacks.seconds[kNearlyAll], interval) << name << " at level " << level;
      EXPECT_GE(playbacks.blows[kShortest], kFewestBlows) << name << " at level " << level;
    }
    const int boss = row.number(peer::StoryColumn::BossMission);
    prepareLineup(levelOfMonsters(boss), number);
    EXPECT_LE(playHundredFights([&] { return fight({Encounter::StoryBoss, number, boss}); }).seconds[kNearlyAll],
              kMinute)
        << "The playback of the boss fight in " << name << " takes too long.";
    EXPECT_LE(playHundredFights([&] { return fightAgainst(*role); }).seconds[kNearlyAll], kMinute)
        << "The playback of duels takes too long at the level of " << name << ".";
  }
  for (const auto& [kind, table, stage, mission] :
       {std::tuple{Encounter::Trial, "EvilTask", size_t{peer::TrialColumn::Id}, size_t{peer::TrialColumn::Mission}},
        {Encounter::NobleHouse, "MingmenTask", size_t{peer::NobleHouseColumn::Id},
         size_t{peer::NobleHouseColumn::Mission}}}) {
    for (const Row& row : world.tables[table]) {
      const bool isChecked = row.number(stage) % 8 == 0;  // checking all stages would take too long
      if (!isChecked) continue;
      const int id = row.number(mission), level = std::max(levelOfMonsters(id), 20);
      prepareLineup(level, chapterForLevel(level));
      const Encounter encounter{kind, row.number(stage), id};
      EXPECT_LE(playHundredFights([&] { return fight(encounter); }).seconds[kNearlyAll], kMinute)
          << table << ' ' << row.number(stage);
    }
  }
}

TEST_F(Battles, MastersOfNobleHousesAreStrongerThanOtherMonstersFromStage21On) {
  constexpr int kLastUsualStage = 20;
  const auto lifeOfLastMonster = [](const std::vector<peer::Packet>& messages) {
    constexpr size_t kUnitSize = 14;  // size of a fighter's record
    constexpr Field<uint32_t> kLife{2};
    const auto units = std::ranges::find(messages, FightUnits, idOf);
    return units == messages.end() ? 0 : kLife.in(units->body, units->body.size() - kUnitSize);
  };
  prepareLineup(100, 8);
  for (uint16_t stage = 1; stage <= 21; ++stage) {
    const int mission = world.tables["MingmenTask"][stage].number(peer::NobleHouseColumn::Mission);
    const uint32_t usualLife = lifeOfLastMonster(fight({Encounter::NobleHouse, stage, mission}));
    const uint32_t life = lifeOfLastMonster(request(EnterNobleHouse, peer::Body().u16(stage).zeros(4)));
    const bool isStronger = life > usualLife;
    EXPECT_EQ(isStronger, stage > kLastUsualStage) << "stage " << stage;
  }
}

TEST_F(Battles, StrongerLineupsGetFurtherInTheDreamlandButNotToItsEnd) {
  constexpr int kStages = 100, kRuns = 12;
  // Fights until the first defeat, and returns the number of victories. Always chooses the first of the offered
  // missions, and buys no powers.
  const auto stagesWon = [&] {
    for (uint16_t stage = 1; stage <= kStages; ++stage) {
      const auto offer = request(OfferDream, peer::Body().u16(stage));
      const bool isStageOpen = !offer.empty() && !isRefused(offer);
      if (!isStageOpen) return stage - 1;
      constexpr Field<uint16_t> kFirstMission{2};
      request(FightDream, peer::Body().u16(stage).u16(kFirstMission.in(offer.front().body)));
    }
    return kStages;
  };
  int wonBefore = 0;
  for (const int level : {30, 45, 60, 75}) {
    int won = 0;
    for (int i = 0; i < kRuns; ++i) {
      wait(kDay);
      prepareLineup(level, chapterForLevel(level));
      won += stagesWon();
    }
    won /= kRuns;
    std::cout << "dreamland, level " << level << ": " << won << " stages\n";
    EXPECT_GT(won, wonBefore) << "level " << level;
    EXPECT_LT(won, kStages) << "level " << level;
    wonBefore = won;
  }
}

}  // namespace
