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
#include "tests/support/Statistics.h"

namespace Halvorn::Data {
namespace {

class PlayerTest : public ModelTest {};

TEST_F(PlayerTest, ObjectsAreFoundByIdAndKind) {
  CItem* item = g_player.Put(CItem::CreateItem(501, 5));
  EXPECT_EQ(g_player.Get(5, EType::Item), item);
  EXPECT_EQ(g_player.Get(5, EType::Equip), nullptr);
  EXPECT_EQ(g_player.Get(5, static_cast<EType>(5)), nullptr);
  EXPECT_EQ(g_player.Get(5, static_cast<EType>(6)), nullptr);
  EXPECT_EQ(g_player.Get(5, static_cast<EType>(255)), nullptr);

  EXPECT_EQ(g_player.Put(CItem::CreateItem(502, 5)), nullptr) << "the first one stays";
  EXPECT_EQ(g_player.GetItem(5)->GetID(), 501);
  EXPECT_EQ(g_player.Put(CItem::CreateItem(0, 6)), nullptr);
  EXPECT_EQ(g_player.FindItemByID(0), nullptr);
  EXPECT_EQ(g_player.FindItemByID(501), item);
  EXPECT_EQ(g_player.GetItemById(502), nullptr);
}

TEST_F(PlayerTest, PilesShrinkUntilTheyAreGone) {
  Statistics told;
  CItem* item = g_player.Put(CItem::CreateItem(501, 5));
  item->SetPileNum(10);
  EXPECT_TRUE(told.lines.empty());
  item->SetPileNum(7);
  EXPECT_EQ(told.lines, std::vector<std::string>{"501 used 3"});

  item->SetSaleNum(8);
  EXPECT_EQ(item->GetSaleNum(), 1u) << "more than there are";
  EXPECT_FALSE(g_player.DestoryAssignItem(5, EType::Item, 8));
  EXPECT_EQ(item->GetPileNum(), 7u);
  EXPECT_TRUE(g_player.DestoryAssignItem(5, EType::Item, 7));
  EXPECT_EQ(g_player.GetItem(5), nullptr);
  EXPECT_FALSE(g_player.DestoryAssignItem(5, EType::Item, 0));
  EXPECT_FALSE(g_player.DestoryAssignItem(5, static_cast<EType>(9)));
}

TEST_F(PlayerTest, RewardsJoinWhatIsThere) {
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(1, 501, 1, 4));
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(2, 501, 1, 3));
  EXPECT_EQ(g_player.GetItem(1)->GetPileNum(), 7u);
  EXPECT_EQ(g_player.GetItem(2), nullptr);
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(1, 501, 1, UINT32_MAX));
  EXPECT_EQ(g_player.AddToPile(1, 501, 2)->GetPileNum(), UINT32_MAX) << "as high as a pile can be";

  g_player.GetItem(1)->SetPileNum(0);
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(3, 501, 1, 2));
  EXPECT_EQ(g_player.GetItem(1), nullptr) << "an empty pile makes way";
  EXPECT_EQ(g_player.GetItemById(501)->uid, 3u);

  const CEquip::Stats stats = {1, 2, 3, 4};
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(1, 1001, 2, 1, &stats, 0x102));
  const CEquip* gained = g_player.GetEquip(1);
  ASSERT_TRUE(gained);
  EXPECT_EQ(gained->stats, stats);
  EXPECT_EQ(gained->openGemSlots, 2);
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(1, 101, 3, 1));
  EXPECT_TRUE(g_player.UpdatePlayerItemInfo(1, 10, 4, 1));
  EXPECT_EQ(g_player.GetHero(1)->owner, &g_player);
  for (const uint8_t kind : {0, 1, 2, 3, 4, 5}) {
    EXPECT_FALSE(g_player.UpdatePlayerItemInfo(9, 60000, kind, 1));
  }
}

