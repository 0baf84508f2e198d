#include "Classes/GameLogic/ScriptedBattle.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/GameLogic/Time.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/WaitState.h"
#include "tests/model/Fixture.h"
#include "tests/support/AnalyticsRecorder.h"

namespace Halvorn::Data {
namespace {

class PlayerTest : public ModelTest {};

TEST_F(PlayerTest, ObjectsAreFoundByKindAndUniqueIdOrById) {
  constexpr uint64_t kUid = 5;
  CItem* item = g_player.Put(CItem::CreateItem(kItem, kUid));
  EXPECT_EQ(g_player.Get(kUid, EType::Item), item);
  EXPECT_EQ(g_player.Get(kUid, EType::Equip), nullptr);
  for (const int invalidKind : {5, 6, 255}) {
    EXPECT_EQ(g_player.Get(kUid, static_cast<EType>(invalidKind)), nullptr);
  }

  EXPECT_EQ(g_player.FindItemByID(kItem), item);
  EXPECT_EQ(g_player.FindItemByID(0), nullptr);
  EXPECT_EQ(g_player.GetItemById(kOtherItem), nullptr);
}

TEST_F(PlayerTest, OnlyObjectsWithAKnownIdAndANewUniqueIdAreAdded) {
  constexpr uint64_t kUid = 5, kUnusedUid = 6;
  constexpr uint16_t kUnknownItem = 0;
  g_player.Put(CItem::CreateItem(kItem, kUid));
  EXPECT_EQ(g_player.Put(CItem::CreateItem(kOtherItem, kUid)), nullptr) << "the unique id is in use";
  EXPECT_EQ(g_player.GetItem(kUid)->GetID(), kItem);
  EXPECT_EQ(g_player.Put(CItem::CreateItem(kUnknownItem, kUnusedUid)), nullptr) << "no item has this id";
}

TEST_F(PlayerTest, UsedItemsAreReportedToAnalytics) {
  AnalyticsRecorder recorder;
  CItem* pile = g_player.Put(CItem::CreateItem(kItem, 5));
  pile->SetPileNum(10);
  EXPECT_TRUE(recorder.lines.empty()) << "the pile has grown";
  pile->SetPileNum(7);
  EXPECT_EQ(recorder.lines, std::vector<std::string>{str(kItem) + " used 3"});
}

TEST_F(PlayerTest, APileIsDeletedWithItsLastItem) {
  constexpr uint64_t kPile = 5;
  CItem* pile = g_player.Put(CItem::CreateItem(kItem, kPile));
  pile->SetPileNum(7);
  pile->SetSaleNum(8);
  EXPECT_EQ(pile->GetSaleNum(), 1u) << "the player can't sell more items than he has, so the number doesn't change";
  EXPECT_FALSE(g_player.DestoryAssignItem(kPile, EType::Item, 8)) << "the pile has only seven items";
  EXPECT_EQ(pile->GetPileNum(), 7u);

  EXPECT_TRUE(g_player.DestoryAssignItem(kPile, EType::Item, 7));
  EXPECT_EQ(g_player.GetItem(kPile), nullptr);
  EXPECT_FALSE(g_player.DestoryAssignItem(kPile, EType::Item, 0)) << "the pile doesn't exist any more";
  constexpr auto kInvalidKind = static_cast<EType>(9);
  EXPECT_FALSE(g_player.DestoryAssignItem(kPile, kInvalidKind));
}

TEST_F(PlayerTest, RewardedItemsJoinTheirPile) {
  constexpr uint64_t kPile = 1, kSecondPile = 2, kThirdPile = 3;
  const auto addItems = [](uint64_t uid, uint32_t count) {
    return g_player.UpdatePlayerItemInfo(uid, kItem, ThingKind::Item, count);
  };
  EXPECT_TRUE(addItems(kPile, 4));
  EXPECT_TRUE(addItems(kSecondPile, 3));
  EXPECT_EQ(g_player.GetItem(kPile)->GetPileNum(), 4u + 3u);
  EXPECT_EQ(g_player.GetItem(kSecondPile), nullptr) << "these items are in the first pile";

  EXPECT_TRUE(addItems(kPile, UINT32_MAX));
  EXPECT_EQ(g_player.AddToPile(kPile, kItem, 2)->GetPileNum(), UINT32_MAX) << "the number must not overflow";

  g_player.GetItem(kPile)->SetPileNum(0);
  EXPECT_TRUE(addItems(kThirdPile, 2));
  EXPECT_EQ(g_player.GetItem(kPile), nullptr) << "a new pile replaces an empty one";
  EXPECT_EQ(g_player.GetItemById(kItem)->uid, kThirdPile);
}

TEST_F(PlayerTest, RewardsOfEachKindAreAdded) {
  constexpr uint64_t kUid = 1;  // objects of different kinds can have the same unique id
  const CEquip::Stats stats = {1, 2, 3, 4};
  constexpr uint32_t kOpenGemSlots = 0x0102;  // the client reads only the low byte
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(kUid, pieceId(1, 1), ThingKind::Equip, 1, &stats, kOpenGemSlots));

