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
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using peer::Body;
using testing::ElementsAre;

namespace texts {
constexpr uint32_t isHighestLevel = 189, noAttemptsLeft = 261, methodConverted = 1447, tooLittleExperience = 2218,
                   formerPropertyMissing = 1541, battleIsPending = 1562, requirementsNotMet = 1493,
                   rebirthReward = 2047;
}

constexpr uint16_t kHighLevel = 50;  // of the player

// --- Trials: chapters of five bosses, each of whom is a stage ---

class TrialTest : public HeroesTest {
 protected:
  // Number of the first of the four chapters with *heart demons*.
  static constexpr int kHeartDemonChapter = 4;
  static constexpr const char *kFight = "m_pBattleEnter", *kSweep = "m_pBattleSweep";

  // Messages number the stages through all chapters: chapter 1 has the stages 1 to 5, and so on.
  static constexpr uint32_t kStagesPerChapter = 5;
  static constexpr uint32_t kThirdStage = kStagesPerChapter * (kHeartDemonChapter - 1) + 3;
  static constexpr uint32_t kAllWon = 255;  // stands for a missing next stage

  struct Progress {
    uint32_t nextStage;     // in kHeartDemonChapter; can be kAllWon
    uint16_t attemptsLeft;  // for each chapter
  };
  // Simulates the server's message with the player's progress in all trials. The chapters 1, 2 and kHeartDemonChapter
  // are open.
  static void receiveTrials(const Progress& progress) {
    constexpr uint8_t kChapters = 7;
    Body body = Body().u8(kChapters);
    for (uint32_t chapter = 1; chapter <= kChapters; ++chapter) {
      const bool isHeartDemons = chapter == kHeartDemonChapter;
      const bool isOpen = isHeartDemons || chapter <= 2;
      const uint32_t firstStage = kStagesPerChapter * (chapter - 1) + 1;
      const uint32_t nextStage = isHeartDemons ? progress.nextStage : firstStage;
      body.u32(chapter).u32(nextStage).u8(isOpen).u16(progress.attemptsLeft);
    }
    receive(message::TrialProgress, body);
  }

  // Opens the popup with the chapters, and chooses this chapter.
  static void openChapter(uint64_t chapter) {
    Screens::openSharedPopup(Screens::SharedPopup::Trials, chapter);
    run(0.2f);
  }
  // Opens the popup with the stages of the chosen chapter. The button has the same name as the one that begins a fight.
  static void openStages() {
    tap(kFight);
    run(0.2f);
  }
  static const Data::HeartDemonBattle* findWaitingBattle() {
    return std::get_if<Data::HeartDemonBattle>(Data::g_battle.queue.findNext());
  }
  static void requestSweepOfFirstStage(uint16_t chapter) {
    constexpr uint16_t kFirstStage = 0, kIsSweep = 1;
    GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(chapter, kFirstStage, kIsSweep);
  }
};

TEST_F(TrialTest, PlayerFightsTheNextStageAndSweepsFormerOnes) {
  constexpr engine::Point kSecondStage{170, 632};
  openHub(kHighLevel);
  receiveTrials({.nextStage = kThirdStage, .attemptsLeft = 3});
  openChapter(kHeartDemonChapter);
  saveGalleryPicture("demons.png");
  openStages();
  EXPECT_TRUE(find(kFight)) << "at first, the popup must show the third stage, which is the next one";
  tap(kSecondStage);
  EXPECT_TRUE(find(kSweep)) << "the player has won this stage before";
}

// A tap on a stage shows its details, even if the player can't fight it yet. But his level must be high enough for it.
TEST_F(TrialTest, TapOnAStageThatNeedsAHigherLevelChoosesTheOneBeforeIt) {
  constexpr engine::Point kSecondStage{170, 632}, kFourthStage{354, 632};
  constexpr uint16_t kLevelTooLowForFourthStage = 25;
  openHub(kHighLevel);
  receiveTrials({.nextStage = kThirdStage, .attemptsLeft = 3});
  openChapter(kHeartDemonChapter);
  openStages();
  Data::g_player.level = kLevelTooLowForFourthStage;
  tap(kSecondStage);  // at first, the third stage is chosen
  tap(kFourthStage);
  EXPECT_TRUE(find(kFight)) << "the popup must show the third stage, the only one that the player can fight";
  saveGalleryPicture("demons_stages.png");
}