TEST_F(PlayerTest, TheLineupCountsOpenPlacesOnly) {
  g_player.openLineupSlots = 2;
  for (int16_t place = 0; place < 3; place++) {
    addHero(10 + place, 1 + place, place)->properties.fill(10);
  }
  addHero(13, 9)->properties.fill(10);
  EXPECT_EQ(g_player.GetNowDisplayHeroNum(), 2);
  EXPECT_EQ(g_player.UpdateBattleValue(), 264);
  EXPECT_EQ(g_player.UidFromPos(2), 3u);
  EXPECT_FALSE(g_player.PosHasHero(5));
  EXPECT_FALSE(g_player.PosHasHero(0xFFFF));
  EXPECT_EQ(g_player.GetHeroIDFromDisplayList(7), 0u);
  g_player.openLineupSlots = 255;
  EXPECT_EQ(g_player.UpdateBattleValue(), 396);
}

TEST_F(PlayerTest, ExperienceRaisesTheLevel) {
  g_player.SetLevel(9);
  EXPECT_EQ(g_player.openBattlePositions, 1);
  g_player.LevelUp(250);
  EXPECT_EQ(g_player.level, 11);
  EXPECT_EQ(g_player.GetExp(), 50u);
  EXPECT_EQ(g_player.openBattlePositions, 2);

  std::vector<Row> levels;
  for (int level = 1; level <= 120; level++) {
    levels.push_back({{0, str(level)}, {1, "100"}});
  }
  load(tables().playerBaseDataList, 15, levels);
  g_player.SetLevel(99);
  g_player.LevelUp(300);
  EXPECT_EQ(g_player.level, 100);
  EXPECT_EQ(g_player.GetExp(), 250u);
  g_player.LevelUp(300);
  EXPECT_EQ(g_player.GetExp(), 250u);
}

TEST_F(PlayerTest, ThreeUnansweredHeartbeatsEndTheLogin) {
  std::vector<uint32_t> tips;
  int lost = 0;
  g_uiCallbacks.floatingTip = [&tips](uint32_t text) { tips.push_back(text); };
  g_uiCallbacks.connectionLost = [&lost] { lost++; };
  for (int second = 0; second < 100; second++) {
    g_player.SendHeartBeat(1);
  }
  EXPECT_EQ(g_login.dwHeartBeatTime, 0) << "not logged in";

  g_bLoginServerHeartBeat = true;
  for (int second = 0; second < 45; second++) {
    g_player.SendHeartBeat(1);
  }
  EXPECT_EQ(g_login.cWaitHeartBeatTime, 3);
  EXPECT_EQ(lost, 0);
  g_player.SendHeartBeat(0.1f);
  EXPECT_EQ(lost, 1);
  EXPECT_EQ(tips, std::vector<uint32_t>{391});
  EXPECT_EQ(g_login.cWaitHeartBeatTime, 0);
}

TEST_F(PlayerTest, ChaptersOpenOneByOne) {
  g_guide.GuideId = 2018;
  int advanced = 0;
  g_uiCallbacks.guideAdvanced = [&advanced] { advanced++; };
  g_player.SetStoryProcess({.chapterId = 2, .boss = 1, .missionId = 0});
  EXPECT_EQ(g_player.GetStoryProcess(), 0);
  for (uint16_t chapter = 1; chapter <= 3; chapter++) {
    g_player.SetStoryProcess({chapter, 1, 0});
  }
  EXPECT_EQ(g_player.GetStoryProcess(), 3);
  EXPECT_EQ(g_campaign.LastSelectChapter, 3);
  EXPECT_EQ(g_guide.GuideId, 2019);
  EXPECT_EQ(advanced, 1);
}

TEST_F(PlayerTest, StoriesReplaceEachOther) {
  load(tables().chapterBaseDataList, 34, {{{0, "3"}}, {{0, "4"}}});
  GameNet::SSCTaskInfo record{};
  record.chapterId = 3;
  record.experiencePerHour = 600;
  g_player.PutAStory(CStory::ConstructStory(record));
  record.winRate = 95;
  g_player.PutAStory(CStory::ConstructStory(record));
  EXPECT_EQ(g_player.GetAStory(3)->info.winRate, 95);
  EXPECT_EQ(g_player.GetAStory(4), nullptr);

  const CStory::Duration left = g_player.GetAStory(3)->TimeToGain(1550);
  EXPECT_EQ(left.hours, 2u);
  EXPECT_EQ(left.minutes, 35u);
  for (const auto& [perHour, minutes] : {std::pair{0u, 0u}, {59u, 16u}}) {
    g_player.GetAStory(3)->info.experiencePerHour = perHour;
    EXPECT_EQ(g_player.GetAStory(3)->TimeToGain(1550).minutes, minutes);
  }
  record.chapterId = 9;
  EXPECT_EQ(CStory::ConstructStory(record), nullptr);
  g_player.PutAStory(nullptr);
}

