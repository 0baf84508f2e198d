#include "Classes/Base/Screens.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Skills/HeartPracticeLayer.h"
#include "Classes/UI/Skills/Reincarnation.h"
#include "Classes/UI/Skills/ReincarnationChapterLayer.h"
#include "Classes/UI/Skills/ReincarnationLayer.h"
#include "Classes/UI/Skills/ReincarnationUpPropertyLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using peer::Body;

class CultivationTest : public HeroesTest {
 protected:
  // Of a chapter: its next stage, counted through all chapters, and the attempts that are left.
  static Body chapters(uint32_t stage, uint16_t attempts) {
    Body body;
    body.u8(7);
    for (uint32_t chapter = 1; chapter <= 7; ++chapter) {
      body.u32(chapter).u32(chapter == 4 ? stage : 5 * chapter - 4).u8(chapter == 4 || chapter < 3).u16(attempts);
    }
    return body;
  }
  static void showMethods(uint32_t level, uint32_t experience, uint8_t slotOfSecond = 0) {
    receive(2, 68,
            Body()
                .i32(120)
                .u8(3)
                .u32(1)
                .u32(level)
                .u32(experience)
                .u64(31)
                .u64(kLead)
                .u8(1)
                .u32(8)
                .u32(2)
                .u32(5)
                .u64(32)
                .u64(slotOfSecond ? kLead : 0)
                .u8(slotOfSecond)
                .u32(3)
                .u32(1)
                .u32(0)
                .u64(33)
                .u64(0)
                .u8(0));
  }
  static void reincarnation(uint8_t level, uint16_t stages, uint8_t property = 0, uint16_t spirit = 3) {
    receive(2, 90, Body().u8(level).u8(property).u8(0).u8(0).u16(spirit).u16(stages).u32(150).u8(0).u16(0).u16(17));
  }
};

TEST_F(CultivationTest, HeartDemonsAreFoughtAndSwept) {
  goHome(50);
  receive(2, 67, chapters(18, 3));
  Screens::openSharedPopup(Screens::SharedPopup::Trials, 4);
  run(0.2f);
  saveGalleryPicture("demons.png");
  tap("m_pBattleEnter");
  run(0.2f);
  EXPECT_TRUE(find("m_pBattleEnter")) << "the third stage is the next one";
  Data::g_player.level = 25;
  tap(engine::Point{170, 632});
  EXPECT_TRUE(find("m_pBattleSweep"));
  tap(engine::Point{354, 632});
  EXPECT_TRUE(find("m_pBattleEnter")) << "the fourth stage is locked, and leads to the third";
  saveGalleryPicture("demons_stages.png");
  Data::g_player.level = 50;
  receive(2, 67, chapters(255, 0));
  skipPendingReplies();
  tap("m_pBattleSweep");
  EXPECT_TRUE(wasTipShown(261)) << "all are beaten, and no attempt is left";
  receive(2, 67, chapters(18, 1));
  skipPendingReplies();
  tap("m_pBattleEnter");
  EXPECT_EQ(shownPage(), Page::Battle);
  GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(1, 0, 1);
  Screens::openSharedPopup(Screens::SharedPopup::Trials, 1);
  const auto* battle = std::get_if<Data::HeartDemonBattle>(Data::g_battle.queue.findNext());
  ASSERT_TRUE(battle);
  EXPECT_EQ(battle->chapter, 4) << "whatever is looked at or swept meanwhile";
  run(0.2f);
  saveGalleryPicture("river.png");

  receive(2, 67, chapters(255, 0));
  EXPECT_NO_THROW(Screens::openSharedPopup(Screens::SharedPopup::Trials, 4)) << "all are beaten";
}