  const CEquip* piece = g_player.GetEquip(kUid);
  ASSERT_TRUE(piece);
  EXPECT_EQ(piece->stats, stats);
  EXPECT_EQ(piece->openGemSlots, 0x02);

  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(kUid, kSkill, ThingKind::Skill, 1));
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(kUid, kPartner, ThingKind::Hero, 1));
  EXPECT_EQ(g_player.GetHero(kUid)->owner, &g_player);
}

TEST_F(PlayerTest, RewardsWithAnUnknownIdAreNotAdded) {
  constexpr uint16_t kUnknownId = 60000;
  for (const uint8_t kind : {0, 1, 2, 3, 4, 5}) {
    EXPECT_FALSE(g_player.UpdatePlayerItemInfo(9, kUnknownId, kind, 1)) << "kind " << +kind;
  }
}

TEST_F(PlayerTest, OnlyHeroesInOpenSlotsCountForCombatPower) {
  constexpr int kPowerOfHero = 13 * 10 + 2;  // if all properties are 10; life and energy count only a tenth
  for (int16_t slot = 0; slot < 3; slot++) {
    addHero(kPartner + slot, 1 + slot, slot)->properties.fill(10);
  }
  addHero(13, 9)->properties.fill(10);  // this hero isn't in the lineup
  g_player.openLineupSlots = 2;
  EXPECT_EQ(g_player.GetNowDisplayHeroNum(), 2);
  EXPECT_EQ(g_player.UpdateBattleValue(), 2 * kPowerOfHero);
  g_player.openLineupSlots = 255;  // more than the lineup has
  EXPECT_EQ(g_player.UpdateBattleValue(), 3 * kPowerOfHero);
}

TEST_F(PlayerTest, HeroesAreFoundByTheirLineupSlot) {
  constexpr uint64_t kUid = 3;
  constexpr uint16_t kSlot = 2, kEmptySlot = 5, kMissingSlot = 0xFFFF;
  addHero(kPartner, kUid, kSlot);
  EXPECT_EQ(g_player.UidFromPos(kSlot), kUid);
  EXPECT_FALSE(g_player.PosHasHero(kEmptySlot));
  EXPECT_FALSE(g_player.PosHasHero(kMissingSlot));
  EXPECT_EQ(g_player.GetHeroIDFromDisplayList(7), 0u) << "the lineup has no slot 7";
}

TEST_F(PlayerTest, ExperienceRaisesTheLevelAndOpensPositions) {
  g_player.SetLevel(9);
  EXPECT_EQ(g_player.openBattlePositions, 1);
  g_player.LevelUp(2 * kExperiencePerLevel + 50);
  EXPECT_EQ(g_player.level, 9 + 2);
  EXPECT_EQ(g_player.GetExp(), 50u);
  EXPECT_EQ(g_player.openBattlePositions, 2) << "level 10 opens the second position";
}