TEST_F(PlayerTest, MissionsBringTheirMonsters) {
  load(tables().monsterBaseDataList, 56, {{{0, "70"}}});
  load(tables().missionBaseDataList, 57,
       {{{0, "5"}, {19, "9"}, {20, "70"}, {22, "12"}, {23, "71"}, {41, "70"}}, {{0, "7"}}});
  auto mission = CMission::CreateMission(5);
  mission->MallocTaskMonster();
  mission->MallocTaskMonster();
  ASSERT_NE(mission->GetMonsterSide().GetBattleHero(0), nullptr);
  EXPECT_EQ(mission->GetMonsterSide().GetBattleHero(0)->GetLevel(), 12);
  EXPECT_EQ(mission->GetMonsterSide().GetBattleHero(1), nullptr) << "an unknown monster";
  EXPECT_TRUE(mission->IsAllTaskMonsterDie()) << "templates give them no life";
  mission->GetMonsterSide().GetBattleHero(0)->properties[PROPERTY_LIFE] = 1;
  EXPECT_FALSE(mission->IsAllTaskMonsterDie());

  EXPECT_TRUE(g_player.AddMission(std::move(mission)));
  EXPECT_FALSE(g_player.AddMission(CMission::CreateMission(5)));
  EXPECT_EQ(g_player.GetMission(7), nullptr);

  CSection section;
  EXPECT_EQ(section.getExecuteMission(), nullptr);
  for (const uint16_t id : {7, 5}) {
    section.missions[id] = CMission::CreateMission(id);
  }
  EXPECT_EQ(section.getExecuteMission()->GetId(), 7);
}

TEST_F(PlayerTest, VitalityChestsStandAtEveryTenthPoint) {
  for (const uint16_t points : {0, 9, 10, 640, 650}) {
    g_player.SetVitalityGiftFlag(points);
  }
  EXPECT_EQ(g_player.openedVitalityChests, uint64_t{1} | uint64_t{1} << 63);
  EXPECT_TRUE(g_player.IsGetVitalityReward(10));
  EXPECT_FALSE(g_player.IsGetVitalityReward(650));
}

TEST_F(PlayerTest, RacesCountWhatCanBeClaimed) {
  load(tables().activeChongjiData, 16, {{{1, "5"}}, {{1, "10"}}, {{1, "10"}}, {{1, "90"}}});
  load(tables().activeZhanliData, 16, {{{1, "100"}}});
  g_player.SetLevel(10);
  ServerEvent* levels = g_player.FindServerEvent(1);
  levels->claimed = 1;
  g_player.LoadKfHuodongRewardState();
  for (const int32_t places : {5, 0, -1, 5}) {
    g_player.AddKfHuodongLeftNum(0, places);
  }
  EXPECT_EQ(g_player.GetKfHuodongRewardCJNum(), 0) << "it doesn't run";
  levels->running = 1;
  EXPECT_EQ(g_player.GetKfHuodongRewardCJNum(), 1) << "taken, gone, open, too high";
  EXPECT_EQ(g_player.GetKfHuodongRewardAllNum(), 1);

  g_player.AddKfHuodongFirstName(0, "");
  g_player.SetKfHuodongFirstName(0, 0, "青崖");
  EXPECT_EQ(g_player.GetKfHuodongFirstName(0, 0), "青崖");
  for (const int32_t row : {-1, 0, 9, 10, INT32_MAX}) {
    g_player.SetKfHuodongLeftNum(row, 99, 1);
    g_player.SetKfHuodongRewardState(row, -1, 1);
    EXPECT_EQ(g_player.GetKfHuodongLeftNum(row, 99), 0);
    EXPECT_EQ(g_player.GetKfHuodongFirstName(row, 1), "none");
  }
}