TEST_F(CultivationTest, HeartMethodsArePractisedAndConverted) {
  goHome(50);
  showMethods(3, 40);
  openPopup<HeartPracticeLayer>(kLead);
  run(0.2f);
  EXPECT_EQ(text("slot1/m_pPropertyName"), "生命 +180") << "60 and three times 40";
  EXPECT_EQ(text("slot1/m_pLevelUpLabel"), "40/300");
  saveGalleryPicture("heart_practice.png");

  // A finger that rests on a method is told more of it.
  auto& touches = engine::director().touches();
  touches.began(0, {60, 520});
  EXPECT_EQ(text("m_pHeartNameX"), "吐纳诀");
  EXPECT_EQ(text("m_pPropNextNameX"), "生命 +40");
  saveGalleryPicture("heart_practice_held.png");
  touches.ended(0, {60, 520});
  EXPECT_FALSE(find("m_NodeSkillInfo"));

  showMethods(10, 0);
  EXPECT_EQ(text("slot1/m_pLevelUpLabel"), GameString(189));
  saveGalleryPicture("heart_practice_highest.png");
  tap("slot1/change");
  run(0.2f);
  EXPECT_NE(text("row0/m_pHeartName"), "吐纳诀") << "it stands above the others";
  saveGalleryPicture("heart_methods_held.png");
  tap("btnClose");
  tap("convert");
  run(0.2f);
  EXPECT_EQ(text("row0/m_pHeartName"), "玄龟功") << "the worst first";
  EXPECT_THAT(text("row1/m_pSmeltValue"), testing::HasSubstr("605")) << "500, and what it has learnt";
  saveGalleryPicture("heart_methods.png");

  tap("row0/m_Equip");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(2, 71);
  skipPendingReplies();
  EXPECT_EQ(Data::g_player.heartMethods.size(), 2u) << "also before the new list is there";
  tap("row0/m_Equip");
  EXPECT_EQ(Data::g_Loading, 0) << "a hasty finger does not mean the next one";
  run(0.8f);
  tap("row0/m_Equip");
  EXPECT_EQ(Data::g_Loading, 0) << "a precious one is asked about";
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(CultivationTest, TheHeartMethodRisesThatWasTapped) {
  Server server;
  connectTo(server);
  goHome(50);
  showMethods(3, 40, 2);
  openPopup<HeartPracticeLayer>(kLead);
  run(0.2f);
  tap("slot2/raise");
  EXPECT_EQ(nextRequest(server, "2/70"), "2/70 " + hex("2000000000000000"));
  receive(2, 70);
  EXPECT_TRUE(wasTipShown(2218)) << "there was less than the level takes";
}

TEST_F(CultivationTest, AHeartMethodWithoutRoomIsStoredWherePlayersCanRead) {
  goHome(50);
  const auto find = [](uint64_t uid) { return Body().zeros(10).u16(1).u16(1).u32(1).u8(5).u64(uid); };
  receive(2, 16, find(31));
  EXPECT_FALSE(wasTipShown(1447));
  receive(2, 16, find(0));
  EXPECT_TRUE(wasTipShown(1447)) << "after a sweep";
  const LogLine line = dropLine({.id = 1, .count = 1, .kind = 5, .uid = 0});
  EXPECT_THAT(line.front().text, testing::HasSubstr(GameString(1447))) << "at the end of a fight";
}

TEST_F(CultivationTest, ReincarnationIsClimbedStageByStage) {
  goHome(50);
  reincarnation(1, 12 + 4, 2);
  EXPECT_EQ(Data::g_skills.pReincarnationInfo.stagesCleared, 4) << "in this difficulty";
  openPopup<ReincarnationChapterLayer>();
  run(0.2f);
  auto& touches = engine::director().touches();
  touches.began(0, find("m_pProperty0")->toWorldSpace({30, 30}));
  EXPECT_EQ(text("mTTFGoodsName0"), "锋锐") << "a finger rests on the property";
  saveGalleryPicture("reincarnation_way.png");
  touches.ended(0, {});
  EXPECT_FALSE(find("m_pTips"));
  const float offset = dynamic_cast<engine::ScrollView*>(find("way"))->offset().y;
  root()->updateScreens();
  EXPECT_EQ(dynamic_cast<engine::ScrollView*>(find("way"))->offset().y, offset) << "a push moves nothing";
  reincarnation(1, 12 + 5, 2);
  EXPECT_NE(dynamic_cast<engine::ScrollView*>(find("way"))->offset().y, offset) << "a victory leads on";
  reincarnation(1, 12 + 4, 2);
  openPopup<ReincarnationChapterBattleLayer>(5);
  run(0.2f);
  EXPECT_TRUE(find("m_pMenu_Battle")) << "won before, but VIP 6 is asked for";
  saveGalleryPicture("reincarnation_stage.png");
  tap("m_pMenu_Battle");
  const auto* battle = std::get_if<Data::ReincarnationBattle>(Data::g_battle.queue.findNext());
  ASSERT_TRUE(battle);
  EXPECT_EQ(battle->stage, 17);
}

TEST_F(CultivationTest, PropertiesAreDrawnAndHeroesReborn) {
  goHome(50);
  reincarnation(0, 1, 2);
  openPopup<ReincarnationUpPropertyLayer>();
  run(0.2f);
  tap("m_pBtnProperty2");
  EXPECT_TRUE(wasTipShown(1541));
  tap("m_pBtnProperty0");
  reincarnation(0, 1, 5);
  receive(2, 92, Body().u8(0));
  skipPendingReplies();
  run(2);
  EXPECT_EQ(text("m_Property_Name0"), "洞察");
  saveGalleryPicture("reincarnation_cards.png");

  // Two that turn at the same time both show what has been paid for.
  receive(2, 90, Body().u8(0).u8(4).u8(3).u8(0).u16(3).u16(1).u32(150).u8(0).u16(2).u16(17));
  run(0.2f);
  receive(2, 90, Body().u8(0).u8(4).u8(3).u8(2).u16(3).u16(1).u32(150).u8(0).u16(3).u16(17));
  run(2);
  for (size_t card = 0; card < 3; ++card) {
    SCOPED_TRACE(card);
    EXPECT_EQ(text("m_Property_Name" + std::to_string(card)), Reincarnation::findDrawnProperty(card)->name);
    EXPECT_EQ(find("m_sBack" + std::to_string(card))->scaleX(), 1);
  }

  openPopup<ReincarnationLayer>();
  run(0.2f);
  saveGalleryPicture("reincarnation.png");
  tap("m_pUseProp");
  EXPECT_TRUE(wasTipShown("没有")) << "no pill";
  tap("m_pZhuanSheng");
  run(0.2f);
  EXPECT_EQ(text("paid"), "") << "one stage is worth nothing";
  saveGalleryPicture("reincarnation_sure.png");
  tap("btnClose");
  Data::g_battle.isReinBattleBegin = true;
  tap("m_pZhuanSheng");
  EXPECT_TRUE(wasTipShown(1562)) << "nobody knows yet what the stages are worth";
  Data::g_battle.isReinBattleBegin = false;
  reincarnation(0, 9, 5);
  tap("m_pZhuanSheng");
  run(0.2f);
  EXPECT_EQ(text("paid"), gameText(2047, 9, "元神精魄", 10));
  saveGalleryPicture("reincarnation_sure_with_stages.png");
  tap("m_pMenu_Sure");
  EXPECT_TRUE(wasTipShown(1493));
  give(507, 3);
  reincarnation(1, 12, 5, 5);
  receive(2, 93);
  EXPECT_EQ(Data::g_player.GetItemById(507)->GetPileNum(), 2u);
  EXPECT_FALSE(find("m_pMenu_Sure")) << "done";
}

}  // namespace
}  // namespace Halvorn
