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
  // Value for heroes without equipment. Other heroes have the equipment of a chapter (see prepareLineup()).
  static constexpr int kNoChapter = 0;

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
  // Returns the missions of the stages in a dungeon of the rush river or the valley.
  static std::vector<int> stagesOf(const Row& dungeon) {
    constexpr size_t kMaxStages = 20;
    return dungeon.nonZeroNumbers(peer::DungeonColumn::Missions, kMaxStages);
  }
  int levelOfMonsters(int mission) const {
    const int monster = missionRow(mission).number(peer::MissionColumn::Monsters);
    return world.tables["MonsterBaseData"][monster].number(peer::MonsterColumn::Level);
  }

  // Returns the best equipment that a hero can find in a chapter: the id of a piece for each kind.
  std::map<int, uint16_t> equipmentFrom(int number, const Hero& hero) const {
    constexpr int kAnyClass = 4;
    std::map<int, uint16_t> bestPieces;  // ids by kind
    std::map<int, int> bestQualities;    // by kind
    for (const int mission : missionsOf(world, number)) {
      const Row& drops = world.tables["DesignDrop"][missionRow(mission).number(peer::MissionColumn::Drop)];
      for (size_t i = 0; i < static_cast<size_t>(drops.number(peer::DropColumn::Count)); ++i) {
        const Thing thing = thingAt(drops, peer::DropColumn::Drops + peer::DropColumn::DropWidth * i);
        if (thing.kind != Thing::Equipment) continue;
        const Row& piece = world.tables["EquipBaseData"][thing.id];
        const int kind = piece.number(peer::EquipmentColumn::Type);
        const int requiredClass = piece.number(peer::EquipmentColumn::RaceLimit);
        const bool canWear = requiredClass == kAnyClass || requiredClass == row(hero).number(peer::HeroColumn::Race);
        const int quality = piece.number(peer::EquipmentColumn::Quality);
        if (!canWear || quality <= bestQualities[kind]) continue;
        bestQualities[kind] = quality;
        bestPieces[kind] = thing.id;
      }
    }
    return bestPieces;
  }
  // Gives the role a typical lineup of this level, in the equipment that the heroes find in a chapter.
  //
  // The stats of the pieces are random. So percentWon() and playHundredFights() call renewLineup() again and again,
  // which prepares the same lineup with other stats.
  void prepareLineup(int level, int equipmentChapter) {
    level_ = level;
    equipmentChapter_ = equipmentChapter;
    renewLineup();
  }
  void renewLineup() {
    role->level = static_cast<uint16_t>(level_);
    role->experience = 0;
    role->equipment.clear();
    chooseHeroes();
    for (const Hero* hero : lineupHeroes(*role)) {
      for (const auto& [kind, id] : equipmentFrom(equipmentChapter_, *hero)) {
        if (kind > wearableKinds(*hero)) continue;
        Equipment& piece = addEquipment(world, *role, id, random_);
        piece.wearer = hero->uid;
        while (piece.enhancement < level_ / 10) {
          raiseEnhancement(world, piece);
        }
      }
    }
  }
  // Puts the best partners whom a player of this level can have into the lineup. They have joined last, so they get the
  // first slots. The lead hero remains in slot 0.
  void chooseHeroes() {
    int16_t slot = 1;
    for (auto hero = role->heroes.rbegin(); hero->position != 0; ++hero) {
      const bool isRecruit = hero->level != 0;  // recruits have levels of their own, which would be too low
      const bool isOpen = row(*hero).number(peer::HeroColumn::OpenLevel) <= level_;
      const bool canJoin = !isRecruit && isOpen && slot < openLineupSlots(world, level_);
      hero->position = canJoin ? slot : Hero::kOutsideLineup;
      if (canJoin) ++slot;
    }
  }

  // Returns the percentage of fights that the lineup wins. For a chapter of the story, each fight is in a random
  // mission of this chapter.
  int percentWon(Encounter encounter, int fights = 200) {
    constexpr int kFightsPerLineup = 4;
    int won = 0;
    for (int i = 0; i < fights; ++i) {
      if (i % kFightsPerLineup == 0) renewLineup();
      if (encounter.kind == Encounter::Story) encounter.mission = random_.oneOf(missionsOf(world, encounter.place));
      if (simulateFight(world, *role, encounter, random_).isWon()) ++won;
    }
    return 100 * won / fights;
  }

  // The seconds that clients need to play back each of a hundred fights, and the number of blows in each fight. Both
  // lists are sorted, so their indexes are percentages: nine of ten values are at most as high as the one at index 90.
  struct Playbacks {
    std::vector<double> seconds;
    std::vector<int> blows;
  };
  // Calls `fight` a hundred times. It must return the messages that the client receives for a fight.
  template <class Fight>
  Playbacks playHundredFights(const Fight& fight) {
    Playbacks playbacks;
    for (uint64_t seed = 0; seed < 100; ++seed) {
      renewLineup();
      // Otherwise, the rewards of the last fight would affect the result of this one.
      world.random = peer::Random(seed);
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
  int level_ = 1, equipmentChapter_ = kNoChapter;  // last arguments of prepareLineup()
  MeasuredPlayback playback_;
};

// Players enter each chapter with the equipment that they have found in the one before.
TEST_F(Battles, ChaptersSuitTheLevelsOnTheMap) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id);
    const Encounter story{.kind = Encounter::Story, .place = number};
    prepareLineup(row.number(peer::StoryColumn::Level), number - 1);
    EXPECT_GE(percentWon(story), kOften) << row.text(peer::StoryColumn::Name)
                                         << " is too hard for players who have just reached its level.";
    if (number == 1) continue;
    const int equipmentBefore = std::max(number - 2, kNoChapter);
    prepareLineup(levelOfChapter(number - 1), equipmentBefore);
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
    const Encounter boss{.kind = Encounter::StoryBoss, .place = number, .mission = mission};
    prepareLineup(level, number);
    EXPECT_GE(percentWon(boss), kOften) << "The boss of " << name << " is too hard in the equipment of his chapter.";
    prepareLineup(level, number - 1);
    EXPECT_LT(percentWon(boss), 50) << "The boss of " << name << " is too easy in the equipment of the chapter before.";

    // A newcomer has the equipment of the first chapter, or none when he fights the first boss.
    const int newcomersEquipment = number == 1 ? kNoChapter : 1;
    const int highestPercentage = number > 2 ? 5 : 50;  // the first two bosses are easier
    prepareLineup(level, newcomersEquipment);
    EXPECT_LE(percentWon(boss), highestPercentage)
        << "The boss of " << name << " is too easy in a newcomer's equipment.";
  }
}