TEST_F(PlayerTest, ShopsAndDungeonsStayInTheirBounds) {
  g_player.InitShopBuyItemLimit({.id = 7, .shop = 5, .unread = 0, .bought = 3});
  g_player.InitShopBuyItemLimit({.id = 7, .shop = 6, .unread = 0, .bought = 3});
  EXPECT_EQ(+g_player.GetShopBuyItemLimitByTypeAndID(7, 5)->bought, 3);
  EXPECT_EQ(+g_player.GetShopBuyItemLimitByTypeAndID(8, 5)->bought, 0);
  EXPECT_EQ(g_player.GetShopBuyItemLimitByTypeAndID(7, 6), nullptr);

  g_united.level = 3;
  g_player.SetUnitedSJMBParam(CPlayer::ShopGoods(9));
  EXPECT_EQ(g_player.GetUnitedSJMBParam().size(), 4u);

  GameNet::SSCInstanceInfo info{};
  info.progress = 3;
  g_player.SetLDLHinfo(7, info);
  g_player.SetBHGinfo(7, info);
  EXPECT_EQ(g_player.GetLDLHinfo(7)->progress, 3);
  EXPECT_EQ(g_player.GetBHGinfo(7), nullptr);
}

TEST_F(PlayerTest, TheGuidedDuelIsWonWithoutAServer) {
  constexpr size_t kLife = PROPERTY_LIFE, kAttack = 10;
  CBattleHeros own, opponents;
  const auto add = [&](CBattleHeros& side, size_t slot, uint16_t id, float life, float attack) {
    CHero* hero = addHero(id, 100u + id);
    std::array<float, kHeroProperties> properties{};
    properties[kLife] = life;
    properties[kAttack] = attack;
    hero->SetProperties(properties);
    side.SetBattleHero(slot, hero);
  };
  add(own, 0, 1, 500, 60);
  add(own, 2, 10, 1, 60);
  add(opponents, 0, 11, 100, 999);
  add(opponents, 4, 12, 90, 999);
  CBattleData record{};
  simulateGuidedDuel(own, opponents, record);
  EXPECT_EQ(record.result, 3);
  EXPECT_EQ(record.totalRounds, 2);
  EXPECT_EQ(record.storedRounds, 2);
  EXPECT_EQ(record.life[0], 500);
  EXPECT_EQ(record.maxLife[12], 90) << "or they would all begin as dead";
  const BattleAction& answer = record.rounds[0].actions[1];
  EXPECT_EQ(+answer.head.slot, 8);
  EXPECT_EQ(+answer.targets[0].value, -2) << "they hardly hurt";
  EXPECT_FALSE(opponents.IsAllDie()) << "nobody was really hurt";

  own.GetBattleHero(0)->properties[kLife] = 1;
  own.GetBattleHero(2)->properties[kLife] = 500;
  simulateGuidedDuel(own, opponents, record);
  EXPECT_EQ(record.result, 2) << "one has fallen";
}