TEST_F(PlayerTest, TheHighestLevelIs100) {
  std::vector<Row> levels;
  for (int level = 1; level <= 120; level++) {
    levels.push_back({{LevelColumn::Level, str(level)}, {LevelColumn::Experience, str(kExperiencePerLevel)}});
  }
  load(tables().playerBaseDataList, levels);
  g_player.SetLevel(99);
  g_player.LevelUp(300);
  EXPECT_EQ(g_player.level, 100);
  EXPECT_EQ(g_player.GetExp(), 300u - kExperiencePerLevel);
  g_player.LevelUp(300);
  EXPECT_EQ(g_player.GetExp(), 300u - kExperiencePerLevel) << "a player of the highest level gains no experience";
}

TEST_F(PlayerTest, ThreeHeartbeatsWithoutReplyMeanALostConnection) {
  constexpr uint32_t kConnectionLost = 391;  // text id
  constexpr int kSecondsBetweenHeartbeats = 15;
  std::vector<uint32_t> tips;
  int lostConnections = 0;
  g_uiCallbacks.floatingTip = [&tips](uint32_t textId) { tips.push_back(textId); };
  g_uiCallbacks.connectionLost = [&lostConnections] { lostConnections++; };
  const auto passSeconds = [](int seconds) {
    for (int second = 0; second < seconds; second++) {
      g_player.SendHeartBeat(1);  // the game calls this function in each frame
    }
  };
  const uint8_t& heartbeatsWithoutReply = g_login.cWaitHeartBeatTime;
  const float& secondsSinceHeartbeat = g_login.dwHeartBeatTime;

  passSeconds(100);
  EXPECT_EQ(secondsSinceHeartbeat, 0) << "heartbeats begin only when the player is signed in";

  g_bLoginServerHeartBeat = true;  // the player is signed in
  passSeconds(3 * kSecondsBetweenHeartbeats);
  EXPECT_EQ(heartbeatsWithoutReply, 3);
  EXPECT_EQ(lostConnections, 0);

  g_player.SendHeartBeat(0.1f);  // in the next frame
  EXPECT_EQ(lostConnections, 1);
  EXPECT_EQ(tips, std::vector<uint32_t>{kConnectionLost});
  EXPECT_EQ(heartbeatsWithoutReply, 0) << "the count begins anew for the next connection";
}

// --- The story ---

TEST_F(PlayerTest, AVictoryInTheNextChapterOpensIt) {
  const auto winIn = [](uint16_t chapter) {
    g_player.SetStoryProcess({.chapterId = chapter, .boss = 1, .missionId = 0});
  };
  g_guide.GuideId = GuideStep::SecondBoss;
  int guideSteps = 0;
  g_uiCallbacks.guideAdvanced = [&guideSteps] { guideSteps++; };
  winIn(2);
  EXPECT_EQ(g_player.GetStoryProcess(), 0) << "chapter 1 isn't open yet";

  for (uint16_t chapter = 1; chapter <= 3; chapter++) {
    winIn(chapter);
  }
  EXPECT_EQ(g_player.GetStoryProcess(), 3);
  EXPECT_EQ(g_campaign.LastSelectChapter, 3) << "the idle battles move on to the new chapter";
  EXPECT_EQ(g_guide.GuideId, GuideStep::SecondBoss + 1) << "the guide has waited for chapter 3";
  EXPECT_EQ(guideSteps, 1);
}

TEST_F(PlayerTest, AChapterHasItsLatestStatistics) {
  constexpr uint16_t kChapter = 3, kOtherChapter = 4, kUnknownChapter = 9;
  constexpr int kId = 0;  // column
  load(tables().chapterBaseDataList, {{{kId, str(kChapter)}}, {{kId, str(kOtherChapter)}}});
  GameNet::SSCTaskInfo record{};
  record.chapterId = kChapter;
  g_player.PutAStory(CStory::ConstructStory(record));
  record.winRate = 95;
  g_player.PutAStory(CStory::ConstructStory(record));
  EXPECT_EQ(g_player.GetAStory(kChapter)->info.winRate, 95);
  EXPECT_EQ(g_player.GetAStory(kOtherChapter), nullptr) << "the server has sent no statistics for this chapter";

  record.chapterId = kUnknownChapter;
  EXPECT_EQ(CStory::ConstructStory(record), nullptr);
  g_player.PutAStory(nullptr);  // has no effect
}

