/*
 * Checks the client's model of the signed-in player, together with the guild, the arena, the guide
 * and the battles that his data touches. Tests feed in values as a server message, a configuration
 * table or a reward would, and then read the state back through the same global objects, such as
 * g_player, g_united and g_BattleData. Static helpers in the test classes give these calls
 * readable names and a fixed order of arguments. Tables have to be loaded before objects are made
 * from them, because objects with ids that the tables lack are refused. The battle tests build
 * both teams first, then simulate or load the battle, and then compare the record with the numbers
 * they put in.
 */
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

class PlayerTest : public ModelTest {
 protected:
  // Adds a reward with a new unique id to the player's objects. Returns false if this isn't possible.
  bool addReward(uint8_t kind, uint16_t id, uint32_t count = 1) {
    // The arguments change places here: the model takes the unique id first, then the id, the kind
    // and the count. The kind is a ThingKind, the numbering for rewards, while lookups use EType.
    return g_player.UpdatePlayerItemInfo(newUid(), id, kind, count);
  }
  CEquip* addRewardedPiece(const CEquip::Stats& stats, uint32_t openGemSlots) {
    const uint64_t uid = newUid();
    // The result of this call is dropped. The caller sees from the returned pointer whether the
    // piece was added, so check it before use.
    g_player.UpdatePlayerItemInfo(uid, pieceId(1, 1), ThingKind::Equip, 1, &stats, openGemSlots);
    return g_player.GetEquip(uid);
  }
  static bool removeItems(uint64_t pileUid, uint32_t count) {
    // Expects the unique id of the pile and not the id of its items. The result is false if the
    // pile is missing or holds fewer items than asked for.
    return g_player.DestoryAssignItem(pileUid, EType::Item, count);
  }

  static int countHeroesInOpenSlots() { return g_player.GetNowDisplayHeroNum(); }
  static int combatPowerOfLineup() { return g_player.UpdateBattleValue(); }
  // Returns the unique id of the hero in a slot of the lineup, or 0.
  static uint64_t heroUidInSlot(uint16_t slot) {
    // Combines two lookups. A filled slot is read through UidFromPos, while an empty or missing
    // slot goes to GetHeroIDFromDisplayList, which has to answer 0 even for a slot number beyond
    // the lineup.
    return g_player.PosHasHero(slot) ? g_player.UidFromPos(slot) : g_player.GetHeroIDFromDisplayList(slot);
  }

  static void winIn(uint16_t chapter) { g_player.SetStoryProcess({.chapterId = chapter, .boss = 1, .missionId = 0}); }
  // Opens a chapter by a victory in it. All chapters before it are open already.
  static void openChapter(uint8_t chapter) {
    // A victory raises the highest open chapter by one step at most. For chapter 3 the value is
    // therefore set to 2 first; from 1, the victory in chapter 3 would be ignored.
    g_player.highestOpenChapter = chapter - 1;
    winIn(chapter);
  }
  static void receiveWinRate(uint16_t chapter, uint16_t winRate) {
    g_player.PutAStory(CStory::ConstructStory({.chapterId = chapter, .winRate = winRate}));
  }
  static const CStory* statisticsOf(uint16_t chapter) { return g_player.GetAStory(chapter); }

  static void receivePurchases(uint16_t item, uint8_t shop, uint16_t count) {
    g_player.InitShopBuyItemLimit({.id = item, .shop = shop, .bought = count});
  }
  // An existing shop yields a record even if nothing was bought there, with a count of 0. Null
  // means that the shop itself is unknown.
  static auto* purchasesOf(uint16_t item, uint8_t shop) { return g_player.GetShopBuyItemLimitByTypeAndID(item, shop); }

  // An escort is a "convoy team" in names. "United" and "U" stand for the guild.
  static void receiveEscort(const GameNet::_SCConvoyTeamInfo& escort) { g_united.refreshConvoyTeams(escort); }
  static size_t countEscorts() { return g_united.getConvoyTeams().size(); }
  static auto* findEscort(uint32_t id) { return g_united.getConvoyTeamById(id); }
  static void deleteEscort(uint32_t id) { g_united.deleteConvoyTeamById(id); }
  static void addPlayersRecord(const GameNet::_t_sociaty_player_copy& record) { g_united.addPlayerUChapter(record); }
  // Ids count from 1, so guild chapter 1 belongs to the record that was added first.
  static auto* playersRecordOf(uint32_t guildChapter) { return g_united.getPlayerUChapter(guildChapter); }
};

TEST_F(PlayerTest, ObjectsAreFoundByKindAndUniqueId) {
  constexpr uint64_t kUid = 5;  // objects of different kinds can have the same one
  CItem* item = g_player.Put(CItem::CreateItem(kItem, kUid));
  CSkill* skill = g_player.Put(CSkill::CreateSkill(kSkill, kUid));
  EXPECT_EQ(g_player.Get(kUid, EType::Item), item);
  EXPECT_EQ(g_player.Get(kUid, EType::Skill), skill);
  // The unique id is in use for two other kinds, so a lookup that ignored the kind would return
  // one of them here.
  EXPECT_EQ(g_player.Get(kUid, EType::Equip), nullptr);
}

// A message can contain any byte as a kind.
TEST_F(PlayerTest, ThereAreNoObjectsOfUnknownKinds) {
  constexpr uint64_t kUid = 1;
  constexpr auto kLastKind = static_cast<int>(EType::Hero);
  // The counter is an int because a uint8_t can't exceed UINT8_MAX: it would wrap from 255 to 0
  // and the loop would not end.
  for (int byte = kLastKind + 1; byte <= UINT8_MAX; byte++) {
    const auto unknownKind = static_cast<EType>(byte);
    EXPECT_EQ(g_player.Get(kUid, unknownKind), nullptr);
    // Deletion takes its kind from the same range of bytes, so it has to refuse an unknown kind
    // instead of choosing a container for it.
    EXPECT_FALSE(deleteObject(kUid, unknownKind));
  }
}

TEST_F(PlayerTest, APileIsFoundByTheIdOfItsItems) {
  CItem* pile = addPile(kItem);
  EXPECT_EQ(g_player.FindItemByID(kItem), pile);
  EXPECT_EQ(g_player.FindItemByID(kOtherItem), nullptr);
  EXPECT_EQ(g_player.FindItemByID(0), nullptr) << "no item has the id 0";
}