TEST_F(TrialTest, SweepNeedsAnAttempt) {
  openHub(kHighLevel);
  receiveTrials({.nextStage = kAllWon, .attemptsLeft = 0});
  openChapter(kHeartDemonChapter);  // must open even without a next stage
  openStages();
  tap(kSweep);
  EXPECT_TRUE(wasTipShown(texts::noAttemptsLeft));
}

TEST_F(TrialTest, SweepOfAnotherChapterDoesNotChangeAWaitingBattle) {
  constexpr uint16_t kOtherChapter = 1;
  openHub(kHighLevel);
  receiveTrials({.nextStage = kThirdStage, .attemptsLeft = 1});
  openChapter(kHeartDemonChapter);
  openStages();
  tap(kFight);
  EXPECT_EQ(shownPage(), Page::Battle) << "the battle waits on this page, because no server is connected to begin it";

  openChapter(kOtherChapter);
  requestSweepOfFirstStage(kOtherChapter);
  ASSERT_TRUE(findWaitingBattle());
  EXPECT_EQ(findWaitingBattle()->chapter, kHeartDemonChapter);
}

// --- Heart methods: techniques that heroes practise for better properties ---

class HeartMethodTest : public HeroesTest {
 protected:
  // Unique ids and names of the player's methods. The lead hero practises the first one.
  static constexpr uint64_t kFirstMethod = 31, kSecondMethod = 32, kThirdMethod = 33;
  static constexpr const char *kPractisedMethod = "吐纳诀", *kBestMethod = "长生经", *kWorstMethod = "玄龟功";
  static constexpr uint16_t kMethodId = 1;  // in the table of methods
  static constexpr uint64_t kNoUid = 0;
  static constexpr uint32_t kHighestLevel = 10;

  struct Practice {
    uint32_t level = 3, experience = 0;  // values of the first method
    uint8_t slotOfSecondMethod = 0;      // 0 if nobody practises it
  };
  // Simulates the server's list of the player's three methods. The lead hero practises the first one in his first slot.
  static void receiveHeartMethods(const Practice& practice) {
    constexpr uint8_t kMethods = 3;
    constexpr int32_t kStoredExperience = 120;
    const auto& [level, experience, secondSlot] = practice;
    const uint64_t secondHero = secondSlot ? kLead : 0;
    const GameNet::_SoulMethod methods[kMethods] = {
        {.id = 1, .level = level, .experience = experience, .uid = kFirstMethod, .heroUid = kLead, .slot = 1},
        {.id = 8, .level = 2, .experience = 5, .uid = kSecondMethod, .heroUid = secondHero, .slot = secondSlot},
        {.id = 3, .level = 1, .experience = 0, .uid = kThirdMethod, .heroUid = 0, .slot = 0}};
    receive(message::HeartMethods, Body().i32(kStoredExperience).u8(kMethods).raw(peer::bytesOf(methods)));
  }
  // Opens the popup in which the lead hero practises his methods.
  static void openPractice(const Practice& practice) {
    openHub(kHighLevel);
    receiveHeartMethods(practice);
    openPopup<HeartPracticeLayer>(kLead);
    run(0.2f);
  }
  // Opens the popup in which the player converts the methods that nobody practises to experience.
  static void openConversion() {
    openPractice({.level = kHighestLevel, .experience = 0});
    tap("convert");
    run(0.2f);
  }
  static constexpr const char* kConvertFirst = "row0/m_Equip";
  // Returns the names of the methods in the open list, from top to bottom.
  static std::vector<std::string> listedMethods() {
    std::vector<std::string> names;
    while (const engine::Node* name = find(formatText("row%d/m_pHeartName", names.size()))) {
      names.push_back(text(name));
    }
    return names;
  }
};