// Players of the required level must win at least half of these fights. But against monsters of three times the usual
// strength, they must lose. Otherwise, the usual monsters would be much too weak.
TEST_F(Battles, DungeonsTrialsAndNobleHousesSuitTheirLevels) {
  constexpr int kFights = 40;
  constexpr int kLowestLevel = 20;  // the adventure hub opens at this level
  // The first stage of the first rush river is very easy on purpose.
  const int easyMission = stagesOf(world.tables["ldlhBaseData"][1]).front();
  const auto check = [&](const char* table, Encounter encounter, int level) {
    prepareLineup(level, chapterForLevel(level));
    const std::string mission = "Mission " + std::to_string(encounter.mission) + " in " + table;
    EXPECT_GE(percentWon(encounter, kFights), 50) << mission << " is too hard.";
    if (encounter.mission == easyMission) return;
    encounter.strength = 300;  // percent
    EXPECT_LE(percentWon(encounter, kFights), kRarely) << mission << " is too easy.";
  };
  for (const auto& [kind, table] :
       {std::pair{Encounter::River, "ldlhBaseData"}, std::pair{Encounter::Valley, "bhgBaseData"}}) {
    for (const Row& row : world.tables[table]) {
      for (const int mission : stagesOf(row)) {
        const Encounter stage{.kind = kind, .place = row.number(peer::DungeonColumn::Id), .mission = mission};
        check(table, stage, row.number(peer::DungeonColumn::Level));
      }
    }
  }
  for (const Row& row : world.tables["EvilTask"]) {
    const Encounter boss{.kind = Encounter::Trial,
                         .place = row.number(peer::TrialColumn::Id),
                         .mission = row.number(peer::TrialColumn::Mission)};
    check("EvilTask", boss, row.number(peer::TrialColumn::Level));
  }
  int levelBefore = 0;
  for (const Row& row : world.tables["MingmenTask"]) {
    const int mission = row.number(peer::NobleHouseColumn::Mission);
    const int level = levelOfMonsters(mission);
    EXPECT_GT(level, levelBefore) << "Each master has a higher level than the one before.";
    levelBefore = level;
    const Encounter master{
        .kind = Encounter::NobleHouse, .place = row.number(peer::NobleHouseColumn::Id), .mission = mission};
    check("MingmenTask", master, std::max(level, kLowestLevel));
  }
}