TEST_F(PlayerTest, OnlyObjectsWithAKnownIdAndANewUniqueIdAreAdded) {
  constexpr uint64_t kUid = 5, kUnusedUid = 6;
  constexpr uint16_t kUnknownItem = 0;
  g_player.Put(CItem::CreateItem(kItem, kUid));
  // The refused item has a different id from the stored one. That way, the next check can tell a
  // refusal from a silent replacement.
  EXPECT_EQ(g_player.Put(CItem::CreateItem(kOtherItem, kUid)), nullptr) << "the unique id is in use";
  EXPECT_EQ(g_player.GetItem(kUid)->GetID(), kItem);
  EXPECT_EQ(g_player.Put(CItem::CreateItem(kUnknownItem, kUnusedUid)), nullptr) << "no item has this id";
}

TEST_F(PlayerTest, UsedItemsAreReportedToAnalytics) {
  // The recorder has to exist before the pile, or a wrong report about the creation of the pile
  // would go unnoticed.
  AnalyticsRecorder recorder;
  CItem* pile = addPile(kItem, 10);
  EXPECT_TRUE(recorder.lines.empty()) << "no item has been used yet";
  // The model derives the use from the drop in the number: from 10 to 7 means 3 used items. Code
  // that lowers a pile for another reason would be reported as use too.
  pile->SetPileNum(10 - 3);
  EXPECT_EQ(recorder.lines, std::vector{std::to_string(kItem) + " used 3"});
}

TEST_F(PlayerTest, APileIsDeletedWithItsLastItem) {
  // Keeps the unique id and not the pointer, since the pile is deleted by the next call and the
  // pointer would dangle.
  const uint64_t pileUid = addPile(kItem, 7)->uid;
  EXPECT_TRUE(removeItems(pileUid, 7));
  EXPECT_EQ(g_player.GetItem(pileUid), nullptr);
  EXPECT_FALSE(removeItems(pileUid, 0)) << "without a pile, not even 0 items can be removed";
}

TEST_F(PlayerTest, ThePlayerCannotRemoveOrSellMoreItemsThanHeHas) {
  CItem* pile = addPile(kItem, 7);
  // A request for 8 of 7 items is refused as a whole. It doesn't take the 7 that are there.
  EXPECT_FALSE(removeItems(pile->uid, 8));
  EXPECT_EQ(pile->GetPileNum(), 7u);

  // The number for sale can't exceed the pile: 5 of 7 is accepted, and 8 of 7 leaves the 5 in
  // place.
  pile->SetSaleNum(5);
  pile->SetSaleNum(8);
  EXPECT_EQ(pile->GetSaleNum(), 5u) << "the invalid number has no effect";
}

TEST_F(PlayerTest, RewardedItemsJoinTheirPile) {
  EXPECT_TRUE(addReward(ThingKind::Item, kItem, 4));
  // This reward has another unique id than the first one. It joins the pile because the item id is
  // the same, and its own unique id gets no object.
  EXPECT_TRUE(addReward(ThingKind::Item, kItem, 3));
  EXPECT_EQ(g_player.GetObjects(EType::Item).size(), 1u);
  EXPECT_EQ(g_player.GetItemById(kItem)->GetPileNum(), 4u + 3u);
}

// Without a limit, UINT32_MAX + 2 would wrap around to 1 and the player would lose nearly the
// whole pile. Both ways of adding items, as a reward and directly to a pile, must stop at the
// maximum.
TEST_F(PlayerTest, AFullPileDoesNotOverflow) {
  CItem* pile = addPile(kItem, UINT32_MAX);
  addReward(ThingKind::Item, kItem, 2);
  EXPECT_EQ(pile->GetPileNum(), UINT32_MAX);
  g_player.AddToPile(pile->uid, kItem, 2);
  EXPECT_EQ(pile->GetPileNum(), UINT32_MAX);
}

TEST_F(PlayerTest, RewardedItemsReplaceAnEmptyPile) {
  // The unique id is copied because the reward deletes this pile. The new pile has the unique id
  // of the reward, so pointers and ids of the old one are useless afterwards.
  const uint64_t emptyPileUid = addPile(kItem, 0)->uid;
  EXPECT_TRUE(addReward(ThingKind::Item, kItem, 2));
  EXPECT_EQ(g_player.GetItem(emptyPileUid), nullptr);
  EXPECT_EQ(g_player.GetItemById(kItem)->GetPileNum(), 2u);
}

TEST_F(PlayerTest, ARewardedPieceHasItsStatsAndGemSlots) {
  // The values differ from each other, so that two stats in swapped places would fail the
  // comparison.
  const CEquip::Stats stats = {1, 2, 3, 4};
  constexpr uint32_t kOpenSlots = 2;
  const CEquip* piece = addRewardedPiece(stats, kOpenSlots);
  // Stops the test if the piece wasn't added, since the next lines dereference the pointer.
  ASSERT_TRUE(piece);
  EXPECT_EQ(piece->stats, stats);
  EXPECT_EQ(piece->openGemSlots, kOpenSlots);
}

// A message has four bytes for the number of gem slots, but the client stores only one.
TEST_F(PlayerTest, OnlyTheLowestByteOfTheNumberOfGemSlotsCounts) {
  // 0x0102 is 258, and its lowest byte is 2. A limit of 255 instead of the cut would give a
  // different result.
  EXPECT_EQ(addRewardedPiece(/*stats=*/{}, /*openGemSlots=*/0x0102)->openGemSlots, 0x02);
}

TEST_F(PlayerTest, RewardedSkillsAndHeroesBelongToThePlayer) {
  EXPECT_TRUE(addReward(ThingKind::Skill, kSkill));
  EXPECT_TRUE(addReward(ThingKind::Hero, kPartner));
  EXPECT_TRUE(g_player.FindSkillByID(kSkill));
  // A hero points back to his player. The path for rewards has to set this owner as well as store
  // the hero.
  EXPECT_EQ(g_player.GetHeroById(kPartner)->owner, &g_player);
}

TEST_F(PlayerTest, OnlyKnownObjectsAreAddedAsRewards) {
  constexpr uint16_t kUnknownId = 60000;
  // The kind is an int here because a uint8_t would be printed as a character in the failure
  // message.
  for (const int kind : {ThingKind::Item, ThingKind::Equip, ThingKind::Skill, ThingKind::Hero}) {
    EXPECT_FALSE(addReward(kind, kUnknownId)) << "kind " << kind;
  }
  // The item id is a known one in both of these calls, so the kind alone is the reason for the
  // refusal.
  EXPECT_FALSE(addReward(ThingKind::None, kItem)) << "a reward without a kind is no object";
  EXPECT_FALSE(addReward(ThingKind::Ingots, kItem)) << "ingots are a currency, and no object";
}

