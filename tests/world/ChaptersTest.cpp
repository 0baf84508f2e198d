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
  // Heroes have the equipment of a chapter (see prepareLineup()). This value stands for no equipment.
  static constexpr int kNoEquipment = 0;

  int chapterCount() const { return static_cast<int>(world.tables["StoryBaseData"].size()); }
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
  const peer::Table& nobleHouses() const { return world.tables["MingmenTask"]; }
  const peer::Table& dungeonsOfRushRiver() const { return world.tables["ldlhBaseData"]; }
  // Returns the missions of the stages in a dungeon of the rush river or the valley.
  static std::vector<int> stagesOf(const Row& dungeon) {
    constexpr size_t kMaxStages = 20;
    return dungeon.nonZeroNumbers(peer::DungeonColumn::Missions, kMaxStages);
  }
  int levelOfMonsters(int mission) const {
    const int monster = missionRow(mission).number(peer::MissionColumn::Monsters);
    return world.tables["MonsterBaseData"][monster].number(peer::MonsterColumn::Level);
  }

  // A battle in a dungeon, a trial or a noble house.
  struct SpecialBattle {
    std::string name;
    Encounter encounter;
    int level;  // player level for which it is meant
    bool isMeantToBeEasy = false;
  };
  std::vector<SpecialBattle> battlesInDungeonsTrialsAndNobleHouses() const {
    constexpr int kLowestLevel = 20;  // the adventure hub opens at this level
    const int firstMission = stagesOf(dungeonsOfRushRiver()[1]).front();
    std::vector<SpecialBattle> battles;
    const auto add = [&](const std::string& place, Encounter::Kind kind, int number, int mission, int level) {
      battles.push_back({.name = place + " " + std::to_string(number) + ", mission " + std::to_string(mission),
                         .encounter = {.kind = kind, .place = number, .mission = mission},
                         .level = level,
                         .isMeantToBeEasy = mission == firstMission});
    };
    for (const auto& [place, kind, table] : {std::tuple{"rush river", Encounter::River, "ldlhBaseData"},
                                             std::tuple{"valley", Encounter::Valley, "bhgBaseData"}}) {
      for (const Row& row : world.tables[table]) {
        for (const int mission : stagesOf(row)) {
          add(place, kind, row.number(peer::DungeonColumn::Id), mission, row.number(peer::DungeonColumn::Level));
        }
      }
    }
    for (const Row& row : world.tables["EvilTask"]) {
      add("trial", Encounter::Trial, row.number(peer::TrialColumn::Id), row.number(peer::TrialColumn::Mission),
          row.number(peer::TrialColumn::Level));
    }
    for (const Row& row : nobleHouses()) {
      const int mission = row.number(peer::NobleHouseColumn::Mission);
      add("noble house", Encounter::NobleHouse, row.number(peer::NobleHouseColumn::Id), mission,
          std::max(levelOfMonsters(mission), kLowestLevel));
    }
    return battles;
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
  // Gives the role a typical lineup of this level, in the equipment that players of this level can have.
  void prepareLineup(int level) { prepareLineup(level, chapterForLevel(level)); }
  // Prepares the lineup of players who have just reached the level of a chapter. They wear the equipment of the chapter
  // before.
  void prepareLineupForBeginningOf(int chapter) { prepareLineup(levelOfChapter(chapter), chapter - 1); }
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

  // Percentages of fights against a chapter's boss that players of his level win: in the equipment of his chapter, of
  // the chapter before, and of the first chapter. Against the first boss, they have no equipment in the last two cases.
  struct BossResults {
    int inOwnEquipment, inPreviousEquipment, inOldestEquipment;
  };
  BossResults percentWonAgainstBoss(int chapter) {
    const int mission = chapterRow(chapter).number(peer::StoryColumn::BossMission);
    const auto percentWonIn = [&](int equipmentChapter) {
      prepareLineup(levelOfMonsters(mission), equipmentChapter);
      return percentWon({.kind = Encounter::StoryBoss, .place = chapter, .mission = mission});
    };
    const int previousChapter = chapter == 1 ? kNoEquipment : chapter - 1;
    const int firstChapter = chapter == 1 ? kNoEquipment : 1;
    return {percentWonIn(chapter), percentWonIn(previousChapter), percentWonIn(firstChapter)};
  }

  // Returns the percentage of fights that the player wins against the master of the last noble house. Before each
  // fight, he has beaten this number of masters.
  int percentWonAgainstLastMaster(int mastersBeaten) {
    constexpr int kLastStage = 64, kFights = 40;
    int victories = 0;
    for (int i = 0; i < kFights; ++i) {
      // A victory closes the stage for today, so `today` must be reset.
      world.roles.change(*role, {{"nobleHouses", {{"open", mastersBeaten + 1}, {"today", 0}}}});
      const auto replies = request(EnterNobleHouse, nobleHouseBattle(kLastStage));
      const bool isWon = std::ranges::count(replies, EnterNobleHouse, idOf) > 0;
      if (isWon) ++victories;
    }
    return 100 * victories / kFights;
  }
  // Lets the player fight the master of a noble house as if this master had the usual strength.
  std::vector<peer::Packet> fightMasterOfUsualStrength(int stage) {
    constexpr int kUsualStrength = 100;  // percent
    const int mission = nobleHouses()[stage].number(peer::NobleHouseColumn::Mission);
    return fight({.kind = Encounter::NobleHouse, .place = stage, .mission = mission, .strength = kUsualStrength});
  }
  // Returns the life of the last fighter in the messages of a fight. In a noble house, this is the master.
  static uint32_t lifeOfMaster(const std::vector<peer::Packet>& messages) {
    constexpr size_t kUnitSize = 14;  // size of a fighter's record
    constexpr FieldAt<uint32_t> kLife{2};
    const auto units = std::ranges::find(messages, FightUnits, idOf);
    return units == messages.end() ? 0 : kLife.in(units->body, units->body.size() - kUnitSize);
  }

  static constexpr int kLastDreamlandStage = 100;  // last stage of the dreamland
  // Lets the player fight in the dreamland until his first defeat, and returns the stage of this defeat. Stops in the
  // last stage if he reaches it. Always chooses the first of the offered missions, and buys no powers.
  int stageOfDefeatInDreamland() {
    for (uint16_t stage = 1; stage < kLastDreamlandStage; ++stage) {
      const uint16_t mission = firstMissionInDreamland(stage);
      const auto replies = request(FightDream, peer::Body().u16(stage).u16(mission));
      const bool isWon = std::ranges::count(replies, FightDream, idOf) > 0;
      if (!isWon) return stage;
    }
    return kLastDreamlandStage;
  }
  uint16_t firstMissionInDreamland(uint16_t stage) {
    peer::Reader offer = find(request(OfferDream, peer::Body().u16(stage)), OfferDream);
    offer.u16();  // stage
    return offer.u16();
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
  int level_ = 1, equipmentChapter_ = kNoEquipment;  // last arguments of prepareLineup()
  MeasuredPlayback playback_;
};

// The map shows for each chapter the player level for which it is meant.
TEST_F(Battles, ChaptersSuitTheLevelsOnTheMap) {
  for (int chapter = 1; chapter <= chapterCount(); ++chapter) {
    SCOPED_TRACE("chapter " + std::to_string(chapter));
    const Encounter battle{.kind = Encounter::Story, .place = chapter};
    prepareLineupForBeginningOf(chapter);
    EXPECT_GE(percentWon(battle), 60) << "Players who have just reached this chapter's level must usually win there.";

    const bool isFirst = chapter == 1;
    if (isFirst) continue;
    prepareLineupForBeginningOf(chapter - 1);
    EXPECT_LE(percentWon(battle), 40)
        << "Players who have just reached the level of the chapter before must usually lose here.";
  }
}

// Players begin without equipment, and find better pieces in each chapter.
TEST_F(Battles, BossesNeedTheEquipmentOfTheirChapter) {
  for (int chapter = 1; chapter <= chapterCount(); ++chapter) {
    SCOPED_TRACE("boss of chapter " + std::to_string(chapter));
    const auto [inOwnEquipment, inPreviousEquipment, inOldestEquipment] = percentWonAgainstBoss(chapter);
    EXPECT_GE(inOwnEquipment, 60) << "In the equipment of this chapter, players must usually win.";
    EXPECT_LT(inPreviousEquipment, 50) << "In the equipment of the chapter before, players must usually lose.";
    EXPECT_LE(inOldestEquipment, chapter <= 2 ? 50 : 5)
        << "In their oldest equipment, players must usually lose, and from chapter 3 on nearly always.";
  }
}

TEST_F(Battles, DungeonsTrialsAndNobleHousesSuitTheirLevels) {
  constexpr int kFights = 40;
  constexpr int kThreefoldStrength = 300;  // percent
  for (auto& [name, battle, level, isMeantToBeEasy] : battlesInDungeonsTrialsAndNobleHouses()) {
    SCOPED_TRACE(name);
    prepareLineup(level);
    EXPECT_GE(percentWon(battle, kFights), 50)
        << "Players of level " << level << ", for whom this battle is meant, must win at least half of the fights.";

    if (isMeantToBeEasy) continue;  // only the very first battle
    battle.strength = kThreefoldStrength;
    EXPECT_LE(percentWon(battle, kFights), 40)
        << "Against monsters of three times the usual strength, players must usually lose.";
  }
}

TEST_F(Battles, MastersOfNobleHousesHaveHigherAndHigherLevels) {
  int levelBefore = 0;
  for (const Row& house : nobleHouses()) {
    const int level = levelOfMonsters(house.number(peer::NobleHouseColumn::Mission));  // the master fights alone
    EXPECT_GT(level, levelBefore) << house.text(peer::NobleHouseColumn::Master);
    levelBefore = level;
  }
}

// The rush river is a row of dungeons with several stages each. The first dungeon opens at level 20, when players wear
// the equipment of the second chapter.
TEST_F(Battles, FirstDungeonIsEasyOnlyInItsFirstStage) {
  constexpr int kFirstDungeon = 1, kLevel = 20, kEquipmentChapter = 2;
  prepareLineup(kLevel, kEquipmentChapter);
  const std::vector<int> missions = stagesOf(dungeonsOfRushRiver()[kFirstDungeon]);  // one for each stage
  for (size_t stage = 1; stage <= missions.size(); ++stage) {
    const Encounter battle{.kind = Encounter::River, .place = kFirstDungeon, .mission = missions[stage - 1]};
    if (stage == 1) {
      EXPECT_GE(percentWon(battle), 60) << "In the first stage, players must usually win.";
    } else {
      EXPECT_LE(percentWon(battle), 40) << "In stage " << stage << ", players must usually lose.";
    }
  }
}

// There are 64 noble houses. The masters of the last ones are very strong until the player has beaten them once. Then
// they become weaker, because he fights them again every day.
TEST_F(Battles, LastMasterIsEasierAfterTheFirstVictory) {
  constexpr int kLevel = 78, kEquipmentChapter = 8;
  constexpr int kAllMasters = 64, kAllButTheLast = 63;
  prepareLineup(kLevel, kEquipmentChapter);
  EXPECT_EQ(percentWonAgainstLastMaster(kAllButTheLast), 0)
      << "A player who has beaten all masters but the last one must always lose.";
  EXPECT_GT(percentWonAgainstLastMaster(kAllMasters), 50)
      << "A player who has beaten all masters before must usually win.";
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
      prepareLineup(level);
      EXPECT_LE(secondsOfNearlyAll([&] { return fight(stage); }), kMinute) << stages.table << ' ' << number;
    }
  }
}

