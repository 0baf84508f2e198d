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
#include "tests/peer/PlayerMessages.h"

namespace Halvorn {
namespace {

using peer::Body;

namespace texts {
constexpr uint32_t isHighestLevel = 189, noAttemptsLeft = 261, methodConverted = 1447, tooLittleExperience = 2218,
                   formerPropertyMissing = 1541, battleIsPending = 1562, requirementsNotMet = 1493,
                   rebirthReward = 2047;
}

// Trials, heart methods and the reincarnation of the lead hero.
class CultivationTest : public HeroesTest {
 protected:
  static constexpr uint16_t kHighLevel = 50;
  static constexpr int kFirstHeartDemons = 4;                                          // chapter of the trials
  static constexpr uint32_t kAllBeaten = 255;                                          // in place of the next stage
  static constexpr uint64_t kFirstMethod = 31, kSecondMethod = 32, kThirdMethod = 33;  // unique ids
  static constexpr uint16_t kEasierStages = 12;  // number of reincarnation stages in the easiest difficulty

  // The server counts the stages through all chapters. Each chapter has five, so the first heart demons have the stages
  // 16 to 20.
  static void receiveTrials(uint32_t nextStageOfHeartDemons, uint16_t attemptsLeft) {
    constexpr uint8_t kChapters = 7;
    Body body = Body().u8(kChapters);
    for (uint32_t chapter = 1; chapter <= kChapters; ++chapter) {
      const bool isTested = chapter == kFirstHeartDemons;
      const bool isOpen = isTested || chapter < 3;
      const uint32_t firstStage = 5 * (chapter - 1) + 1;
      body.u32(chapter).u32(isTested ? nextStageOfHeartDemons : firstStage).u8(isOpen).u16(attemptsLeft);
    }
    receive(message::TrialProgress, body);
  }
  static void openTrials(uint64_t chapter) { Screens::openSharedPopup(Screens::SharedPopup::Trials, chapter); }

  // The lead hero practises the first of three methods. He also practises the second one if it has a slot.
  static void receiveHeartMethods(uint32_t level, uint32_t experience, uint8_t slotOfSecond = 0) {
    constexpr int32_t kStoredExperience = 120;
    const GameNet::_SoulMethod methods[] = {
        {.id = 1, .level = level, .experience = experience, .uid = kFirstMethod, .heroUid = kLead, .slot = 1},
        {.id = 8,
         .level = 2,
         .experience = 5,
         .uid = kSecondMethod,
         .heroUid = slotOfSecond ? kLead : 0,
         .slot = slotOfSecond},
        {.id = 3, .level = 1, .experience = 0, .uid = kThirdMethod, .heroUid = 0, .slot = 0}};
    receive(message::HeartMethods, Body().i32(kStoredExperience).u8(3).raw(peer::bytesOf(methods)));
  }