TEST_F(PlayerTest, TheTimeToGainExperienceDependsOnTheChapter) {
  constexpr uint32_t kExperience = 1550;
  const struct {
    uint32_t experiencePerHour;
    uint32_t hours, minutes;
  } kCases[] = {
      {600, 2, 35},  // 1200 in two hours, and 350 in 35 minutes
      {59, 26, 16},  // 1534 in 26 hours, and about 16 in 16 minutes
      {0, 0, 0},     // unknown
  };
  for (const auto& c : kCases) {
    CStory chapter;
    chapter.info.experiencePerHour = c.experiencePerHour;
    const CStory::Duration duration = chapter.TimeToGain(kExperience);
    EXPECT_EQ(duration.hours, c.hours) << c.experiencePerHour << " experience per hour";
    EXPECT_EQ(duration.minutes, c.minutes) << c.experiencePerHour << " experience per hour";
  }
}

namespace MissionColumn {  // each monster has three columns: id, kind and level
enum { Id, UsedSlots = 19, FirstMonster, FirstLevel = 22, SecondMonster, LastMonster = 41 };
}

TEST_F(PlayerTest, AMissionCreatesItsMonsters) {
  constexpr uint16_t kMission = 5, kMonster = 70, kUnknownMonster = 71;
  constexpr int kMonsterId = 0;  // column
  load(tables().monsterBaseDataList, {{{kMonsterId, str(kMonster)}}});
  using namespace MissionColumn;
  load(tables().missionBaseDataList, {{{Id, str(kMission)},
                                       {UsedSlots, "9"},  // one more than there are
                                       {FirstMonster, str(kMonster)},
                                       {FirstLevel, "12"},
                                       {SecondMonster, str(kUnknownMonster)},
                                       {LastMonster, str(kMonster)}}});

  auto mission = CMission::CreateMission(kMission);
  mission->MallocTaskMonster();
  mission->MallocTaskMonster();  // replaces the monsters
  ASSERT_NE(mission->GetMonsterSide().GetBattleHero(0), nullptr);
  EXPECT_EQ(mission->GetMonsterSide().GetBattleHero(0)->GetLevel(), 12);
  EXPECT_EQ(mission->GetMonsterSide().GetBattleHero(1), nullptr) << "the configuration lacks this monster";

  EXPECT_TRUE(mission->IsAllTaskMonsterDie()) << "the configuration gives monsters no life";
  mission->GetMonsterSide().GetBattleHero(0)->properties[PROPERTY_LIFE] = 1;
  EXPECT_FALSE(mission->IsAllTaskMonsterDie());
}

TEST_F(PlayerTest, MissionsAreStoredById) {
  load(tables().missionBaseDataList, {{{MissionColumn::Id, "5"}}, {{MissionColumn::Id, "7"}}});
  EXPECT_TRUE(g_player.AddMission(CMission::CreateMission(5)));
  EXPECT_FALSE(g_player.AddMission(CMission::CreateMission(5))) << "the player already has this mission";
  EXPECT_EQ(g_player.GetMission(7), nullptr) << "the player doesn't have this mission";
}

TEST_F(PlayerTest, TheNextMissionOfASectionHasTheHighestId) {
  load(tables().missionBaseDataList, {{{MissionColumn::Id, "5"}}, {{MissionColumn::Id, "7"}}});
  CSection section;
  EXPECT_EQ(section.getExecuteMission(), nullptr) << "the section is empty";
  for (const uint16_t id : {7, 5}) {
    section.missions[id] = CMission::CreateMission(id);
  }
  EXPECT_EQ(section.getExecuteMission()->GetId(), 7);
}

