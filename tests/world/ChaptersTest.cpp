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

// Checks how often typical lineups win. A typical lineup has all heroes that a player of its level can have, in the
// equipment that he has found so far.
class Battles : public testing::Test, protected PlayedWorld {
 protected:
  // Percentages of victories: at least so many where the lineup belongs, and at most so many where it doesn't yet.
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

  // Returns the best equipment that a hero can find in a chapter: the ids by the kinds of the pieces. Chapter 0 stands
  // for a newcomer without equipment.
  std::map<int, uint16_t> equipmentFrom(int number, const Hero& hero) const {
    constexpr int kAnyClass = 4;
    std::map<int, uint16_t> best;
    std::map<int, int> quality;
    for (const int mission : missionsOf(world, number)) {
      const Row& drops = world.tables["DesignDrop"][missionRow(mission).number(peer::MissionColumn::Drop)];
      for (size_t i = 0; i < static_cast<size_t>(drops.number(peer::DropColumn::Count)); ++i) {
        const Thing thing = thingAt(drops, peer::DropColumn::Drops + 4 * i);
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
  // Makes the role a typical player of this level, with the equipment of a chapter.
  void prepareLineup(int level, int equipmentChapter) {
    level_ = level;
    equipmentChapter_ = equipmentChapter;
    role->level = static_cast<uint16_t>(level);
    role->experience = 0;
    role->equipment.clear();
    int16_t slot = 1;
    // The best partners have joined last, so they get the first slots.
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

  // Returns the percentage of victories.
  int wins(Encounter encounter, int fights = 200) {
    constexpr int kFightsPerLineup = 4;  // then the lineup gets other pieces, because their stats are random
    int won = 0;
    for (int i = 0; i < fights; ++i) {
      if (i % kFightsPerLineup == 0) prepareLineup(level_, equipmentChapter_);
      if (encounter.kind == Encounter::Story) encounter.mission = random_.oneOf(missionsOf(world, encounter.place));
      won += simulateFight(world, *role, encounter, random_).isWon();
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
      world.random = peer::Random(i);  // so that the rewards of the last fight don't affect this one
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
  int level_ = 1, equipmentChapter_ = 0;  // arguments of prepareLineup()
  MeasuredPlayback playback_;
};

TEST_F(Battles, ChaptersSuitTheLevelsOnTheMap) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int number = row.number(peer::StoryColumn::Id);
    const Encounter story{Encounter::Story, number};
    prepareLineup(row.number(peer::StoryColumn::Level), number - 1);
    EXPECT_GE(wins(story), kOften) << row.text(peer::StoryColumn::Name)
                                   << " is too hard for players who have just reached its level.";
    if (number == 1) continue;
    prepareLineup(levelOfChapter(number - 1), std::max(number - 2, 0));
    EXPECT_LE(wins(story), kRarely) << row.text(peer::StoryColumn::Name)
                                    << " is too easy for players at the level of the chapter before.";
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
    EXPECT_GE(wins(boss), kOften) << name;
    prepareLineup(level, number - 1);
    EXPECT_LT(wins(boss), 50) << name << ", in the equipment of the chapter before";
    prepareLineup(level, std::min(number - 1, 1));
    EXPECT_LE(wins(boss), number > 2 ? 5 : 50) << name << ", in a newcomer's equipment";
  }
}

// Outside the story, players of the required level win at least half of their fights. But against monsters of three
// times the strength they rarely win, so the usual ones aren't much too weak.
TEST_F(Battles, DungeonsTrialsAndNobleHousesSuitTheirLevels) {
  constexpr int kLowestLevel = 20, kFights = 40;  // the adventure hub opens at this level
  const int easyFirstMission = world.tables["ldlhBaseData"][1].number(peer::DungeonColumn::Missions);
  const auto check = [&](Encounter encounter, int level) {
    prepareLineup(level, chapterForLevel(level));
    const std::string where =
        "part " + std::to_string(encounter.kind) + ", mission " + std::to_string(encounter.mission);
    EXPECT_GE(wins(encounter, kFights), 50) << where;
    if (encounter.mission == easyFirstMission) return;
    encounter.strength = 300;
    EXPECT_LE(wins(encounter, kFights), kRarely) << where;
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
  int levelBefore = 0;
  for (const Row& row : world.tables["MingmenTask"]) {
    const int mission = row.number(peer::NobleHouseColumn::Mission);
    const int level = levelOfMonsters(mission);
    EXPECT_GT(level, levelBefore) << "Each master has a higher level than the one before.";
    levelBefore = level;
    check({Encounter::NobleHouse, row.number(peer::NobleHouseColumn::Id), mission}, std::max(level, kLowestLevel));
  }
}

// Players who have just opened the adventure hub have the equipment of the second chapter.
TEST_F(Battles, FirstRushRiverBeginsEasyAndGetsHarder) {
  constexpr int kRiver = 1, kLevel = 20, kEquipmentChapter = 2;
  prepareLineup(kLevel, kEquipmentChapter);
  const std::vector<int> stages =
      world.tables["ldlhBaseData"][kRiver].nonZeroNumbers(peer::DungeonColumn::Missions, 20);
  EXPECT_GE(wins({Encounter::River, kRiver, stages.front()}), kOften);
  for (const int stage : stages | std::views::drop(1)) {
    EXPECT_LE(wins({Encounter::River, kRiver, stage}), kRarely) << "stage with mission " << stage;
  }
}

// The last masters are stronger until the first victory over them. Afterwards, players fight them every day.
TEST_F(Battles, LastMasterIsEasierAfterTheFirstVictory) {
  constexpr int kLastStage = 64, kFights = 40;
  const auto victories = [&](int firstStageNeverWon) {
    int won = 0;
    for (int i = 0; i < kFights; ++i) {
      world.roles.change(*role, {{"nobleHouses", {{"open", firstStageNeverWon}, {"today", 0}}}});
      const auto replies = request(EnterNobleHouse, peer::Body().u16(kLastStage).u16(0));
      const bool isWon = std::ranges::count(replies, EnterNobleHouse, idOf) > 0;
      if (isWon) ++won;
    }
    return won;
  };
  prepareLineup(78, 8);
  EXPECT_EQ(victories(kLastStage), 0);
  EXPECT_GT(victories(kLastStage + 1), kFights / 2);
}

// Clients play each fight back to its end before they request the next one.
TEST_F(Battles, PlaybackEndsBeforeTheNextBattleIsDue) {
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
              kMinute);
    EXPECT_LE(playHundredFights([&] { return fightAgainst(*role); }).seconds[kNearlyAll], kMinute) << "in a duel";
  }
  for (const auto& [kind, table, stage, mission] :
       {std::tuple{Encounter::Trial, "EvilTask", size_t{peer::TrialColumn::Id}, size_t{peer::TrialColumn::Mission}},
        {Encounter::NobleHouse, "MingmenTask", size_t{peer::NobleHouseColumn::Id},
         size_t{peer::NobleHouseColumn::Mission}}}) {
    for (const Row& row : world.tables[table]) {
      if (row.number(stage) % 8 != 0) continue;
      const int id = row.number(mission), level = std::max(levelOfMonsters(id), 20);
      prepareLineup(level, chapterForLevel(level));
      const Encounter encounter{kind, row.number(stage), id};
      EXPECT_LE(playHundredFights([&] { return fight(encounter); }).seconds[kNearlyAll], kMinute)
          << table << ' ' << row.number(stage);
    }
  }
}

TEST_F(Battles, MastersAreStrongerThanOtherMonstersFromStage21On) {
  constexpr int kLastUsualStage = 20;
  const auto lifeOfLastMonster = [](const std::vector<peer::Packet>& messages) {
    constexpr size_t kUnitSize = 14, kLife = 2;
    const auto units = std::ranges::find(messages, FightUnits, idOf);
    return units == messages.end() ? 0 : at<uint32_t>(units->body, units->body.size() - kUnitSize + kLife);
  };
  prepareLineup(100, 8);
  for (uint16_t stage = 1; stage <= 21; ++stage) {
    const int mission = world.tables["MingmenTask"][stage].number(peer::NobleHouseColumn::Mission);
    const uint32_t usualLife = lifeOfLastMonster(fight({Encounter::NobleHouse, stage, mission}));
    const uint32_t life = lifeOfLastMonster(request(EnterNobleHouse, peer::Body().u16(stage).u16(0).u16(0)));
    EXPECT_EQ(life > usualLife, stage > kLastUsualStage) << "stage " << stage;
  }
}

// The player always chooses the first of the offered missions, and buys no powers.
TEST_F(Battles, StrongerLineupsGetFurtherInTheDreamlandButNotToItsEnd) {
  constexpr int kStages = 100, kRuns = 12;
  const auto stagesWon = [&] {
    for (uint16_t stage = 1; stage <= kStages; ++stage) {
      const auto offer = request(OfferDream, peer::Body().u16(stage));
      const bool isStageOpen = !offer.empty() && !isRefused(offer);
      if (!isStageOpen) return stage - 1;
      peer::Reader missions(offer.front().body);
      missions.u16();
      request(FightDream, peer::Body().u16(stage).u16(missions.u16()));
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