TEST_F(PlayerTest, OnlyHeroesInOpenSlotsCountForCombatPower) {
  // All heroes of this test have the same id, so their combat power is equal, and the expected
  // total is a simple multiple of this one value.
  const int powerOfEachHero = combatPowerOf(*addToLineup(kPartner, 0));
  addToLineup(kPartner, 1);
  addToLineup(kPartner, 2);
  addHero(kPartner);  // isn't in the lineup
  // Slots 0 and 1 are open now. The hero in slot 2 is in the lineup but doesn't count yet.
  g_player.openLineupSlots = 2;
  EXPECT_EQ(countHeroesInOpenSlots(), 2);
  EXPECT_EQ(combatPowerOfLineup(), 2 * powerOfEachHero);
  // The count has to end with the lineup's last slot, not with this number. The result is 3 and
  // not 4, because the hero outside the lineup still doesn't count.
  g_player.openLineupSlots = 255;  // more than the lineup has
  EXPECT_EQ(countHeroesInOpenSlots(), 3);
  EXPECT_EQ(combatPowerOfLineup(), 3 * powerOfEachHero);
}

TEST_F(PlayerTest, HeroesAreFoundByTheirLineupSlot) {
  const CHero* hero = addToLineup(kPartner, 2);
  EXPECT_EQ(heroUidInSlot(2), hero->uid);
  EXPECT_EQ(heroUidInSlot(5), 0u) << "this slot is empty";
  // 7 is the first number past the last slot, and 0xFFFF is the highest that a uint16_t can hold.
  for (const uint16_t missingSlot : {7, 0xFFFF}) {
    EXPECT_EQ(heroUidInSlot(missingSlot), 0u) << "the lineup has the slots 0 to 6";
  }
}

TEST_F(PlayerTest, ExperienceRaisesTheLevelAndOpensPositions) {
  g_player.SetLevel(9);
  EXPECT_EQ(g_player.openBattlePositions, 1);
  // The argument is an amount of experience and not a number of levels. Two levels use up 2 *
  // kExperiencePerLevel, which leads from 9 to 11 and leaves 50 points.
  g_player.LevelUp(2 * kExperiencePerLevel + 50);
  EXPECT_EQ(g_player.level, 9 + 2);
  EXPECT_EQ(g_player.GetExp(), 50u);
  EXPECT_EQ(g_player.openBattlePositions, 2) << "level 10 opens the second position";
}

// The configuration has more levels.
TEST_F(PlayerTest, ThePlayerStopsAdvancingAtLevel100) {
  g_player.SetLevel(99);
  // This is enough for three levels, but just one is left before the limit, so the level goes from
  // 99 to 100 and not to 102.
  g_player.LevelUp(3 * kExperiencePerLevel);
  EXPECT_EQ(g_player.level, 100);
  // What remains after reaching the limit isn't prescribed here. The test compares against the
  // value it finds, so it checks just that later gains change nothing.
  const uint32_t experience = g_player.GetExp();
  g_player.LevelUp(kExperiencePerLevel);
  EXPECT_EQ(g_player.GetExp(), experience) << "a player of level 100 gains no experience";
}

// The heartbeat starts to count time once this flag is set. It is a free function because the
// tests for the heartbeat and for the logout, which have different fixtures, both use it.
void setSignedIn() { g_bLoginServerHeartBeat = true; }

class HeartbeatTest : public ModelTest {
 protected:
  void SetUp() override {
    ModelTest::SetUp();
    // Both callbacks store what the user would see. They hold a pointer to this test object, so
    // they must not be called after it is gone.
    g_uiCallbacks.floatingTip = [this](uint32_t textId) { tips_.push_back(textId); };
    g_uiCallbacks.connectionLost = [this] { lostConnections_++; };
  }

  static void passSeconds(int seconds) {
    for (int second = 0; second < seconds; second++) {
      // Time passes in steps of one second, so 46 seconds touch the marks at 15, 30 and 45 one
      // after another instead of jumping over them in a single call.
      g_player.SendHeartBeat(1);
    }
  }

  std::vector<uint32_t> tips_;  // text ids
  int lostConnections_ = 0;
  // A reference to the live counter, so it shows the current value after each step without another
  // read.
  const uint8_t& unansweredHeartbeats_ = g_login.cWaitHeartBeatTime;
  // Without replies, the number of sent heartbeats equals the number of unanswered ones. This
  // holds until the connection counts as lost, which sets the counter to 0. Members are
  // initialized in the order of their declaration, so this one has to stay below the one it refers
  // to.
  const uint8_t& sentHeartbeats_ = unansweredHeartbeats_;  // there is no server
};

TEST_F(HeartbeatTest, TheFirstHeartbeatComes15SecondsAfterTheLogin) {
  // 100 seconds would be enough for six heartbeats. If they counted, the first one would come
  // before the 15th second after the login.
  passSeconds(100);  // the time before the login doesn't count
  setSignedIn();
  passSeconds(14);
  EXPECT_EQ(sentHeartbeats_, 0);
  passSeconds(1);
  EXPECT_EQ(sentHeartbeats_, 1);
}

// The client sends a heartbeat every 15 seconds.
TEST_F(HeartbeatTest, TheConnectionIsLostOneSecondAfterTheThirdUnansweredHeartbeat) {
  constexpr uint32_t kConnectionLost = 391;  // text id
  setSignedIn();
  // Heartbeats go out at 15, 30 and 45 seconds. The third one is sent in the last of these steps,
  // so the loss may not be reported before second 46.
  passSeconds(3 * 15);
  EXPECT_EQ(unansweredHeartbeats_, 3);
  EXPECT_EQ(lostConnections_, 0) << "the server still has a second to answer the third heartbeat";

  passSeconds(1);
  EXPECT_EQ(lostConnections_, 1);
  // Compares the whole list, so a second tip or another text would fail too.
  EXPECT_EQ(tips_, std::vector{kConnectionLost});
  EXPECT_EQ(unansweredHeartbeats_, 0) << "the count begins anew for the next connection";
}

// --- The story ---