TEST_F(HeartMethodTest, SlotShowsBonusAndExperience) {
  const char *bonus = "slot1/m_pPropertyName", *experience = "slot1/m_pLevelUpLabel";
  openPractice({.level = 3, .experience = 40});
  EXPECT_EQ(text(bonus), "生命 +180") << "the method gives 60 points of life, and 40 for each of its three levels";
  EXPECT_EQ(text(experience), "40/300") << "the next level needs 300 points";
  saveGalleryPicture("heart_practice.png");

  receiveHeartMethods({.level = kHighestLevel, .experience = 0});
  EXPECT_EQ(text(experience), GameString(texts::isHighestLevel));
  saveGalleryPicture("heart_practice_highest.png");
}

TEST_F(HeartMethodTest, BoxDescribesAMethodWhileAFingerIsOnIt) {
  constexpr engine::Point kFirstSlot{60, 520};
  const char *box = "m_NodeSkillInfo", *nameInBox = "m_pHeartNameX", *gainOfNextLevel = "m_pPropNextNameX";
  const char* const fortyPointsOfLife = "生命 +40";
  openPractice({.level = 3, .experience = 0});
  auto& touches = engine::director().touches();
  touches.began(0, kFirstSlot);
  EXPECT_EQ(text(nameInBox), kPractisedMethod);
  EXPECT_EQ(text(gainOfNextLevel), fortyPointsOfLife) << "each level of this method gives 40 points of life";
  saveGalleryPicture("heart_practice_held.png");
  touches.ended(0, kFirstSlot);
  EXPECT_FALSE(find(box)) << "the finger has left the method";
}

TEST_F(HeartMethodTest, ListOfOtherMethodsOmitsThePractisedOne) {
  const char* const changeMethod = "slot1/change";
  openPractice({});
  tap(changeMethod);
  run(0.2f);
  EXPECT_THAT(listedMethods(), ElementsAre(kBestMethod, kWorstMethod)) << "the practised method is above the list";
  saveGalleryPicture("heart_methods_held.png");
}

TEST_F(HeartMethodTest, ConversionListBeginsWithTheWorstMethodAndShowsTheExperienceForEach) {
  const char* const experienceForBest = "row1/m_pSmeltValue";
  openConversion();
  EXPECT_THAT(listedMethods(), ElementsAre(kWorstMethod, kBestMethod));
  EXPECT_THAT(text(experienceForBest), testing::HasSubstr("605"))
      << "500 points for the method itself, and the 105 points that the player has spent on its levels";
  saveGalleryPicture("heart_methods.png");
}

TEST_F(HeartMethodTest, QuickSecondTapDoesNotConvertTheNextMethod) {
  openConversion();
  tap(kConvertFirst);
  EXPECT_TRUE(hasSentRequest());
  receive(message::ConvertMethod);
  allowNextTap();  // the wait for the reply is over, but the popup still ignores taps
  EXPECT_EQ(Data::g_player.heartMethods.size(), 2u) << "one of the three methods must be gone";
  tap(kConvertFirst);
  EXPECT_TRUE(hasSentNothing()) << "the next method has just moved to this place, and the player hasn't seen it yet";
  EXPECT_FALSE(find(kQuestion)) << "the popup must ignore the tap";

  run(0.8f);
  tap(kConvertFirst);
  EXPECT_TRUE(find(kQuestion)) << "later taps must count again, and this method needs a confirmation";
}