  struct Progress {
    uint8_t rebirths = 0;
    uint16_t stagesCleared = 1;  // cleared stages of all difficulties
    std::array<uint8_t, 3> properties{};
    int16_t spiritLevel = 3;
    uint16_t draws = 0;
  };
  static void receiveReincarnation(const Progress& progress) {
    constexpr uint32_t kExperience = 150;
    constexpr uint8_t kResets = 0;
    constexpr uint16_t kHighestStage = kEasierStages + 5;
    Body state = Body().u8(progress.rebirths).raw(peer::bytesOf(progress.properties)).i16(progress.spiritLevel);
    state.u16(progress.stagesCleared).u32(kExperience).u8(kResets).u16(progress.draws).u16(kHighestStage);
    receive(message::ReincarnationState, state);
  }
};

TEST_F(CultivationTest, TrialOffersItsNextStageAndSweepsOfFormerOnes) {
  constexpr engine::Point kSecondStage{170, 632}, kFourthStage{354, 632};
  constexpr uint32_t kThirdStage = 18;
  goHome(kHighLevel);
  receiveTrials(kThirdStage, 3);
  openTrials(kFirstHeartDemons);
  run(0.2f);
  saveGalleryPicture("demons.png");
  tap("m_pBattleEnter");  // opens the stages of the chapter
  run(0.2f);
  EXPECT_TRUE(find("m_pBattleEnter")) << "the player can fight the next stage";
  Data::g_player.level = 25;  // too low for the fourth stage
  tap(kSecondStage);
  EXPECT_TRUE(find("m_pBattleSweep")) << "the player has won the second stage before";
  tap(kFourthStage);
  EXPECT_TRUE(find("m_pBattleEnter")) << "the fourth stage is locked, so the popup shows the third one";
  saveGalleryPicture("demons_stages.png");
  receiveTrials(kAllBeaten, 0);
  skipPendingReplies();
  tap("m_pBattleSweep");
  EXPECT_TRUE(wasTipShown(texts::noAttemptsLeft));
}

TEST_F(CultivationTest, WaitingTrialBattleStaysTheSameDuringASweepOfAnotherChapter) {
  constexpr uint32_t kThirdStage = 18;
  constexpr uint16_t kOtherChapter = 1, kFirstStage = 0, kSweep = 1;
  goHome(kHighLevel);
  receiveTrials(kThirdStage, 1);
  openTrials(kFirstHeartDemons);
  run(0.2f);
  tap("m_pBattleEnter");  // opens the stages of the chapter
  run(0.2f);
  tap("m_pBattleEnter");
  EXPECT_EQ(shownPage(), Page::Battle);
  GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(kOtherChapter, kFirstStage, kSweep);
  openTrials(kOtherChapter);
  const auto* battle = std::get_if<Data::HeartDemonBattle>(Data::g_battle.queue.findNext());
  ASSERT_TRUE(battle);
  EXPECT_EQ(battle->chapter, kFirstHeartDemons);
  run(0.2f);
  saveGalleryPicture("river.png");
  receiveTrials(kAllBeaten, 0);
  EXPECT_NO_THROW(openTrials(kFirstHeartDemons)) << "there is no next stage";
}

TEST_F(CultivationTest, HeartMethodShowsItsBonusAndExperience) {
  constexpr engine::Point kFirstSlot{60, 520};
  goHome(kHighLevel);
  receiveHeartMethods(3, 40);
  openPopup<HeartPracticeLayer>(kLead);
  run(0.2f);
  EXPECT_EQ(text("slot1/m_pPropertyName"), "生命 +180")
      << "the method gives 60 points of life, and 40 for each of its three levels";
  EXPECT_EQ(text("slot1/m_pLevelUpLabel"), "40/300");
  saveGalleryPicture("heart_practice.png");

  // While a finger is on a method, a box describes it.
  auto& touches = engine::director().touches();
  touches.began(0, kFirstSlot);
  EXPECT_EQ(text("m_pHeartNameX"), "吐纳诀");
  EXPECT_EQ(text("m_pPropNextNameX"), "生命 +40");
  saveGalleryPicture("heart_practice_held.png");
  touches.ended(0, kFirstSlot);
  EXPECT_FALSE(find("m_NodeSkillInfo"));

  receiveHeartMethods(10, 0);
  EXPECT_EQ(text("slot1/m_pLevelUpLabel"), GameString(texts::isHighestLevel));
  saveGalleryPicture("heart_practice_highest.png");
  tap("slot1/change");
  run(0.2f);
  EXPECT_NE(text("row0/m_pHeartName"), "吐纳诀") << "the practised method is shown above the list";
  saveGalleryPicture("heart_methods_held.png");
}

TEST_F(CultivationTest, HeartMethodsAreConvertedOneByOne) {
  goHome(kHighLevel);
  receiveHeartMethods(10, 0);
  openPopup<HeartPracticeLayer>(kLead);
  run(0.2f);
  tap("convert");
  run(0.2f);
  EXPECT_EQ(text("row0/m_pHeartName"), "玄龟功") << "the worst method comes first";
  EXPECT_THAT(text("row1/m_pSmeltValue"), testing::HasSubstr("605"))
      << "the player gets 500 points for the method, and the experience of the method itself";
  saveGalleryPicture("heart_methods.png");

  tap("row0/m_Equip");
  EXPECT_TRUE(hasSentRequest());
  receive(message::ConvertMethod);
  skipPendingReplies();
  EXPECT_EQ(Data::g_player.heartMethods.size(), 2u) << "the method disappears before the new list arrives";
  tap("row0/m_Equip");
  EXPECT_TRUE(hasSentNothing()) << "a quick second tap doesn't mean the next method";
  run(0.8f);
  tap("row0/m_Equip");
  EXPECT_TRUE(hasSentNothing()) << "the player must confirm that he converts a precious method";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(CultivationTest, PlayerRaisesTheHeartMethodThatHeTaps) {
  Server server;
  connectTo(server);
  goHome(kHighLevel);
  receiveHeartMethods(3, 40, 2);
  openPopup<HeartPracticeLayer>(kLead);
  run(0.2f);
  tap("slot2/raise");
  EXPECT_EQ(nextRequest(server, requestText(message::RaiseMethod)),
            requestText(message::RaiseMethod, Body().u64(kSecondMethod)));
  receive(message::RaiseMethod);
  EXPECT_TRUE(wasTipShown(texts::tooLittleExperience)) << "the method still has its former level";
}

TEST_F(CultivationTest, HeartMethodsWithoutRoomAreReportedAsConverted) {
  constexpr uint16_t kMethod = 1;     // row of the table
  constexpr uint64_t kConverted = 0;  // in place of the unique id
  goHome(kHighLevel);
  receiveDrop(kHeartMethodDrop, kMethod, kFirstMethod);
  EXPECT_FALSE(wasTipShown(texts::methodConverted));
  receiveDrop(kHeartMethodDrop, kMethod, kConverted);
  EXPECT_TRUE(wasTipShown(texts::methodConverted)) << "a tip reports it after a sweep";
  const LogLine line = dropLine({.id = kMethod, .count = 1, .kind = kHeartMethodDrop, .uid = kConverted});
  EXPECT_THAT(line.front().text, testing::HasSubstr(GameString(texts::methodConverted)))
      << "the battle report says it after a battle";
}

TEST_F(CultivationTest, ReincarnationMapScrollsOnlyAfterAVictory) {
  const Progress fourStages{.rebirths = 1, .stagesCleared = kEasierStages + 4, .properties = {2}};
  const Progress fiveStages{.rebirths = 1, .stagesCleared = kEasierStages + 5, .properties = {2}};
  const auto mapOffset = [] { return dynamic_cast<engine::ScrollView*>(find("way"))->offset().y; };
  goHome(kHighLevel);
  receiveReincarnation(fourStages);
  EXPECT_EQ(Data::g_skills.pReincarnationInfo.stagesCleared, 4) << "only the current difficulty counts";
  openPopup<ReincarnationChapterLayer>();
  run(0.2f);
  auto& touches = engine::director().touches();
  touches.began(0, find("m_pProperty0")->toWorldSpace({30, 30}));
  EXPECT_EQ(text("mTTFGoodsName0"), "锋锐") << "a box describes the property under the finger";
  saveGalleryPicture("reincarnation_way.png");
  touches.ended(0, {});
  EXPECT_FALSE(find("m_pTips"));

  const float formerOffset = mapOffset();
  root()->updateScreens();
  EXPECT_EQ(mapOffset(), formerOffset) << "a refresh doesn't scroll the map";
  receiveReincarnation(fiveStages);
  EXPECT_NE(mapOffset(), formerOffset) << "the map scrolls to the next stage";
}

TEST_F(CultivationTest, ReincarnationStageIsFoughtAgainIfThePlayerCannotSweep) {
  goHome(kHighLevel);
  receiveReincarnation({.rebirths = 1, .stagesCleared = kEasierStages + 4, .properties = {2}});
  openPopup<ReincarnationChapterBattleLayer>(5);
  run(0.2f);
  EXPECT_TRUE(find("m_pMenu_Battle")) << "the stage was won before, but a sweep needs VIP level 6";
  saveGalleryPicture("reincarnation_stage.png");
  tap("m_pMenu_Battle");
  const auto* battle = std::get_if<Data::ReincarnationBattle>(Data::g_battle.queue.findNext());
  ASSERT_TRUE(battle);
  EXPECT_EQ(battle->stage, kEasierStages + 5);
}

TEST_F(CultivationTest, ReincarnationPropertiesAreDrawnInOrder) {
  goHome(kHighLevel);
  receiveReincarnation({.properties = {2}});
  openPopup<ReincarnationUpPropertyLayer>();
  run(0.2f);
  tap("m_pBtnProperty2");
  EXPECT_TRUE(wasTipShown(texts::formerPropertyMissing));
  tap("m_pBtnProperty0");
  receiveReincarnation({.properties = {5}});
  constexpr uint8_t kFirstSlot = 0;
  receive(message::DrawProperty, Body().u8(kFirstSlot));
  skipPendingReplies();
  run(2);
  EXPECT_EQ(text("m_Property_Name0"), "洞察");
  saveGalleryPicture("reincarnation_cards.png");

  // The second draw arrives while the first card still turns.
  receiveReincarnation({.properties = {4, 3}, .draws = 2});
  run(0.2f);
  receiveReincarnation({.properties = {4, 3, 2}, .draws = 3});
  run(2);
  for (size_t card = 0; card < 3; ++card) {
    SCOPED_TRACE(formatText("card %d", card));
    EXPECT_EQ(text("m_Property_Name" + std::to_string(card)), Reincarnation::findDrawnProperty(card)->name);
    EXPECT_EQ(find("m_sBack" + std::to_string(card))->scaleX(), 1);
  }
}

TEST_F(CultivationTest, RebirthPaysForClearedStagesAndCostsAPill) {
  constexpr uint16_t kRebirthPill = 507;
  goHome(kHighLevel);
  receiveReincarnation({.properties = {4, 3, 2}, .draws = 3});
  openPopup<ReincarnationLayer>();
  run(0.2f);
  saveGalleryPicture("reincarnation.png");
  tap("m_pUseProp");
  EXPECT_TRUE(wasTipShown("没有")) << "the player has no spirit pill";
  tap("m_pZhuanSheng");
  run(0.2f);
  EXPECT_EQ(text("paid"), "") << "the player gets nothing for a single stage";
  saveGalleryPicture("reincarnation_sure.png");
  tap("btnClose");
  Data::g_battle.isReinBattleBegin = true;
  tap("m_pZhuanSheng");
  EXPECT_TRUE(wasTipShown(texts::battleIsPending)) << "the battle may clear another stage";
  Data::g_battle.isReinBattleBegin = false;
  receiveReincarnation({.stagesCleared = 9, .properties = {5}});
  tap("m_pZhuanSheng");
  run(0.2f);
  EXPECT_EQ(text("paid"), gameText(texts::rebirthReward, 9, "元神精魄", 10));
  saveGalleryPicture("reincarnation_sure_with_stages.png");
  tap("m_pMenu_Sure");
  EXPECT_TRUE(wasTipShown(texts::requirementsNotMet));
  give(kRebirthPill, 3);
  receiveReincarnation({.rebirths = 1, .stagesCleared = 12, .properties = {5}, .spiritLevel = 5});
  receive(message::Reincarnate);
  EXPECT_EQ(Data::g_player.GetItemById(kRebirthPill)->GetPileNum(), 2u);
  EXPECT_FALSE(find("m_pMenu_Sure")) << "the question closes after the rebirth";
}

}  // namespace
}  // namespace Halvorn