// The server opens a chapter without a message, so at first the client still treats the chapter as closed.
TEST_F(PlayerTest, AVictoryInAChapterShowsTheClientThatItIsOpen) {
  g_player.highestOpenChapter = 2;
  // Chapter 3 directly follows the highest open one, 2, so it is accepted. The next victory, in
  // chapter 5, would skip chapter 4.
  winIn(3);
  EXPECT_EQ(g_player.highestOpenChapter, 3);
  winIn(5);
  EXPECT_EQ(g_player.highestOpenChapter, 3)
      << "only a faulty message reports a victory in chapter 5 while chapter 4 is closed";
}

TEST_F(PlayerTest, IdleBattlesMoveOnToANewChapter) {
  openChapter(3);
  // The same report of a victory that opens the chapter also changes the campaign's selected
  // chapter, although the two values live in different objects.
  const int chapterOfIdleBattles = g_campaign.LastSelectChapter;
  EXPECT_EQ(chapterOfIdleBattles, 3);
}

// At this step, the beginner's guide waits for a victory over chapter 2's boss, which opens chapter 3.
TEST_F(PlayerTest, TheGuideContinuesWhenChapter3Opens) {
  int guideSteps = 0;
  g_uiCallbacks.guideAdvanced = [&guideSteps] { guideSteps++; };
  g_guide.GuideId = GuideStep::SecondBoss;
  // Chapter 2 opens here as well, going from 1 to 2, and the guide must stay where it is. This
  // shows that it reacts to chapter 3 and not to the opening of just any chapter.
  openChapter(2);
  EXPECT_EQ(guideSteps, 0);
  openChapter(3);
  EXPECT_EQ(guideSteps, 1);
  EXPECT_EQ(g_guide.GuideId, GuideStep::SecondBoss + 1);
}

TEST_F(PlayerTest, TheLastStatisticsOfEachKnownChapterAreStored) {
  constexpr uint16_t kChapter = 3, kOtherChapter = 4, kUnknownChapter = 9;
  // The table has to be loaded before statistics arrive, since they are kept just for chapters
  // with a row in it. Chapter 4 has a row and no statistics, while chapter 9 has statistics and no
  // row; both lookups give null.
  load(tables().chapterBaseDataList, {rowOf({kChapter}), rowOf({kOtherChapter})});
  receiveWinRate(kChapter, 90);
  receiveWinRate(kChapter, 95);
  receiveWinRate(kUnknownChapter, 95);
  EXPECT_EQ(statisticsOf(kChapter)->info.winRate, 95);
  EXPECT_EQ(statisticsOf(kOtherChapter), nullptr) << "the server has sent no statistics for this chapter";
  EXPECT_EQ(statisticsOf(kUnknownChapter), nullptr) << "the configuration lacks this chapter";
}

TEST_F(PlayerTest, TheTimeToGainExperienceDependsOnTheChapter) {
  constexpr uint32_t kExperience = 150;
  // The hours are the whole part of 150 divided by the experience per hour, and the rest becomes
  // minutes. At 80 an hour, 150 / 80 is 1.875 hours, and 0.875 * 60 is 52.5 minutes. A rate of 0
  // can't be a divisor, so it gives a duration of 0.
  const struct {
    uint32_t experiencePerHour;
    uint32_t hours, minutes;
    const char* reason;
  } kCases[] = {
      {60, 2, 30, "an hour brings 60 experience, and a minute 1"},
      {80, 1, 52, "52.5 minutes are rounded down"},
      {0, 0, 0, "without experience, there is no such time"},
  };
  for (const auto& c : kCases) {
    CStory chapter;
    chapter.info.experiencePerHour = c.experiencePerHour;
    const CStory::Duration duration = chapter.TimeToGain(kExperience);
    EXPECT_EQ(duration.hours, c.hours) << c.reason;
    EXPECT_EQ(duration.minutes, c.minutes) << c.reason;
  }
}

class MissionTest : public ModelTest {
 protected:
  static constexpr int kMission = 5, kMonster = 70, kMonsterLevel = 12;

  // Loads a mission with three monsters. The configuration lacks the second one.
  void SetUp() override {
    ModelTest::SetUp();
    constexpr int kUnknownMonster = 71, kTooManySlots = 9;
    // Columns of the two tables. Each slot has three columns, beginning at 20: slot 1 starts at 20
    // + 3 = 23, and slot 7 at 20 + 7 * 3 = 41. The last monster is therefore one slot beyond the
    // side's end, and the 9 used slots would lead there.
    enum { Id, UsedSlots = 19, FirstMonster, FirstLevel = 22, SecondMonster, LastMonster = 41 };
    load(tables().monsterBaseDataList, {{{Id, kMonster}}});
    load(tables().missionBaseDataList, {{{Id, kMission},
                                         {UsedSlots, kTooManySlots},
                                         {FirstMonster, kMonster},
                                         {FirstLevel, kMonsterLevel},
                                         {SecondMonster, kUnknownMonster},
                                         {LastMonster, kMonster}}});
    // Comes after both tables, because the mission gets its monsters from them.
    mission_ = CMission::CreateMission(kMission);
    mission_->MallocTaskMonster();
    mission_->MallocTaskMonster();  // replaces the monsters, as before another battle
  }

  CHeroBase* monsterInSlot(size_t slot) { return mission_->GetMonsterSide().GetBattleHero(slot); }
  static CMission* lastMissionOf(const CSection& section) { return section.getExecuteMission(); }

  std::unique_ptr<CMission> mission_;
};

// The mission has monsters in the slots 0, 1 and 7, but the table of all monsters lacks the one in slot 1.
TEST_F(MissionTest, OnlyKnownMonstersInTheSlots0To6TakePartInTheBattle) {
  ASSERT_TRUE(monsterInSlot(0));
  EXPECT_EQ(monsterInSlot(0)->GetLevel(), kMonsterLevel);
  EXPECT_EQ(monsterInSlot(1), nullptr) << "the table of monsters lacks this one";
  EXPECT_EQ(monsterInSlot(7), nullptr) << "slot 6 is the last one";
}

TEST_F(MissionTest, AMissionIsWonWhenAllMonstersAreDead) {
  // A reference into the monster, so the assignments below change the life that the mission
  // checks. The other two monsters weren't created, which makes this one decide alone.
  float& lifeOfOnlyMonster = monsterInSlot(0)->properties[PROPERTY_LIFE];
  lifeOfOnlyMonster = 1;
  EXPECT_FALSE(mission_->IsAllTaskMonsterDie());
  lifeOfOnlyMonster = 0;
  EXPECT_TRUE(mission_->IsAllTaskMonsterDie());
}