// Players who have just opened the adventure hub have the equipment of the second chapter.
TEST_F(Battles, FirstRushRiverBeginsEasyAndGetsHarder) {
  constexpr int kRiver = 1, kLevel = 20, kEquipmentChapter = 2;
  prepareLineup(kLevel, kEquipmentChapter);
  const std::vector<int> missions = stagesOf(world.tables["ldlhBaseData"][kRiver]);
  const auto percentWonInMission = [&](int mission) {
    return percentWon({.kind = Encounter::River, .place = kRiver, .mission = mission});
  };
  EXPECT_GE(percentWonInMission(missions.front()), kOften) << "The first stage is too hard.";
  for (const int mission : missions | std::views::drop(1)) {
    EXPECT_LE(percentWonInMission(mission), kRarely) << "Mission " << mission << " is too easy.";
  }
}

// The masters of the last noble houses are stronger until the first victory over them. Afterwards, players fight them
// every day.
TEST_F(Battles, LastMasterIsEasierAfterTheFirstVictory) {
  constexpr int kLastStage = 64, kFights = 40, kLevel = 78, kEquipmentChapter = 8;
  // Fights in the last stage and returns the number of victories. The player has won all stages before the given one.
  const auto winInLastStage = [&](int firstStageNeverWon) {
    int won = 0;
    for (int i = 0; i < kFights; ++i) {
      world.roles.change(*role, {{"nobleHouses", {{"open", firstStageNeverWon}, {"today", 0}}}});
      const auto replies = request(EnterNobleHouse, nobleHouseBattle(kLastStage));
      const bool isWon = std::ranges::count(replies, EnterNobleHouse, idOf) > 0;
      if (isWon) ++won;
    }
    return won;
  };
  prepareLineup(kLevel, kEquipmentChapter);
  EXPECT_EQ(winInLastStage(kLastStage), 0) << "The player has never beaten this master.";
  EXPECT_GT(winInLastStage(kLastStage + 1), kFights / 2) << "The player has beaten this master before.";
}

// Clients play each fight back to its end before they request the next one. So the playback of an idle battle must end
// before the next one is due. For other fights, players wait at most a minute.
TEST_F(Battles, PlaybacksEndInTime) {
  constexpr size_t kMedian = 50, kNearlyAll = 90, kShortest = 5;  // indexes of sorted results
  constexpr int kHighestLevel = 75, kFewestBlows = 6, kMinute = 60;
  const auto secondsOfNearlyAll = [&](const auto& fight) { return playHundredFights(fight).seconds[kNearlyAll]; };
  for (const Row& row : world.tables["StoryBaseData"]) {
    const std::string name = row.text(peer::StoryColumn::Name);
    const int number = row.number(peer::StoryColumn::Id);
    const int firstLevel = number == 1 ? 1 : levelOfChapter(number);
    const bool isLastChapter = !world.tables["StoryBaseData"].has(number + 1);
    const int lastLevel = isLastChapter ? kHighestLevel : levelOfChapter(number + 1);
    const double interval = battleInterval(world, number);
    const auto fightIdleBattle = [&] {
      return fight({.kind = Encounter::Story, .place = number, .mission = random_.oneOf(missionsOf(world, number))});
    };
    for (const auto& [level, equipmentChapter] :
         {std::pair{firstLevel, number - 1}, {(firstLevel + lastLevel) / 2, number}, {lastLevel, number}}) {
      prepareLineup(level, equipmentChapter);
      const Playbacks playbacks = playHundredFights(fightIdleBattle);
      std::cout << name << ", level " << std::setw(2) << level << ", every " << interval << " s: " << std::fixed
                << std::setprecision(0) << playbacks.seconds[kMedian] << " s, nine of ten within "
                << playbacks.seconds[kNearlyAll] << " s, " << playbacks.blows[kMedian] << " blows\n";
      EXPECT_LE(playbacks.seconds[kNearlyAll], interval) << name << " at level " << level;
      EXPECT_GE(playbacks.blows[kShortest], kFewestBlows) << name << " at level " << level;
    }

    const int bossMission = row.number(peer::StoryColumn::BossMission);
    const Encounter boss{.kind = Encounter::StoryBoss, .place = number, .mission = bossMission};
    prepareLineup(levelOfMonsters(bossMission), number);
    EXPECT_LE(secondsOfNearlyAll([&] { return fight(boss); }), kMinute)
        << "The playback of the boss fight in " << name << " takes too long.";
    EXPECT_LE(secondsOfNearlyAll([&] { return fightAgainst(*role); }), kMinute)
        << "The playback of duels takes too long at the level of " << name << ".";
  }

  // A table with a row for each stage, and its columns with the stage's number and mission.
  struct Stages {
    Encounter::Kind kind;
    const char* table;
    size_t number, mission;
  };
  constexpr int kLowestLevel = 20;  // the adventure hub opens at this level
  for (const Stages& stages :
       {Stages{Encounter::Trial, "EvilTask", peer::TrialColumn::Id, peer::TrialColumn::Mission},
        Stages{Encounter::NobleHouse, "MingmenTask", peer::NobleHouseColumn::Id, peer::NobleHouseColumn::Mission}}) {
    for (const Row& row : world.tables[stages.table]) {
      const int number = row.number(stages.number);
      const bool isChecked = number % 8 == 0;  // checking all stages would take too long
      if (!isChecked) continue;
      const Encounter stage{.kind = stages.kind, .place = number, .mission = row.number(stages.mission)};
      const int level = std::max(levelOfMonsters(stage.mission), kLowestLevel);
      prepareLineup(level, chapterForLevel(level));
      EXPECT_LE(secondsOfNearlyAll([&] { return fight(stage); }), kMinute) << stages.table << ' ' << number;
    }
  }
}