// --- Rewards, races and shops ---

// There are 64 chests: for 10, 20, and so on up to 640 points. The client stores a bit for each opened chest.
TEST_F(PlayerTest, AVitalityChestOpensAtEachTenthPoint) {
  constexpr uint64_t kFirstChest = 1, kLastChest = uint64_t{1} << 63;
  for (const uint16_t points : {0, 9, 10, 640, 650}) {
    g_player.SetVitalityGiftFlag(points);
  }
  EXPECT_EQ(g_player.openedVitalityChests, kFirstChest | kLastChest);
  EXPECT_TRUE(g_player.IsGetVitalityReward(10));
  EXPECT_FALSE(g_player.IsGetVitalityReward(650)) << "the last chest is for 640 points";
}

// In the level race, the reward for reaching a level is only for a limited number of players.
TEST_F(PlayerTest, RacesCountClaimableRewards) {
  constexpr int32_t kLevelRace = 1, kLevelRaceRow = 0;  // id and index of the event
  constexpr int32_t kNoLimit = -1;
  constexpr int kGoal = 1;  // column
  load(tables().activeChongjiData, {{{kGoal, "5"}}, {{kGoal, "10"}}, {{kGoal, "10"}}, {{kGoal, "90"}}});
  load(tables().activeZhanliData, {{{kGoal, "100"}}});  // the combat-power race

  g_player.SetLevel(10);
  ServerEvent* levelRace = g_player.FindServerEvent(kLevelRace);
  levelRace->claimed = 0b0001;  // the first reward
  g_player.LoadKfHuodongRewardState();
  for (const int32_t placesLeft : {5, 0, kNoLimit, 5}) {
    g_player.AddKfHuodongLeftNum(kLevelRaceRow, placesLeft);
  }
  EXPECT_EQ(g_player.GetKfHuodongRewardCJNum(), 0) << "the race hasn't begun";

  levelRace->running = 1;
  EXPECT_EQ(g_player.GetKfHuodongRewardCJNum(), 1)
      << "only the third one: the others are claimed, have no places left, or need a higher level";
  EXPECT_EQ(g_player.GetKfHuodongRewardAllNum(), 1) << "the combat-power race has no reward for the player";
}

TEST_F(PlayerTest, MissingRacesAndGoalsHaveNoValues) {
  // There are ten races, with the indices 0 to 9. Race 0 has one goal, and the name of the first player who reached it.
  constexpr int32_t kGoal = 0, kSecondGoal = 1, kMissingGoal = 99, kNegativeGoal = -1;
  g_player.AddKfHuodongFirstName(0, "");
  g_player.SetKfHuodongFirstName(0, kGoal, "青崖");
  EXPECT_EQ(g_player.GetKfHuodongFirstName(0, kGoal), "青崖");

  for (const int32_t race : {-1, 0, 9, 10, INT32_MAX}) {
    g_player.SetKfHuodongLeftNum(race, kMissingGoal, 1);       // has no effect
    g_player.SetKfHuodongRewardState(race, kNegativeGoal, 1);  // has no effect
    EXPECT_EQ(g_player.GetKfHuodongLeftNum(race, kMissingGoal), 0);
    EXPECT_EQ(g_player.GetKfHuodongFirstName(race, kSecondGoal), "none");
  }
}

TEST_F(PlayerTest, PurchasesAreCountedByShop) {
  constexpr uint8_t kLastShop = 5, kUnknownShop = 6;
  for (const uint8_t shop : {kLastShop, kUnknownShop}) {
    g_player.InitShopBuyItemLimit({.id = kItem, .shop = shop, .unread = 0, .bought = 3});
  }
  EXPECT_EQ(+g_player.GetShopBuyItemLimitByTypeAndID(kItem, kLastShop)->bought, 3);
  EXPECT_EQ(+g_player.GetShopBuyItemLimitByTypeAndID(kOtherItem, kLastShop)->bought, 0)
      << "the player has bought none of these";
  EXPECT_EQ(g_player.GetShopBuyItemLimitByTypeAndID(kItem, kUnknownShop), nullptr);
}