TEST_F(MissionTest, ThePlayerGetsAMissionOnlyOnce) {
  EXPECT_EQ(g_player.GetMission(kMission), nullptr);
  // The mission from SetUp belongs to the fixture and not to the player, so this first one is new
  // to him. The second one is a separate object with the same id, and the id decides.
  EXPECT_TRUE(g_player.AddMission(CMission::CreateMission(kMission)));
  EXPECT_FALSE(g_player.AddMission(CMission::CreateMission(kMission)));
}

TEST_F(MissionTest, TheLastMissionOfASectionHasTheHighestId) {
  constexpr uint16_t kLowId = 5, kHighId = 7;
  load(tables().missionBaseDataList, {rowOf({kLowId}), rowOf({kHighId})});
  CSection section;
  EXPECT_EQ(lastMissionOf(section), nullptr) << "the section is empty";

  // The higher id goes in first, so that the mission added last and the one with the highest id
  // are different ones.
  for (const uint16_t id : {kHighId, kLowId}) {
    section.missions[id] = CMission::CreateMission(id);
  }
  EXPECT_EQ(lastMissionOf(section)->GetId(), kHighId);
}

// --- Rewards, races and shops ---

// There are vitality chests for 10, 20, and so on up to 640 points. The client stores a bit for each opened chest.
TEST_F(PlayerTest, OnlyExistingVitalityChestsAreStoredAsOpened) {
  // The bit of a chest is points / 10 - 1: 10 points give bit 0 and 640 give bit 63. The values 0
  // and 9 would come before the first bit, and 650 would need bit 64, which a 64-bit number
  // doesn't have.
  for (const uint16_t pointsWithoutChest : {0, 9, 650}) {
    g_player.SetVitalityGiftFlag(pointsWithoutChest);
    EXPECT_EQ(g_player.openedVitalityChests, 0u);
    EXPECT_FALSE(g_player.IsGetVitalityReward(pointsWithoutChest));
  }

  // The 1 has to be 64 bits wide before the shift, since a shift by 63 is undefined for an int of
  // 32 bits.
  constexpr uint64_t kFirstBit = 1, kLastBit = uint64_t{1} << 63;
  g_player.SetVitalityGiftFlag(10);
  g_player.SetVitalityGiftFlag(640);
  EXPECT_EQ(g_player.openedVitalityChests, kFirstBit | kLastBit);
  EXPECT_TRUE(g_player.IsGetVitalityReward(10));
}

// A race is an event with several goals, such as levels. Only the first players who reach a goal get its reward.
class RaceTest : public ModelTest {
 protected:
  // Marks a goal whose rewards don't run out. It is below 0, so a simple check for a number above
  // 0 would wrongly treat such a goal as exhausted.
  static constexpr int32_t kNoLimit = -1;
  struct Goal {
    int level;
    int32_t rewardsLeft;
    bool isClaimed = false;
  };

  void beginLevelRace(const std::vector<Goal>& goals) {
    std::vector<Row> rows;
    for (const Goal& goal : goals) {
      // The number of rows so far is the index of this goal, and also its bit. This has to happen
      // before the row is added, or the bit would belong to the next goal.
      if (goal.isClaimed) levelRace_->claimed |= 1u << rows.size();
      rows.push_back(rowOf({0, goal.level}));
      // Appends to the list of race 0, so the order of these calls gives the goals their indices.
      // They have to match the rows of the table.
      g_player.AddKfHuodongLeftNum(0, goal.rewardsLeft);
    }
    load(tables().activeChongjiData, rows);
    load(tables().activeZhanliData, {rowOf({0, 100})});  // goal of the race for combat power, which hasn't begun
    // Has to follow the tables and the claimed bits, so that the loaded states fit the goals of
    // this test. The player's level should be set even earlier, before this helper is called.
    g_player.LoadKfHuodongRewardState();
    levelRace_->running = 1;
  }
  static int countClaimableRewards() { return g_player.GetKfHuodongRewardAllNum(); }

  // The rewards left and the names of the first players are two separate lists. Both get an entry,
  // so that the same goal index works for both.
  static void addGoal(int race) {
    g_player.AddKfHuodongLeftNum(race, 0);
    g_player.AddKfHuodongFirstName(race, "");
  }
  static void setRewardsLeftAndFirstPlayer(int race, int goal, int count, const std::string& name) {
    g_player.SetKfHuodongLeftNum(race, goal, count);
    g_player.SetKfHuodongFirstName(race, goal, name);
    g_player.SetKfHuodongRewardState(race, goal, 1);
  }
  static int rewardsLeft(int race, int goal) { return g_player.GetKfHuodongLeftNum(race, goal); }
  static std::string firstPlayer(int race, int goal) { return g_player.GetKfHuodongFirstName(race, goal); }
  // Tries to store values for a missing race or goal and expects the answers for a missing goal: 0
  // rewards left, and the name "none". The attempt must neither extend a list nor write outside
  // it.
  static void expectNothingCanBeStored(int race, int goal) {
    setRewardsLeftAndFirstPlayer(race, goal, 5, "青崖");
    EXPECT_EQ(rewardsLeft(race, goal), 0) << "race " << race << ", goal " << goal;
    EXPECT_EQ(firstPlayer(race, goal), "none") << "race " << race << ", goal " << goal;
  }

  // This runs while the test object is constructed, before SetUp. The pointer is used during the
  // whole test, so the event has to stay at its address.
  ServerEvent* levelRace_ = g_player.FindServerEvent(1);
};

TEST_F(RaceTest, ARewardIsClaimableIfItsLevelIsReachedAndRewardsAreLeft) {
  g_player.SetLevel(10);
  // The player has level 10. The first goal is already claimed, the second has no rewards left,
  // and the fourth needs level 90, so each of them fails for a single reason.
  beginLevelRace({{.level = 5, .rewardsLeft = 5, .isClaimed = true},
                  {.level = 10, .rewardsLeft = 0},
                  {.level = 10, .rewardsLeft = kNoLimit},  // the only claimable reward
                  {.level = 90, .rewardsLeft = 5}});
  EXPECT_EQ(countClaimableRewards(), 1);
  levelRace_->running = 0;
  EXPECT_EQ(countClaimableRewards(), 0) << "the race is over";
}