// Lets the player fight in each stage twice: against the usual monsters of its mission, and by a request, which makes
// the masters of the later stages stronger. Compares the life of the monsters.
TEST_F(Battles, MastersOfNobleHousesAreStrongerThanOtherMonstersFromStage21On) {
  constexpr int kLastUsualStage = 20;
  const auto lifeOfLastMonster = [](const std::vector<peer::Packet>& messages) {
    constexpr size_t kUnitSize = 14;  // size of a fighter's record
    constexpr Field<uint32_t> kLife{2};
    const auto units = std::ranges::find(messages, FightUnits, idOf);
    return units == messages.end() ? 0 : kLife.in(units->body, units->body.size() - kUnitSize);
  };
  constexpr int kLevel = 100, kEquipmentChapter = 8;
  prepareLineup(kLevel, kEquipmentChapter);
  for (uint16_t stage = 1; stage <= kLastUsualStage + 1; ++stage) {
    const int mission = world.tables["MingmenTask"][stage].number(peer::NobleHouseColumn::Mission);
    const uint32_t usualLife =
        lifeOfLastMonster(fight({.kind = Encounter::NobleHouse, .place = stage, .mission = mission}));
    const uint32_t life = lifeOfLastMonster(request(EnterNobleHouse, nobleHouseBattle(stage)));
    const bool isStronger = life > usualLife;
    EXPECT_EQ(isStronger, stage > kLastUsualStage)
        << "Only masters after stage " << kLastUsualStage << " must be stronger, but this is stage " << stage;
  }
}

TEST_F(Battles, StrongerLineupsGetFurtherInTheDreamlandButNotToItsEnd) {
  constexpr int kStages = 100, kRuns = 12;
  // Fights stage after stage until the first defeat, and returns the number of victories. Always chooses the first of
  // the offered missions, and buys no powers.
  const auto winStages = [&] {
    for (uint16_t stage = 1; stage <= kStages; ++stage) {
      const auto offer = request(OfferDream, peer::Body().u16(stage));
      const bool isOpen = !offer.empty() && !isRefused(offer);  // a defeat ends the run
      if (!isOpen) return stage - 1;
      constexpr Field<uint16_t> kFirstMission{2};
      request(FightDream, peer::Body().u16(stage).u16(kFirstMission.in(offer.front().body)));
    }
    return kStages;
  };

  int wonBefore = 0;
  for (const int level : {30, 45, 60, 75}) {
    int wonInAllRuns = 0;
    for (int i = 0; i < kRuns; ++i) {
      wait(kDay);  // allows another run
      prepareLineup(level, chapterForLevel(level));
      wonInAllRuns += winStages();
    }
    const int won = wonInAllRuns / kRuns;  // average
    std::cout << "dreamland, level " << level << ": " << won << " stages\n";
    EXPECT_GT(won, wonBefore) << "Players of level " << level << " must get further than those of lower levels.";
    EXPECT_LT(won, kStages) << "Players of level " << level << " must not reach the end.";
    wonBefore = won;
  }
}

}  // namespace