TEST_F(PlayerTest, TheGuildsLevelDecidesTheSizeOfItsShop) {
  g_united.level = 3;
  g_player.SetUnitedSJMBParam(CPlayer::ShopGoods(9));
  EXPECT_EQ(g_player.GetUnitedSJMBParam().size(), 3u + 1u) << "the shop has one slot more than the guild has levels";
}

// In names, LDLH is the rush river, and BHG the valley.
TEST_F(PlayerTest, TheValleyHasOneDungeonLessThanTheRushRiver) {
  constexpr size_t kLastOfRushRiver = 7;
  GameNet::SSCInstanceInfo dungeon{};
  dungeon.progress = 3;
  g_player.SetLDLHinfo(kLastOfRushRiver, dungeon);
  g_player.SetBHGinfo(kLastOfRushRiver, dungeon);
  EXPECT_EQ(g_player.GetLDLHinfo(kLastOfRushRiver)->progress, 3);
  EXPECT_EQ(g_player.GetBHGinfo(kLastOfRushRiver), nullptr);
}

// --- Battles without a server ---

// The guided duel belongs to the beginner's guide. The client simulates it.
class GuidedDuelTest : public ModelTest {
 protected:
  static constexpr int kFirstOpponentSlot = 8;  // in the record of the duel

  // Each opponent dies at the second attack, so the player's two heroes need two rounds.
  void SetUp() override {
    ModelTest::SetUp();
    add(own_, {.slot = 0, .heroId = kLeadHero, .life = 500, .attack = 60});
    add(own_, {.slot = 2, .heroId = kPartner, .life = 1, .attack = 60});
    add(opponents_, {.slot = 0, .heroId = kOtherPartner, .life = 100, .attack = 999});
    add(opponents_, {.slot = 4, .heroId = 12, .life = 90, .attack = 999});
  }

  CBattleHeros own_, opponents_;
  CBattleData record_{};

 private:
  struct Fighter {
    size_t slot;
    uint16_t heroId;
    float life, attack;
  };
  void add(CBattleHeros& side, const Fighter& fighter) {
    CHero* hero = addHero(fighter.heroId, 100u + fighter.heroId);
    std::array<float, kHeroProperties> properties{};
    properties[PROPERTY_LIFE] = fighter.life;
    properties[PROPERTY_HIGH_ATTACK] = fighter.attack;
    hero->SetProperties(properties);
    side.SetBattleHero(fighter.slot, hero);
  }
};

TEST_F(GuidedDuelTest, TheDuelIsWonWithoutAServer) {
  simulateGuidedDuel(own_, opponents_, record_);
  EXPECT_EQ(record_.result, 3) << "all own heroes are alive, so the victory is worth three stars";
  EXPECT_EQ(record_.totalRounds, 2);
  EXPECT_EQ(record_.storedRounds, 2);
  // The fixture sets these lives.
  EXPECT_EQ(record_.life[0], 500);
  EXPECT_EQ(record_.maxLife[kFirstOpponentSlot + 4], 90);
  const BattleAction& secondAction = record_.rounds[0].actions[1];
  EXPECT_EQ(+secondAction.head.slot, kFirstOpponentSlot);
  EXPECT_EQ(+secondAction.targets[0].value, -2) << "opponents do hardly any damage, however strong they are";
  EXPECT_FALSE(opponents_.IsAllDie()) << "the duel doesn't change the heroes themselves";
}

TEST_F(GuidedDuelTest, ADeadHeroCostsAStar) {
  own_.GetBattleHero(0)->properties[PROPERTY_LIFE] = 1;    // the opponents attack this hero
  own_.GetBattleHero(2)->properties[PROPERTY_LIFE] = 500;  // so that he can win alone
  simulateGuidedDuel(own_, opponents_, record_);
  EXPECT_EQ(record_.result, 2) << "a victory with one dead hero is worth two stars";
}