TEST_F(HeartMethodTest, PlayerConfirmsTheConversionOfAPreciousMethod) {
  const char* const convertPreciousMethod = "row1/m_Equip";
  openConversion();
  tap(convertPreciousMethod);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

// Heart methods are techniques that heroes practise. With stored experience, the player raises their levels.
TEST_F(HeartMethodTest, PlayerRaisesTheLevelOfTheMethodThatHeTaps) {
  constexpr uint8_t kSecondSlot = 2;
  const char* const raiseMethodInSecondSlot = "slot2/raise";
  Server server;
  connectTo(server);
  openPractice({.slotOfSecondMethod = kSecondSlot});
  tap(raiseMethodInSecondSlot);
  EXPECT_EQ(nextRequest(server, message::RaiseMethod), requestText(message::RaiseMethod, Body().u64(kSecondMethod)));
}

// To raise a method, the player gives it stored experience, which may be too little for the next level. The server
// sends the new list of all methods, and then an empty reply.
TEST_F(HeartMethodTest, TipSaysIfTheExperienceWasTooLittleForTheNextLevel) {
  const char* const giveExperience = "slot1/raise";
  openPractice({.level = 3, .experience = 40});
  tap(giveExperience);
  receiveHeartMethods({.level = 3, .experience = 160});
  receive(message::RaiseMethod);
  EXPECT_TRUE(wasTipShown(texts::tooLittleExperience)) << "the method still has level 3";
}

// The server converts a new method to experience if the player has no room for it. The method then has no unique id.
TEST_F(HeartMethodTest, TipReportsTheConversionOfANewMethod) {
  constexpr uint64_t kAnyUid = 31;
  openHub(kHighLevel);
  receiveDrop(kHeartMethodDrop, kMethodId, kAnyUid);
  EXPECT_FALSE(wasTipShown(texts::methodConverted)) << "the player has got the method itself";
  receiveDrop(kHeartMethodDrop, kMethodId, kNoUid);
  EXPECT_TRUE(wasTipShown(texts::methodConverted));
}

// As a tip does, the report of a battle says if the server has converted a new method, which then has no unique id.
TEST_F(HeartMethodTest, BattleReportMentionsTheConversionOfANewMethod) {
  const LogLine line = dropLine({.id = kMethodId, .count = 1, .kind = kHeartMethodDrop, .uid = kNoUid});
  EXPECT_THAT(line.front().text, testing::HasSubstr(GameString(texts::methodConverted)));
}

// --- Reincarnation: the lead hero's rebirths, and the stages that the player wins between them ---

class ReincarnationTest : public HeroesTest {
 protected:
  // Ids of properties that the player draws for his lead hero. A slot without a property has 0.
  enum DrawnProperty : uint8_t { Sharpness = 2, Toughness = 3, Agility = 4, Insight = 5 };

  struct Progress {
    uint8_t rebirths = 0;
    uint16_t stagesWon = 1;
    std::array<uint8_t, 3> properties{};  // drawn properties by slot
    int16_t spiritLevel = 3;
    uint16_t highestStage = 0;  // highest stage that the player has ever won
  };
  static void receiveReincarnation(const Progress& progress) {
    constexpr uint32_t kSpiritExperience = 150;
    constexpr uint8_t kResets = 0;
    constexpr uint16_t kDraws = 0;
    Body state = Body().u8(progress.rebirths).raw(peer::bytesOf(progress.properties)).i16(progress.spiritLevel);
    state.u16(progress.stagesWon).u32(kSpiritExperience).u8(kResets).u16(kDraws).u16(progress.highestStage);
    receive(message::ReincarnationState, state);
  }

  // A lead hero who was reborn once plays the second difficulty. Messages also count the stages of the first one.
  static constexpr uint16_t kStagesOfFirstDifficulty = 12;
  static void receiveWonStages(int stagesOfSecondDifficulty) {
    const auto allStagesWon = static_cast<uint16_t>(kStagesOfFirstDifficulty + stagesOfSecondDifficulty);
    receiveReincarnation({.rebirths = 1, .stagesWon = allStagesWon});
  }

  // Opens the popup for draws. The player has drawn only the first property.
  static void openDraws(DrawnProperty firstProperty) {
    openHub(kHighLevel);
    receiveReincarnation({.properties = {firstProperty}});
    openPopup<ReincarnationUpPropertyLayer>();
    run(0.2f);
  }
  // Simulates the server's messages after a draw for the first card, and waits until the card has turned.
  static void receiveDraw(DrawnProperty property) {
    constexpr uint8_t kFirstCard = 0;
    receiveReincarnation({.properties = {property}});
    receive(message::DrawProperty, Body().u8(kFirstCard));
    allowNextTap();
    run(kSecondsToTurnCards);
  }
  static constexpr float kSecondsToTurnCards = 2;
  static std::string nameOnCard(size_t card) { return text("m_Property_Name" + std::to_string(card)); }
  static const engine::Node& pictureOnCard(size_t card) { return *find("m_sBack" + std::to_string(card)); }

  // Opens the popup for a stage. There, the player can fight it, or sweep it if he has won it before.
  static void openStage(int stage) {
    openPopup<ReincarnationChapterBattleLayer>(stage);
    run(0.2f);
  }
  static constexpr const char* kFight = "m_pMenu_Battle";
  // Returns the number of the stage whose battle comes next, or 0 if there is none.
  static int stageOfNextBattle() {
    const auto* battle = std::get_if<Data::ReincarnationBattle>(Data::g_battle.queue.findNext());
    return battle ? battle->stage : 0;
  }

  // Opens the popup for rebirths.
  static void openRebirth(const Progress& progress) {
    openHub(kHighLevel);
    receiveReincarnation(progress);
    openPopup<ReincarnationLayer>();
    run(0.2f);
  }
  // Opens the question whether the lead hero should be reborn.
  static void openRebirthQuestion(const Progress& progress) {
    openRebirth(progress);
    tap(kRebirth);
    run(0.2f);
  }
  static constexpr const char *kRebirth = "m_pZhuanSheng", *kConfirmRebirth = "m_pMenu_Sure";
  // Simulates the server's messages after the first rebirth: the new state, and then an empty reply.
  static void receiveFirstRebirth() {
    receiveReincarnation({.rebirths = 1});
    receive(message::Reincarnate);
  }

  // Price and requirement of the first rebirth.
  static constexpr uint16_t kRebirthPill = 507;
  static constexpr int16_t kSpiritLevelForRebirth = 5;
};

TEST_F(ReincarnationTest, OnlyTheStagesOfThePresentDifficultyCount) {
  receiveReincarnation({.rebirths = 1, .stagesWon = kStagesOfFirstDifficulty + 4});
  EXPECT_EQ(Data::g_skills.pReincarnationInfo.stagesCleared, 4) << "after a rebirth, the second difficulty begins";
}

TEST_F(ReincarnationTest, MapScrollsOnlyAfterAVictory) {
  const auto mapOffset = [] { return dynamic_cast<engine::ScrollView*>(find("way"))->offset().y; };
  openHub(kHighLevel);
  receiveWonStages(4);
  openPopup<ReincarnationChapterLayer>();
  run(0.2f);
  const float formerOffset = mapOffset();
  root()->updateScreens();
  EXPECT_EQ(mapOffset(), formerOffset) << "a refresh must not scroll the map";
  receiveWonStages(5);
  EXPECT_NE(mapOffset(), formerOffset) << "the map must scroll to the next stage";
}

TEST_F(ReincarnationTest, BoxDescribesAPropertyWhileAFingerTouchesThisProperty) {
  const char *firstProperty = "m_pProperty0", *nameInBox = "mTTFGoodsName0", *box = "m_pTips";
  const char* const nameOfSharpness = "锋锐";
  openHub(kHighLevel);
  receiveReincarnation({.properties = {Sharpness}});
  openPopup<ReincarnationChapterLayer>();
  run(0.2f);
  auto& touches = engine::director().touches();
  touches.began(0, find(firstProperty)->toWorldSpace({30, 30}));
  EXPECT_EQ(text(nameInBox), nameOfSharpness);
  saveGalleryPicture("reincarnation_way.png");
  touches.ended(0, {});
  EXPECT_FALSE(find(box)) << "the finger has left the property";
}

// After a reset, the player must win all stages again. From VIP level 6 on, he can sweep those that he has won before.
TEST_F(ReincarnationTest, PlayerWithoutAVipLevelMustFightAWonStageAgainAfterAReset) {
  openHub(kHighLevel);
  receiveReincarnation({.stagesWon = 0, .highestStage = 5});  // the player had won five stages before the reset
  openStage(1);
  EXPECT_TRUE(find(kFight)) << "the popup must offer a battle, because the player can't sweep the stage";
  saveGalleryPicture("reincarnation_stage.png");
}

// After his first rebirth, the lead hero plays the second difficulty. The player sees its stages as 1 to 12 again, but
// the servers number them from 13 on.
TEST_F(ReincarnationTest, BattleOfTheSecondDifficultyHasTheServersStageNumber) {
  openHub(kHighLevel);
  receiveReincarnation({.rebirths = 1, .stagesWon = kStagesOfFirstDifficulty});
  openStage(1);
  tap(kFight);
  EXPECT_EQ(stageOfNextBattle(), kStagesOfFirstDifficulty + 1);
}

TEST_F(ReincarnationTest, PropertyCanBeDrawnOnlyAfterTheOneBeforeIt) {
  const char* const drawThirdProperty = "m_pBtnProperty2";
  openDraws(Sharpness);
  tap(drawThirdProperty);
  EXPECT_TRUE(wasTipShown(texts::formerPropertyMissing)) << "the player has only drawn the first property";
}

TEST_F(ReincarnationTest, PlayerCanReplaceADrawnPropertyByANewOne) {
  constexpr size_t kFirstCard = 0;
  const char *drawFirstProperty = "m_pBtnProperty0", *nameOfInsight = "洞察";
  openDraws(Sharpness);
  tap(drawFirstProperty);
  receiveDraw(Insight);
  EXPECT_EQ(nameOnCard(kFirstCard), nameOfInsight);
  saveGalleryPicture("reincarnation_cards.png");
}

// The player draws three properties, and can draw each of them again. Its card then turns until it shows the new one.
TEST_F(ReincarnationTest, CardsTurnCompletelyEvenIfAnotherDrawArrivesMeanwhile) {
  openDraws(Insight);
  receiveReincarnation({.properties = {Agility, Toughness}});  // Agility replaces Insight
  run(0.2f);                                                   // the first two cards still turn
  receiveReincarnation({.properties = {Agility, Toughness, Sharpness}});
  run(kSecondsToTurnCards);
  for (size_t card = 0; card < 3; ++card) {
    SCOPED_TRACE(formatText("card %d", card));
    EXPECT_EQ(nameOnCard(card), Reincarnation::findDrawnProperty(card)->name);
    EXPECT_EQ(pictureOnCard(card).scaleX(), 1) << "a card that still turns is narrower";
  }
}

TEST_F(ReincarnationTest, SpiritCannotBeFedWithoutPills) {
  const char* const feedSpirit = "m_pUseProp";
  openRebirth({.properties = {Agility, Toughness, Sharpness}});  // the properties are only for the picture
  saveGalleryPicture("reincarnation.png");
  tap(feedSpirit);
  const std::string playerHasNone = "没有";
  EXPECT_TRUE(wasTipShown(playerHasNone));
}

// A table of the game has the reward for each number of stages. Fewer than four bring nothing.
TEST_F(ReincarnationTest, RewardForARebirthDependsOnTheWonStages) {
  constexpr uint16_t kStagesWon = 9, kItemsAsReward = 10;
  const char *reward = "paid", *spiritEssence = "元神精魄";
  openRebirthQuestion({.stagesWon = 3});
  EXPECT_EQ(text(reward), "");
  saveGalleryPicture("reincarnation_sure.png");
  root()->ClosePopups();

  openRebirthQuestion({.stagesWon = kStagesWon});
  EXPECT_EQ(text(reward), gameText(texts::rebirthReward, kStagesWon, spiritEssence, kItemsAsReward));
  saveGalleryPicture("reincarnation_sure_with_stages.png");
}

TEST_F(ReincarnationTest, RebirthMustWaitForThePendingBattle) {
  bool& isStageBattlePending = Data::g_battle.isReinBattleBegin;
  openRebirth({});
  isStageBattlePending = true;
  tap(kRebirth);
  EXPECT_TRUE(wasTipShown(texts::battleIsPending))
      << "the player may still win a stage, which would raise his reward for the rebirth";
}

TEST_F(ReincarnationTest, RebirthCostsAPill) {
  openRebirthQuestion({.spiritLevel = kSpiritLevelForRebirth});
  tap(kConfirmRebirth);
  EXPECT_TRUE(wasTipShown(texts::requirementsNotMet)) << "the player has no pill";

  give(kRebirthPill, 3);
  tap(kConfirmRebirth);
  EXPECT_TRUE(hasSentRequest());
  receiveFirstRebirth();
  EXPECT_EQ(Data::g_player.GetItemById(kRebirthPill)->GetPileNum(), 2u);
  EXPECT_FALSE(find(kConfirmRebirth)) << "the question must close after the rebirth";
}

}  // namespace
}  // namespace Halvorn