TEST_F(PlayerTest, BattlesOfTheDevice) {
  CPlayBattle& script = tables().playBattle;
  std::vector<Row> units(8);
  units[0] = {{1, "1"}, {2, "50"}};
  units[2] = {{1, "10"}};
  units.push_back({{1, "13"}, {2, "40"}});
  load(script, 3, units);
  load(script.actions, 13,
       {{{0, "8"}, {2, "1"}}, {{0, "2"}, {1, "101"}, {2, "2"}, {5, "8"}, {6, "-30"}}, {{0, "0"}}, {{0, "9"}}});
  loadScriptedBattle(script, g_BattleData);
  EXPECT_EQ(g_BattleData.heroCount, 2);
  EXPECT_EQ(g_BattleData.monsterCount, 1);
  EXPECT_EQ(g_BattleData.storedRounds, 2);
  EXPECT_EQ(g_BattleData.totalRounds, 2);
  EXPECT_EQ(g_BattleData.rounds[1].count, 2);
  const BattleAction& action = g_BattleData.rounds[0].actions[1];
  EXPECT_EQ(+action.head.skillId, 101);
  EXPECT_EQ(action.targetCount(), 2);
  EXPECT_EQ(+action.targets[1].value, -30);

  g_player.InitPlayBattleData();
  EXPECT_EQ(g_player.GetHeroFromDisplayList(0)->GetLife(), 50);
  EXPECT_EQ(g_BattleData.life[8], 40);
  EXPECT_EQ(+g_arena.RankPlayerInfo.heroes[0].id, 13);
  EXPECT_EQ(g_battle.mPVPorPVE, 2);

  CBattleHeros& side = g_player.GetBattleSide();
  EXPECT_TRUE(side.IsAllDie());
  side.SetBattleHero(0, g_player.GetHeroFromDisplayList(2));
  side.SetBattleHero(4, g_player.GetHeroFromDisplayList(0));
  side.SetBattleHero(7, g_player.GetHeroFromDisplayList(0));
  EXPECT_EQ(side.getDeadHeroNum(), 1);
  size_t slot = 0;
  EXPECT_EQ(side.getValidTargetHero(slot), g_player.GetHeroFromDisplayList(0));
  EXPECT_EQ(slot, 4u);

  EXPECT_EQ(g_BattleData.PVEChangeMonsterInfo(0, 100).life, 40);
  EXPECT_FLOAT_EQ(g_BattleData.PVEChangeMonsterInfo(0, -10).fraction, 0.75f);
  EXPECT_TRUE(g_BattleData.PVEChangeMonsterInfo(0, INT32_MIN).dead);
  EXPECT_TRUE(g_BattleData.PVEChangeMonsterInfo(0, 10).dead) << "the dead stay dead";
  EXPECT_TRUE(g_BattleData.PVEChangeMonsterInfo(8, 10).dead);
  g_BattleData.Reset();
  EXPECT_EQ(g_BattleData.monsters[0].id, 13);

  g_player.ClearPlayBattleData();
  EXPECT_TRUE(side.IsAllDie());
  EXPECT_EQ(g_player.GetHeroFromDisplayList(0), nullptr);
  EXPECT_EQ(+g_arena.RankPlayerInfo.combatPower, -1);
}

TEST_F(PlayerTest, ConvoysAndChaptersOfTheGuild) {
  GameNet::_SCConvoyTeamInfo team{};
  team.id = 4;
  g_united.refreshConvoyTeams(team);
  g_united.getConvoyTeamById(4)->helpCountdown = 180;
  team.elapsed = 60;
  team.helpCountdown = 7;
  g_united.refreshConvoyTeams(team);
  ASSERT_EQ(g_united.getConvoyTeams().size(), 1u);
  EXPECT_EQ(+g_united.getConvoyTeams()[0].elapsed, 60u);
  EXPECT_EQ(g_united.getConvoyTeams()[0].helpCountdown, 180) << "the client's own";
  g_united.deleteConvoyTeamById(4);
  EXPECT_EQ(g_united.getConvoyTeamById(4), nullptr);

  GameNet::_t_sociaty_copy chapter{};
  chapter.chapterId = 2;
  chapter.countdown = 1;
  g_united.addUnitedChapter(chapter);
  advanceCountdowns(2);
  EXPECT_EQ(+g_united.getUnitedChapter(2)->countdown, 0u);
  EXPECT_EQ(g_united.getUnitedChapter(1), nullptr);
  g_united.addPlayerUChapter({.attempts = 5, .value = 0});
  EXPECT_EQ(+g_united.getPlayerUChapter(1)->attempts, 5u);
  EXPECT_EQ(g_united.getPlayerUChapter(0), nullptr);
  EXPECT_EQ(g_united.getPlayerUChapter(2), nullptr);
}

TEST_F(PlayerTest, LeavingGivesTheSharedStateItsStartBack) {
  g_Loading = 1;
  g_guide.GuideId = 2500;
  g_battle.queue.add(NobleHouseBattle{3});
  g_arena.RankPlayerArray.resize(2);
  g_bLoginServerHeartBeat = true;
  ReInitializeData();
  EXPECT_EQ(g_Loading, 0);
  EXPECT_EQ(g_guide.GuideId, 2001);
  EXPECT_FALSE(g_battle.queue.findNext());
  EXPECT_TRUE(g_arena.RankPlayerArray.empty());
  EXPECT_FALSE(g_bLoginServerHeartBeat);
}

}  // namespace
}  // namespace Halvorn::Data