// The scripted battle, which new players see before they create their role. Heroes 1 and 10 are in the slots 0 and 2 of
// the first team. Hero 13 is the second team, and has slot 8.
class ScriptedBattleTest : public ModelTest {
 protected:
  static constexpr size_t kMonsterSlot = 8;  // slot of hero 13 in the record of the battle

  void SetUp() override {
    ModelTest::SetUp();
    constexpr size_t kSlotsOfFirstTeam = 8;
    constexpr int kHero = 1, kLife = 2;  // columns
    CPlayBattle& script = tables().playBattle;
    std::vector<Row> units(kSlotsOfFirstTeam);
    units[0] = {{kHero, "1"}, {kLife, "50"}};
    units[2] = {{kHero, "10"}};
    units.push_back({{kHero, "13"}, {kLife, "40"}});
    load(script, units);

    // The battle has two rounds of two actions. A round begins with the first action and with each action of slot 0.
    enum { Actor, Skill, TargetCount, FirstTarget, SecondTarget = 5, SecondValue };
    load(script.actions,
         {{{Actor, "8"}, {TargetCount, "1"}},
          {{Actor, "2"}, {Skill, str(kSkill)}, {TargetCount, "2"}, {SecondTarget, "8"}, {SecondValue, "-30"}},
          {{Actor, "0"}},
          {{Actor, "9"}}});
    loadScriptedBattle(script, g_BattleData);
  }
};

// The fixture has written this battle of two heroes and a monster to the configuration.
TEST_F(ScriptedBattleTest, TheRecordIsReadFromTheConfiguration) {
  EXPECT_EQ(g_BattleData.heroCount, 2);
  EXPECT_EQ(g_BattleData.monsterCount, 1);
  EXPECT_EQ(g_BattleData.storedRounds, 2);
  EXPECT_EQ(g_BattleData.totalRounds, 2);
  EXPECT_EQ(g_BattleData.rounds[1].count, 2);
  const BattleAction& action = g_BattleData.rounds[0].actions[1];
  EXPECT_EQ(+action.head.skillId, kSkill);
  EXPECT_EQ(action.targetCount(), 2);
  EXPECT_EQ(+action.targets[1].value, -30);
}

TEST_F(ScriptedBattleTest, ThePlayerHasTheHeroesOfTheBattleUntilItsEnd) {
  constexpr int kDuel = 2;
  g_player.InitPlayBattleData();
  EXPECT_EQ(g_player.GetHeroFromDisplayList(0)->GetLife(), 50);
  EXPECT_EQ(g_BattleData.life[kMonsterSlot], 40);
  EXPECT_EQ(+g_arena.RankPlayerInfo.heroes[0].id, 13) << "hero 13 belongs to the opponent";
  EXPECT_EQ(g_battle.mPVPorPVE, kDuel);

  g_player.ClearPlayBattleData();
  EXPECT_EQ(g_player.GetHeroFromDisplayList(0), nullptr);
  EXPECT_EQ(+g_arena.RankPlayerInfo.combatPower, -1) << "there is no opponent any more";
}

TEST_F(ScriptedBattleTest, ATargetIsTheFirstLivingHeroIfTheWantedOneIsDead) {
  g_player.InitPlayBattleData();
  CHero* living = g_player.GetHeroFromDisplayList(0);
  CHero* dead = g_player.GetHeroFromDisplayList(2);  // the configuration gives this hero no life
  CBattleHeros& side = g_player.GetBattleSide();
  EXPECT_TRUE(side.IsAllDie()) << "there are no heroes yet";

  constexpr size_t kDead = 0, kLiving = 4, kMissingSlot = 7;
  side.SetBattleHero(kDead, dead);
  side.SetBattleHero(kLiving, living);
  side.SetBattleHero(kMissingSlot, living);  // has no effect
  EXPECT_EQ(side.getDeadHeroNum(), 1);

  size_t slot = kDead;  // receives the slot of the target
  EXPECT_EQ(side.getValidTargetHero(slot), living);
  EXPECT_EQ(slot, kLiving);

  g_player.ClearPlayBattleData();
  EXPECT_TRUE(side.IsAllDie()) << "the heroes left the player at the end of the battle";
}