// Only the first players who reach a goal of a race get its reward. There are ten races, with the indices 0 to 9.
TEST_F(RaceTest, RewardsLeftAndFirstPlayersAreStoredOnlyForExistingGoals) {
  // Race 9 is the last valid index, but its lists are empty. So it tests a missing goal in an
  // existing race, unlike index 10.
  constexpr int kRace = 0, kRaceWithoutGoals = 9, kGoal = 0, kRewardsLeft = 5;
  const std::string player = "青崖";
  addGoal(kRace);
  setRewardsLeftAndFirstPlayer(kRace, kGoal, kRewardsLeft, player);
  EXPECT_EQ(rewardsLeft(kRace, kGoal), kRewardsLeft);
  EXPECT_EQ(firstPlayer(kRace, kGoal), player);

  // The race has a single goal with index 0, so these are its nearest neighbours on both sides.
  for (const int missingGoal : {-1, 1}) {
    expectNothingCanBeStored(kRace, missingGoal);
  }
  expectNothingCanBeStored(kRaceWithoutGoals, kGoal);
  for (const int missingRace : {-1, 10, INT32_MAX}) {
    expectNothingCanBeStored(missingRace, kGoal);
  }
}

TEST_F(PlayerTest, PurchasesOfAnItemAreCountedForEachShop) {
  constexpr uint8_t kShop = 4, kOtherShop = 5, kUnknownShop = 6;  // the shops have the ids 0 to 5
  receivePurchases(kItem, kShop, 3);
  receivePurchases(kItem, kUnknownShop, 3);
  // The plus hands the macro a copy of the value as a plain number instead of a reference to the
  // field. Other tests below do the same for fields of messages and records.
  EXPECT_EQ(+purchasesOf(kItem, kShop)->bought, 3);
  EXPECT_EQ(+purchasesOf(kItem, kOtherShop)->bought, 0);
  EXPECT_EQ(+purchasesOf(kOtherItem, kShop)->bought, 0);
  EXPECT_EQ(purchasesOf(kItem, kUnknownShop), nullptr);
}

TEST_F(PlayerTest, TheGuildsLevelDecidesTheSizeOfItsShop) {
  g_united.level = 3;
  // Offers more goods than fit. Of the nine, the guild of level 3 keeps 3 + 1 = 4.
  g_player.SetUnitedSJMBParam(CPlayer::ShopGoods(9));
  EXPECT_EQ(g_player.GetUnitedSJMBParam().size(), 3u + 1u) << "the shop has one slot more than the guild has levels";
}

// In names, the rush river is LDLH, and the valley is BHG.
TEST_F(PlayerTest, TheRushRiverHasAnEighthDungeonButTheValleyHasNone) {
  constexpr size_t kEighth = 7;  // index
  // The same index is valid here and refused for the valley, so the two kinds of dungeons need
  // separate limits. A write beyond the limit is dropped, and a read there gives null.
  g_player.SetLDLHinfo(kEighth, {.progress = 3});
  EXPECT_EQ(g_player.GetLDLHinfo(kEighth)->progress, 3);
  g_player.SetBHGinfo(kEighth, {.progress = 3});
  EXPECT_EQ(g_player.GetBHGinfo(kEighth), nullptr);
}

// --- Battles without a server ---

// The guided duel belongs to the beginner's guide. The client simulates it.
class GuidedDuelTest : public ModelTest {
 protected:
  // The record numbers both sides in one row, with the opponents after the player's slots. Slot 4
  // of the opponents is 8 + 4 = 12 there.
  static constexpr int kFirstOpponentSlot = 8;  // in the record of the duel

  // Each of the two opponents dies at the second attack, and the player's two heroes attack once in each round.
  static constexpr int kRoundsUntilVictory = 2;

  void SetUp() override {
    ModelTest::SetUp();
    add(own_, {.slot = 0, .heroId = kLeadHero, .life = 500, .attack = 60});
    // With a single point of life, this hero would die from any hit. He survives because the
    // opponents attack the hero in slot 0.
    add(own_, {.slot = 2, .heroId = kPartner, .life = 1, .attack = 60});
    // An attack of 999 would kill the lead hero with his 500 life at once if it counted for the
    // damage.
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
    // The remaining properties are 0, so the outcome depends on life and attack alone.
    std::array<float, kHeroProperties> properties{};
    properties[PROPERTY_LIFE] = fighter.life;
    properties[PROPERTY_HIGH_ATTACK] = fighter.attack;
    hero->SetProperties(properties);
    // The side refers to this hero and doesn't copy him, so a test can change his properties later
    // and the next duel uses them.
    side.SetBattleHero(fighter.slot, hero);
  }
};

TEST_F(GuidedDuelTest, ADeadHeroCostsOneOfTheThreeStars) {
  simulateGuidedDuel(own_, opponents_, record_);
  EXPECT_EQ(record_.result, 3) << "no hero has died";

  // One point of life is less than the damage of the first hit, 2, so this hero dies. The change
  // works because each duel starts from the life of the heroes, and it also has to overwrite the
  // result that is still in the record.
  own_.GetBattleHero(0)->properties[PROPERTY_LIFE] = 1;    // the opponents attack this hero
  own_.GetBattleHero(2)->properties[PROPERTY_LIFE] = 500;  // so that he can win alone
  simulateGuidedDuel(own_, opponents_, record_);
  EXPECT_EQ(record_.result, 2) << "one hero has died";
}

TEST_F(GuidedDuelTest, TheDuelLastsUntilAllOpponentsAreDead) {
  simulateGuidedDuel(own_, opponents_, record_);
  // The simulation writes all rounds in one go, so the number of stored rounds equals the total.
  EXPECT_EQ(record_.totalRounds, kRoundsUntilVictory);
  EXPECT_EQ(record_.storedRounds, kRoundsUntilVictory);
}

// The beginner should win this duel, so the damage of the opponents is fixed and doesn't depend on their attack.
TEST_F(GuidedDuelTest, OpponentsDoOnlyTwoPointsOfDamageInTheFirstRound) {
  simulateGuidedDuel(own_, opponents_, record_);
  const BattleAction& opponentsAction = record_.rounds[0].actions[1];  // the player's hero comes first
  EXPECT_EQ(+opponentsAction.head.slot, kFirstOpponentSlot);
  // A target's value is the change of its life, which is negative for damage. The sign is turned
  // to compare the size of the hit.
  const int32_t damage = -opponentsAction.targets[0].value;
  EXPECT_EQ(damage, 2);
}