// When the player enters a noble house for the first time, the server makes its master stronger than is usual at the
// master's level, but only from house 21 on. For comparison, the test also lets the player fight each master at the
// usual strength.
TEST_F(Battles, MasterOfThe21stNobleHouseIsTheFirstOneWhoIsStrongerThanUsual) {
  constexpr uint16_t kFirstStrongerMaster = 21;
  constexpr int kLevel = 100, kEquipmentChapter = 8;  // high enough to win all fights
  prepareLineup(kLevel, kEquipmentChapter);
  for (uint16_t house = 1; house <= kFirstStrongerMaster; ++house) {
    const uint32_t usualLife = lifeOfMaster(fightMasterOfUsualStrength(house));
    const uint32_t life = lifeOfMaster(request(EnterNobleHouse, nobleHouseBattle(house)));
    if (house < kFirstStrongerMaster) {
      EXPECT_LE(life, usualLife) << "The master of house " << house << " must not be stronger than usual.";
    } else {
      EXPECT_GT(life, usualLife) << "The master of house " << house << " must be stronger than usual.";
    }
  }
}

TEST_F(Battles, StrongerLineupsGetFurtherInTheDreamlandButNotToItsEnd) {
  constexpr int kRuns = 12;
  int averageOfWeakerPlayers = 0;
  for (const int level : {30, 45, 60, 75}) {
    int sumOfStages = 0;
    for (int i = 0; i < kRuns; ++i) {
      wait(kDay);  // players have only two runs a day
      prepareLineup(level);
      sumOfStages += stageOfDefeatInDreamland();
    }
    const int averageStage = sumOfStages / kRuns;
    EXPECT_GT(averageStage, averageOfWeakerPlayers)
        << "Players of level " << level << " must get further than weaker ones.";
    EXPECT_LT(averageStage, kLastDreamlandStage) << "Players of level " << level << " must not reach the end.";
    averageOfWeakerPlayers = averageStage;
  }
}

}  // namespace