TEST_F(ScriptedBattleTest, MonstersLoseLifeUntilTheyAreDead) {
  constexpr int kLife = 40;
  constexpr size_t kMonster = 0, kMissingMonster = 8;
  const auto changeLife = [](size_t monster, int32_t change) {
    return g_BattleData.PVEChangeMonsterInfo(monster, change);
  };
  g_player.InitPlayBattleData();
  EXPECT_EQ(changeLife(kMonster, 100).life, kLife) << "healing ends at the full life";
  EXPECT_FLOAT_EQ(changeLife(kMonster, -10).fraction, 30.0f / kLife);
  EXPECT_TRUE(changeLife(kMonster, INT32_MIN).dead);
  EXPECT_TRUE(changeLife(kMonster, 10).dead) << "healing doesn't revive a monster";
  EXPECT_TRUE(changeLife(kMissingMonster, 10).dead) << "a missing monster counts as dead";

  g_BattleData.Reset();
  EXPECT_EQ(g_BattleData.monsters[0].id, 13) << "a reset keeps the teams";
}

// --- The guild and the end of a session ---

TEST_F(PlayerTest, AnUpdateOfAnEscortDoesNotChangeItsHelpCountdown) {
  constexpr uint32_t kEscort = 4;
  GameNet::_SCConvoyTeamInfo escort{};
  escort.id = kEscort;
  g_united.refreshConvoyTeams(escort);
  g_united.getConvoyTeamById(kEscort)->helpCountdown = 180;
  escort.elapsed = 60;
  escort.helpCountdown = 7;  // ignored
  g_united.refreshConvoyTeams(escort);
  ASSERT_EQ(g_united.getConvoyTeams().size(), 1u);
  EXPECT_EQ(+g_united.getConvoyTeams()[0].elapsed, 60u);
  EXPECT_EQ(g_united.getConvoyTeams()[0].helpCountdown, 180) << "only the client counts it";

  g_united.deleteConvoyTeamById(kEscort);
  EXPECT_EQ(g_united.getConvoyTeamById(kEscort), nullptr);
}

TEST_F(PlayerTest, GuildChaptersAndThePlayersRecordsOfThemAreFoundById) {
  GameNet::_t_sociaty_copy chapter{};
  chapter.chapterId = 2;
  chapter.countdown = 1;
  g_united.addUnitedChapter(chapter);
  advanceCountdowns(2);
  EXPECT_EQ(+g_united.getUnitedChapter(2)->countdown, 0u) << "a countdown ends at 0";
  EXPECT_EQ(g_united.getUnitedChapter(1), nullptr);

  // The player's own records have no id: the first one is for chapter 1.
  g_united.addPlayerUChapter({.attempts = 5, .damage = 0});
  EXPECT_EQ(+g_united.getPlayerUChapter(1)->attempts, 5u);
  EXPECT_EQ(g_united.getPlayerUChapter(0), nullptr);
  EXPECT_EQ(g_united.getPlayerUChapter(2), nullptr) << "there is only one record";
}

TEST_F(PlayerTest, ALogoutResetsTheState) {
  g_Loading = WaitPhase::RequestSent;
  g_guide.GuideId = 2500;
  g_battle.queue.add(NobleHouseBattle{3});
  g_arena.RankPlayerArray.resize(2);
  g_bLoginServerHeartBeat = true;
  ReInitializeData();
  EXPECT_EQ(g_Loading, WaitPhase::None);
  EXPECT_EQ(g_guide.GuideId, 2001) << "the first step of the guide";
  EXPECT_FALSE(g_battle.queue.findNext());
  EXPECT_TRUE(g_arena.RankPlayerArray.empty());
  EXPECT_FALSE(isSignedIn());
}

}  // namespace
}  // namespace Halvorn::Data