// The duel doesn't change the life of the heroes themselves.
TEST_F(GuidedDuelTest, TheRecordBeginsWithTheLifeOfTheHeroes) {
  simulateGuidedDuel(own_, opponents_, record_);
  // The life is read after the duel, yet it still equals the starting value, because the duel
  // counts down in its own numbers. If it wrote to the heroes, this comparison would fail.
  EXPECT_EQ(record_.life[0], own_.GetBattleHero(0)->GetLife());
  EXPECT_EQ(record_.maxLife[kFirstOpponentSlot + 4], opponents_.GetBattleHero(4)->GetLife());
}

// The scripted battle, which new players see before they create their role. Two heroes fight against a monster.
class ScriptedBattleTest : public ModelTest {
 protected:
  static constexpr uint16_t kMonster = 13;  // id
  static constexpr int kHeroLife = 50, kMonsterLife = 40;
  static constexpr size_t kMonsterSlot = 8;  // in the record of the battle

  void SetUp() override {
    ModelTest::SetUp();
    // A single action is enough for tests that look just at the teams. Tests that need other
    // actions call the loader again, which rebuilds the battle.
    loadActions({rowOf({0})});
  }

  // Loads the battle with these actions.
  void loadActions(const std::vector<Row>& actions) {
    constexpr size_t kSlotsOfFirstTeam = 8;
    CPlayBattle& script = tables().playBattle;
    // The position of a row is the slot of its fighter. Eight rows are reserved for the first
    // team, so the appended monster lands at index 8, and rows without a fighter stay empty.
    std::vector<Row> fighters(kSlotsOfFirstTeam);
    fighters[0] = rowOf({0, kLeadHero, kHeroLife});
    fighters[2] = rowOf({0, kPartner});
    fighters.push_back(rowOf({0, kMonster, kMonsterLife}));
    load(script, fighters);
    load(script.actions, actions);
    // Both tables have to be filled before this call, which turns them into the record that the
    // tests read.
    loadScriptedBattle(script, g_BattleData);
  }
  static Row actionOfSlot(int slot) { return rowOf({slot}); }
  static void beginBattle() { g_player.InitPlayBattleData(); }
  static void endBattle() { g_player.ClearPlayBattleData(); }

  // The model takes the monster first and the change second. A negative change is damage and a
  // positive one healing.
  static CBattleData::Life changeLife(int32_t change, size_t monster = 0) {
    return g_BattleData.PVEChangeMonsterInfo(monster, change);
  }

  static bool isShownAsDuel() { return g_battle.mPVPorPVE == 2; }
  const GameNet::_t_SRankInfo& opponentInDuel_ = g_arena.RankPlayerInfo;
};

// In the script, two heroes fight against a monster.
TEST_F(ScriptedBattleTest, TheFightersOfBothTeamsAreCounted) {
  EXPECT_EQ(g_BattleData.heroCount, 2);
  EXPECT_EQ(g_BattleData.monsterCount, 1);
}

// The script consists of actions, and doesn't mark its rounds.
TEST_F(ScriptedBattleTest, EachActionOfSlot0BeginsANewRound) {
  // Slots 8 and 2 form the first round, and slots 0 and 9 the second. The first round exists
  // although no action of slot 0 opens it, and the action from SetUp is replaced, not continued.
  loadActions({actionOfSlot(8), actionOfSlot(2), actionOfSlot(0), actionOfSlot(9)});
  EXPECT_EQ(g_BattleData.totalRounds, 2) << "the first round has the two actions before that of slot 0";
  EXPECT_EQ(g_BattleData.rounds[1].count, 2) << "the second round has the last two actions";
  EXPECT_EQ(g_BattleData.storedRounds, 2) << "unlike the rounds from a server, these are all there at once";
}

TEST_F(ScriptedBattleTest, AnActionHasTheValuesOfItsRowInTheScript) {
  enum { Skill = 1, TargetCount, LifeChangeOfSecondTarget = 6 };  // columns of the script
  // The target count has to be 2, or the second target wouldn't belong to the action. The column
  // for the slot is left out.
  loadActions({{{Skill, kSkill}, {TargetCount, 2}, {LifeChangeOfSecondTarget, -30}}});
  const BattleAction& action = g_BattleData.rounds[0].actions[0];
  EXPECT_EQ(+action.head.skillId, kSkill);
  EXPECT_EQ(action.targetCount(), 2);
  EXPECT_EQ(+action.targets[1].value, -30);
}

TEST_F(ScriptedBattleTest, TheHeroesOfTheScriptAreThePlayersLineupUntilTheBattleEnds) {
  beginBattle();
  EXPECT_EQ(heroInLineup(0)->GetLife(), kHeroLife) << "the script also sets the life of its heroes";
  endBattle();
  EXPECT_EQ(heroInLineup(0), nullptr);
}

// The end of the battle deletes its heroes.
TEST_F(ScriptedBattleTest, NoPointersToDeletedHeroesRemainAfterTheBattle) {
  beginBattle();
  CBattleHeros& battleSide = g_player.GetBattleSide();
  // The battle side doesn't own its heroes, so nothing clears this pointer when they are deleted.
  // The end of the battle has to do it, or later code would use a deleted hero.
  battleSide.SetBattleHero(0, heroInLineup(0));  // stores a pointer to the hero
  endBattle();
  EXPECT_EQ(battleSide.GetBattleHero(0), nullptr);
}

TEST_F(ScriptedBattleTest, TheBattleIsShownLikeADuelWithTheMonsterAsOpponent) {
  beginBattle();
  EXPECT_TRUE(isShownAsDuel());
  EXPECT_EQ(+opponentInDuel_.heroes[0].id, kMonster);
  // The record starts with the monster's full life, in the slot that follows those of the first
  // team.
  EXPECT_EQ(g_BattleData.life[kMonsterSlot], kMonsterLife);
}

TEST_F(ScriptedBattleTest, TheCombatPowerOfTheOpponentIsUnknownAfterTheBattle) {
  constexpr int kUnknown = -1;
  beginBattle();
  endBattle();
  EXPECT_EQ(+opponentInDuel_.combatPower, kUnknown);
}

TEST_F(ScriptedBattleTest, AMonsterLosesLifeAndCanBeHealedUpToItsFullLife) {
  constexpr int kQuarter = kMonsterLife / 4;
  // The damage leaves 30 of 40, which is 0.75. The next call continues from there: 30 + 20 would
  // be 50, so the result is held at 40.
  EXPECT_FLOAT_EQ(changeLife(-kQuarter).fraction, 0.75f);
  EXPECT_EQ(changeLife(2 * kQuarter).life, kMonsterLife);
}

TEST_F(ScriptedBattleTest, DeadAndMissingMonstersCannotBeHealed) {
  // The lowest int32_t has no positive counterpart, so code that turned the sign to get the damage
  // would overflow.
  constexpr int32_t kHighestDamage = INT32_MIN;
  EXPECT_TRUE(changeLife(kHighestDamage).dead);
  // Healing isn't applied to a dead monster, or 10 points would bring it back into the battle.
  EXPECT_TRUE(changeLife(10).dead);
  constexpr size_t kMissingMonster = 8;
  EXPECT_TRUE(changeLife(10, kMissingMonster).dead) << "a missing monster counts as dead";
}

TEST_F(ScriptedBattleTest, AResetOfTheRecordKeepsTheTeams) {
  g_BattleData.Reset();
  EXPECT_EQ(g_BattleData.monsters[0].id, kMonster);
}

TEST_F(PlayerTest, ALivingHeroIsAttackedInPlaceOfADeadOne) {
  constexpr size_t kDeadSlot = 0, kLivingSlot = 4;
  CHero *dead = addHero(kPartner), *living = addHero(kPartner);
  dead->properties[PROPERTY_LIFE] = 0;
  living->properties[PROPERTY_LIFE] = 1;
  CBattleHeros& side = g_player.GetBattleSide();
  side.SetBattleHero(kDeadSlot, dead);
  side.SetBattleHero(kLivingSlot, living);

  // The slot is passed by reference and works both ways: it names the wanted target, and
  // afterwards the one that is really attacked. A caller has to use the changed slot together with
  // the returned hero.
  size_t attackedSlot = kDeadSlot;  // the function changes it
  EXPECT_EQ(side.getValidTargetHero(attackedSlot), living);
  EXPECT_EQ(attackedSlot, kLivingSlot);
}

TEST_F(PlayerTest, ABattleSideIsBeatenWhenNoHeroIsAlive) {
  CBattleHeros& side = g_player.GetBattleSide();
  // An empty side counts as beaten, so a battle must not be judged before its heroes are placed.
  EXPECT_TRUE(side.IsAllDie()) << "there are no heroes yet";
  CHero* hero = addHero(kPartner);
  side.SetBattleHero(0, hero);
  hero->properties[PROPERTY_LIFE] = 1;
  EXPECT_FALSE(side.IsAllDie());
  hero->properties[PROPERTY_LIFE] = 0;
  EXPECT_TRUE(side.IsAllDie());
  // A dead hero keeps his slot, so he can still be counted after the defeat.
  EXPECT_EQ(side.getDeadHeroNum(), 1);
}

// --- The guild and the end of a session ---

// Only the client counts down the time until the player can call for help again. The server always sends 0.
TEST_F(PlayerTest, AnUpdateOfAnEscortKeepsItsHelpCountdown) {
  receiveEscort({.id = 4, .elapsed = 60});
  findEscort(4)->helpCountdown = 180;
  // This message leaves the help countdown at 0, like those of the server. The update has to take
  // the new elapsed time but keep the 180 seconds, so it can't simply overwrite the stored escort.
  receiveEscort({.id = 4, .elapsed = 70});
  ASSERT_EQ(countEscorts(), 1u) << "both messages are about the same escort";
  EXPECT_EQ(+findEscort(4)->elapsed, 70u);
  EXPECT_EQ(findEscort(4)->helpCountdown, 180);
}

TEST_F(PlayerTest, ADeletedEscortIsNoLongerFound) {
  receiveEscort({.id = 4});
  EXPECT_TRUE(findEscort(4));
  deleteEscort(4);
  EXPECT_FALSE(findEscort(4));
}

TEST_F(PlayerTest, AGuildChapterIsFoundById) {
  g_united.addUnitedChapter({.chapterId = 2});
  EXPECT_TRUE(g_united.getUnitedChapter(2));
  EXPECT_EQ(g_united.getUnitedChapter(1), nullptr);
}

TEST_F(PlayerTest, TheCountdownOfAGuildChapterEndsAt0) {
  g_united.addUnitedChapter({.chapterId = 2, .countdown = 1});
  // Goes one step further than the countdown lasts. An unsigned number that is lowered below 0
  // would jump to its maximum instead.
  advanceCountdowns(2);
  EXPECT_EQ(+g_united.getUnitedChapter(2)->countdown, 0u);
}

// The server sends the player's records in the order of the guild's chapters, and without their ids.
TEST_F(PlayerTest, ThePlayersFirstRecordIsForGuildChapter1) {
  addPlayersRecord({.attempts = 5});
  EXPECT_EQ(+playersRecordOf(1)->attempts, 5u);
  EXPECT_EQ(playersRecordOf(2), nullptr) << "there is no second record";
  // Id 0 would be the place before the first record, so it has to be refused before it becomes an
  // index.
  EXPECT_EQ(playersRecordOf(0), nullptr) << "there is no chapter 0";
}

TEST_F(PlayerTest, ALogoutDeletesEverythingAboutTheSession) {
  constexpr uint16_t kFirstGuideStep = 2001;
  setSignedIn();
  // Proves that the sign-in took effect. Otherwise the check after the logout would succeed
  // without a logout.
  ASSERT_TRUE(isSignedIn());
  g_Loading = WaitPhase::RequestSent;
  // One step past the first, so that the return to the first step is visible. The queue and the
  // ranking are also filled first, since an empty one would prove nothing.
  g_guide.GuideId = kFirstGuideStep + 1;
  g_battle.queue.add(NobleHouseBattle{});
  g_arena.RankPlayerArray.resize(2);

  ReInitializeData();  // the logout
  EXPECT_FALSE(isSignedIn());
  EXPECT_EQ(g_Loading, WaitPhase::None) << "the client waits for no reply";
  EXPECT_EQ(g_guide.GuideId, kFirstGuideStep) << "the beginner's guide is back at its first step";
  EXPECT_FALSE(g_battle.queue.findNext()) << "no battle is left";
  EXPECT_TRUE(g_arena.RankPlayerArray.empty()) << "the arena's ranking is empty";
}

}  // namespace
}  // namespace Halvorn::Data
