#include <numeric>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/GuideSteps.h"
#include "Classes/UI/People/HelpLayer.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

// Steps of the guide, with the same names as in GuideSteps.cpp.
constexpr uint16_t kFirstStep = 2001, kFirstBossBeaten = 2010, kSecondBossBeaten = 2019, kAfterFirstSequence = 2100;
constexpr uint16_t kFirstPartnerStep = 2101, kAfterPartnerSequence = 2200;

// The chapters of the first and the second boss.
constexpr int kFirstChapter = 1, kSecondChapter = 2;

// Tests of the beginner's guide. The player is at its first step, and plays with the account "wang" on server 3.
class Guide : public GameTest {
 protected:
  static constexpr uint16_t kServer = 3;
  static constexpr const char* kProgressFile = "wang.bin";

  void SetUp() override {
    GameTest::SetUp();
    logIn("wang", kServer);
  }
  void TearDown() override {
    guideFlags = {};
    g_wHeroHasBeenPointed = 0;
    GameNet::g_SelectedServerId = 0;
    GameTest::TearDown();
  }
  static void logIn(const char* account, uint16_t server) {
    GameNet::initializeLoginInfo(account, "");
    GameNet::g_SelectedServerId = server;
    g_guide.GuideId = kFirstStep;
  }
};

// --- Saved progress ---

// Parts of a file with an account's progress: a header, and a record for each of the servers.
struct Progress {
  std::string magic = "diug";
  std::vector<uint16_t> servers = {};
  size_t recordCount = servers.size();  // according to the header
};
constexpr size_t kHeaderSize = 12, kRecordSize = 46;

// Current step in the record of a server. Each server has its own step, so that the tests can tell the records apart.
constexpr uint16_t stepOn(uint16_t server) { return static_cast<uint16_t>(2000 + server); }

// Returns the content of the file. In each record, the value of each flag is its index.
std::string progressFile(const Progress& progress) {
  constexpr uint16_t kVersion = 1, kFlags = 20;
  peer::Body file;
  file.raw(progress.magic).u16(kVersion).u16(static_cast<uint16_t>(progress.recordCount)).zeros(4);
  for (const uint16_t server : progress.servers) {
    const uint16_t heroPointed = server;  // the game doesn't use this value
    file.u16(server).u16(stepOn(server)).u16(heroPointed);
    for (uint16_t flag = 0; flag < kFlags; ++flag) {
      file.u16(flag);
    }
  }
  return file.bytes();
}

TEST_F(Guide, ProgressIsSavedForEachServer) {
  constexpr uint16_t kOtherServer = 7, kNewServer = 9;
  constexpr size_t kLastFlag = 19;
  folder_.write(kProgressFile, progressFile({.servers = {kServer, kOtherServer}}));
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, stepOn(kServer));
  EXPECT_EQ(g_wHeroHasBeenPointed, kServer);
  EXPECT_EQ(guideFlags[kLastFlag], kLastFlag) << "in the file, each flag has its index as value";

  // On a new server, the player begins with the first step.
  logIn("wang", kNewServer);
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, kFirstStep);
  EXPECT_EQ(g_wHeroHasBeenPointed, 0);
  EXPECT_THAT(guideFlags, testing::Each(0));

  // Saves the values that progressFile gives to the record of the new server.
  g_guide.GuideId = stepOn(kNewServer);
  g_wHeroHasBeenPointed = kNewServer;
  std::iota(guideFlags.begin(), guideFlags.end(), uint16_t{0});
  g_WriteGuideNum();
  EXPECT_EQ(folder_.read(kProgressFile), progressFile({.servers = {kServer, kOtherServer, kNewServer}}));
}

TEST_F(Guide, DamagedFileIsLoggedAndReplaced) {
  struct Case {
    const char* damage;
    std::string file;
    const char* loggedError;
  };
  const Case cases[] = {
      {"empty", "", "Error[4]"},
      {"without records", progressFile({.servers = {}}), "Error[3]"},
      {"too short for its records", progressFile({.servers = {kServer}, .recordCount = 2}), "Error[2]"},
      {"of another kind", progressFile({.magic = "guid", .servers = {kServer}}), "Error[1]"}};
  writeLogToTestFolder();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.damage);
    logIn("wang", kServer);
    folder_.write(kProgressFile, each.file);
    EXPECT_FALSE(g_ReadGuideNum()) << "a damaged file contains no progress";
    EXPECT_THAT(folder_.read("game.log"), HasSubstr(each.loggedError));
    EXPECT_EQ(g_guide.GuideId, kFirstStep);
    g_WriteGuideNum();
    EXPECT_EQ(folder_.read(kProgressFile).size(), kHeaderSize + kRecordSize) << "the new file must have one record";
  }
  restoreLog();
}

// Each account has a file with its name. The game has other files in the same folder, and accounts with the names of
// these files must not overwrite them.
TEST_F(Guide, ProgressIsSavedForEachAccountWhateverItsName) {
  folder_.write("Music.bin", "loud");
  folder_.write("declined.bin", "offers");
  for (const char* account : {"wang", "Music", "declined", "../wang", "li"}) {
    SCOPED_TRACE(account);
    logIn(account, kServer);
    EXPECT_FALSE(g_ReadGuideNum()) << "the account has no file yet";
    EXPECT_EQ(guideFlags[ArenaSeen], 0) << "the account must not have the progress of the previous one";
    guideFlags[ArenaSeen] = 1;
    g_WriteGuideNum();
    EXPECT_TRUE(g_ReadGuideNum());
    EXPECT_EQ(guideFlags[ArenaSeen], 1);
  }
  EXPECT_EQ(folder_.read("Music.bin"), "loud");
  EXPECT_EQ(folder_.read("declined.bin"), "offers");
  EXPECT_EQ(folder_.read("..%2Fwang.bin").size(), kHeaderSize + kRecordSize)
      << "a slash in the account's name must not lead to another folder, so a code replaces it";
}

TEST_F(Guide, SavingKeepsTheProgressOnOtherServers) {
  constexpr uint16_t kOtherServer = 7;
  folder_.write(kProgressFile, progressFile({.servers = {kOtherServer}}));
  g_WriteGuideNum();
  EXPECT_EQ(folder_.read(kProgressFile).size(), kHeaderSize + 2 * kRecordSize) << "each server must have its record";
}

TEST_F(Guide, BattleCountsAsFoughtIfTheGameClosesDuringIt) {
  constexpr uint16_t kChooseBattle = 1102, kFightBattle = 1103, kStepAfterBattle = 1104;
  constexpr uint16_t kFightOtherBattle = 1300, kStepAfterOtherBattle = 1301, kStepWithoutBattle = 2005;
  bool& hasBattleBegun = g_guide.bTiaoZhan;
  struct Case {
    uint16_t step, stepAfterBattle;
  };
  for (const auto& [step, stepAfterBattle] : {Case{kChooseBattle, kStepAfterBattle},
                                              {kFightBattle, kStepAfterBattle},
                                              {kFightOtherBattle, kStepAfterOtherBattle},
                                              {kStepWithoutBattle, kStepWithoutBattle}}) {
    SCOPED_TRACE(step);
    g_guide.GuideId = step;
    hasBattleBegun = false;
    completeGuideBattleOnExit();
    EXPECT_EQ(g_guide.GuideId, step) << "without a battle, the guide must stay at its step";
    hasBattleBegun = true;
    completeGuideBattleOnExit();
    EXPECT_EQ(g_guide.GuideId, stepAfterBattle);
  }
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, kStepAfterOtherBattle) << "the step after the battle must be saved";
}

TEST_F(Guide, HubLeadsBackToTheFirstBossUntilHeIsBeaten) {
  constexpr uint16_t kOpenBattlesAgain = 2014, kChooseSecondChapter = 2016;
  constexpr bool kIsBeaten = true, kIsNotBeaten = false;
  Data::g_player.level = 3;  // from level 4, players skip this sequence
  struct Case {
    uint16_t savedStep;
    bool isFirstBossBeaten;
    uint16_t stepInHub;
  };
  for (const auto& [savedStep, isFirstBossBeaten, stepInHub] :
       {Case{kFirstStep, kIsNotBeaten, kFirstStep},
        {kFirstStep, kIsBeaten, kFirstBossBeaten},  // on a new device, the guide begins with the first step
        {GuideStep::Armed, kIsBeaten, kFirstBossBeaten},
        {GuideStep::FirstBoss, kIsNotBeaten, GuideStep::Armed},
        {GuideStep::FirstBoss, kIsBeaten, kFirstBossBeaten},
        {kChooseSecondChapter, kIsBeaten, kOpenBattlesAgain}}) {
    SCOPED_TRACE(formatText("step %d, the first boss is %s", savedStep, isFirstBossBeaten ? "beaten" : "not beaten"));
    g_guide.GuideId = savedStep;
    g_WriteGuideNum();
    Data::g_player.highestOpenChapter = isFirstBossBeaten ? kSecondChapter : kFirstChapter;
    Game::OpenInterface(Page::Hub);
    EXPECT_EQ(g_guide.GuideId, stepInHub);
    root()->ReleaseGameInterface();
  }
}

// --- Mask ---

struct StepOptions {
  int page = Page::Hub;           // opens at a login during this step
  const char* textInBattle = "";  // second paragraph during a boss battle
};

// Tests of the guide's mask above a page with a button. A small step table replaces that of the game. Almost all of its
// steps have their target on the button.
class GuideMask : public Guide {
 protected:
  static constexpr uint16_t kUsualStep = 2002, kStepWithWideTarget = 2003;
  static constexpr uint16_t kStepOnBattlePage = 1102, kStepOfOldSequence = 1450, kStepOutsideSequences = 1650;
  static constexpr engine::Point kTarget{120, 60}, kAwayFromTarget{400, 500};
  static constexpr const char* kSpeech = "mDescription";  // text of the tutor

  void SetUp() override {
    Guide::SetUp();
    root()->HideBars();
    const std::string byteOrderMark = "\xEF\xBB\xBF";
    const std::string header = "1^8^18";  // version, rows and columns
    folder_.write("steps.txt", byteOrderMark + header + stepRow(kStepOnBattlePage, "Hello", {.page = Page::Battle}) +
                                   stepRow(kStepOfOldSequence, "Hello") + stepRow(kStepOutsideSequences, "Hello") +
                                   stepRow(kUsualStep, "Hello") + kRowWithWideTarget +
                                   stepRow(GuideStep::Armed, "Later") +
                                   stepRow(GuideStep::FirstBoss, "Look", {.textInBattle = "here"}) +
                                   stepRow(GuideStep::LastOfFirstSequence, "Done"));
    ASSERT_TRUE(steps().LoadFromFile((folder_.path / "steps.txt").string()));
    page_ = engine::parseLayout(R"(<layer><button name="below" at="120 60" box="300 80"/></layer>)", "page");
    engine::cast<engine::Button>(page_->children()[0])->onClick([this](engine::Node*) { ++clicks_; });
    root()->addChild(page_);
  }
  void TearDown() override {
    g_RemoveGrayLayer();
    page_->removeFromParent();
    steps().LoadFromFile("data/fresh_player_Tips.txt");
    Guide::TearDown();
  }

  // Returns a row of the step table. CFreshmanGuideData has the names of the columns. The step begins with the tutor's
  // speech. Then a finger points at the target, a large circle around kTarget.
  static std::string stepRow(int step, const char* speech, const StepOptions& options = {}) {
    return formatText("\n%d^1^%d^0^0^1^%s^120^60^150^90^0^0^0^0^0^%s^", step, options.page, speech,
                      options.textInBattle);
  }
  // The row of kStepWithWideTarget in the step table. This step has no speech, and its target is a wide box in the
  // middle of the screen.
  static constexpr const char* kRowWithWideTarget = "\n2003^1^8^1^1^0^Wide^240^400^0^0^1^100^20^0^1^^";
  static CFreshmanGuideData& steps() { return tables().freshmanGuideData; }

  // Opens the mask with this step, from its beginning.
  static void begin(uint16_t step) {
    g_RemoveGrayLayer();
    setGuidePhase(GuidePhase::Speaking);
    startGuideStep(step);
  }
  static bool isMaskOpen() { return g_pGrayBackground != nullptr; }
  // Runs the game for a moment, so that the open mask can appear or disappear. Returns whether the player sees it.
  static bool isMaskVisible() {
    run(0.1f);
    return g_pGrayBackground->isVisible();
  }

  enum BattleResult { Lost, Won };
  // Returns the step that follows when a battle against the boss of a chapter ends during `step`.
  static uint16_t stepAfterBattle(uint16_t step, int chapter, BattleResult result) {
    begin(step);
    const bool isBattleOfGuide = step == GuideStep::FirstBoss || step == GuideStep::SecondBoss;
    setGuideBossUndecided(isBattleOfGuide);
    onBossBattleEnded(chapter, result == Won);
    return g_guide.GuideId;
  }

  engine::Ref<engine::Node> page_;
  int clicks_ = 0;  // clicks on the page's button
};

TEST_F(GuideMask, OnlyTapsOnTheTargetPassTheMask) {
  constexpr engine::Point kOnButtonBesideTarget{250, 60}, kAtEdgeOfTarget{160, 90};
  begin(kUsualStep);
  EXPECT_EQ(text(kSpeech), "Hello");
  tap(kTarget);
  EXPECT_EQ(clicks_, 0) << "the first tap only ends the tutor's speech";
  EXPECT_FALSE(find(kSpeech));
  tap(kOnButtonBesideTarget);
  EXPECT_EQ(clicks_, 0) << "the mask must take a tap on the button beside the target";
  tap(kAtEdgeOfTarget);
  EXPECT_EQ(clicks_, 1);
}

TEST_F(GuideMask, StepCanBeginWithoutASpeech) {
  constexpr engine::Point kInWideTarget{200, 405};
  begin(kStepWithWideTarget);
  EXPECT_FALSE(find(kSpeech));
  tap(kTarget);
  EXPECT_EQ(clicks_, 0) << "the target of this step is elsewhere";
  EXPECT_EQ(guidePhase(), GuidePhase::Pointing);
  tap(kInWideTarget);
  EXPECT_EQ(guidePhase(), GuidePhase::Speaking) << "after a tap on the target, the guide is ready for the next speech";
}

TEST_F(GuideMask, MaskIsInvisibleWhileAPopupMayCoverTheTarget) {
  constexpr int kHelpTopic = 1;
  begin(kUsualStep);
  openPopup<CHelpLayer>(kHelpTopic);
  EXPECT_FALSE(isMaskVisible());
  tap("btnClose");
  EXPECT_TRUE(isMaskVisible());
}

TEST_F(GuideMask, MaskIsInvisibleAfterATapHasLedToAnotherPage) {
  Game::OpenInterface(Page::Settings);
  begin(kUsualStep);
  tap(kTarget);  // ends the tutor's speech
  tap(kTarget);
  EXPECT_EQ(clicks_, 1);
  EXPECT_TRUE(isMaskVisible()) << "the tap has had no effect, so the player must do the step again";
  Game::OpenInterface(Page::InvitedPlayers);  // as a successful tap does
  EXPECT_FALSE(isMaskVisible()) << "the target isn't on this page";
  Game::OpenInterface(Page::Settings);
  EXPECT_TRUE(isMaskVisible()) << "the player is back at the target";
}

// A step can be impossible, for example if the player has no boss attempt left. The mask would then lock him in.
TEST_F(GuideMask, MaskIsInvisibleAfterThreeTapsWithoutAnEffect) {
  constexpr engine::Point kElsewhereOnTarget{160, 60};
  begin(kUsualStep);
  tap(kTarget);  // ends the tutor's speech
  tap(kTarget);
  tap(kElsewhereOnTarget);
  EXPECT_EQ(clicks_, 2);
  EXPECT_TRUE(isMaskVisible()) << "the player must try again";
  tap(kTarget);
  EXPECT_FALSE(isMaskVisible()) << "three taps have led nowhere, so the mask must let the player go on";
}

TEST_F(GuideMask, SequenceEndsAfterItsLastStepInTheTable) {
  begin(kFirstBossBeaten);
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten) << "the table has a later step of this sequence";
  begin(kFirstPartnerStep);
  EXPECT_EQ(g_guide.GuideId, kAfterPartnerSequence) << "the table has no step of the partner sequence";
  EXPECT_EQ(guideFlags[PartnerSequenceDone], 1);
}

TEST_F(GuideMask, LoginOpensThePageOfTheCurrentStep) {
  constexpr uint16_t kLevel = 1;
  g_guide.GuideId = kStepOnBattlePage;
  g_WriteGuideNum();

  // The server sends this record at each login.
  receive(message::PlayerRecord, peer::Body().zeros(2).u16(kLevel).zeros(200));
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(text(kSpeech), "Hello");
}

TEST_F(GuideMask, TutorPausesForThreeSecondsAfterTheHeroIsArmed) {
  begin(GuideStep::Armed);
  EXPECT_FALSE(find(kSpeech)) << "the pause must come before the speech";
  tap(kTarget);
  run(3.1f);
  EXPECT_EQ(text(kSpeech), "Later");
  EXPECT_EQ(guidePhase(), GuidePhase::Speaking) << "a tap during the pause must not end the speech";
}

TEST_F(GuideMask, MaskStaysUntilTheBattleAgainstTheFirstBossHasEnded) {
  begin(GuideStep::FirstBoss);
  EXPECT_EQ(text("m_pContinue"), "here") << "the tutor must add the text for the battle";
  constexpr float kUntilNextCheck = 0.6f;  // the mask looks for the end of the battle every half second
  setGuideBossUndecided(true);
  run(kUntilNextCheck);
  EXPECT_EQ(g_guide.GuideId, GuideStep::FirstBoss);
  setGuideBossUndecided(false);
  run(kUntilNextCheck);
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten);
  EXPECT_FALSE(isMaskOpen()) << "the mask must close, because the next step has no row in this table";
}

TEST_F(GuideMask, AnyTapClosesTheMaskAtTheEndOfTheFirstSequence) {
  begin(GuideStep::LastOfFirstSequence);
  tap(kAwayFromTarget);
  EXPECT_EQ(g_guide.GuideId, kAfterFirstSequence);
  EXPECT_EQ(guideFlags[FirstSequenceDone], 1);
  EXPECT_FALSE(isMaskOpen());
}

TEST_F(GuideMask, MaskStaysClosedWhileTheReportOfANewLevelIsOpen) {
  bool& isReportOpen = g_bAddGrayLayerLater;
  isReportOpen = true;
  begin(kUsualStep);
  EXPECT_FALSE(isMaskOpen()) << "the mask would take the tap that closes the report";
  isReportOpen = false;
}

TEST_F(GuideMask, GuideContinuesAfterTheFirstVictoryOverEachBoss) {
  EXPECT_EQ(stepAfterBattle(GuideStep::FirstBoss, kFirstChapter, Lost), GuideStep::Armed)
      << "after a defeat, the guide leads back to the boss";
  EXPECT_EQ(stepAfterBattle(GuideStep::FirstBoss, kFirstChapter, Won), kFirstBossBeaten);
  EXPECT_EQ(stepAfterBattle(GuideStep::SecondBoss, kSecondChapter, Won), kSecondBossBeaten);
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kSecondChapter, Won), kAfterFirstSequence)
      << "a second victory must have no effect";
}

// The second boss is far too strong for beginners. So a defeat ends the sequence, and the step for winners follows
// after a later victory.
TEST_F(GuideMask, GuideContinuesAfterALateVictoryOverTheSecondBoss) {
  EXPECT_EQ(stepAfterBattle(GuideStep::SecondBoss, kSecondChapter, Lost), GuideStep::LastOfFirstSequence);
  EXPECT_EQ(text(kSpeech), "Done") << "the tutor must end the sequence";
  tap(kAwayFromTarget);
  EXPECT_EQ(g_guide.GuideId, kAfterFirstSequence);

  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kSecondChapter, Won), kAfterFirstSequence)
      << "the step for winners must wait for the battle page, where it begins";
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kFirstChapter, Won), kAfterFirstSequence)
      << "only a victory over the second boss must continue the guide";
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kSecondChapter, Won), kSecondBossBeaten);
}

TEST_F(GuideMask, PlayerCanSkipASequence) {
  constexpr const char* kSkipButton = "mBtnClose";
  constexpr uint16_t kIdleStep = 1405;  // current step until the next sequence begins
  begin(kStepOfOldSequence);
  tap(kSkipButton);
  EXPECT_EQ(g_guide.GuideId, kStepOfOldSequence) << "the game must ask first";
  tap(kYesButton);
  EXPECT_EQ(g_guide.GuideId, kIdleStep);
  EXPECT_FALSE(isMaskOpen());
}

TEST_F(GuideMask, OnlyALogoutClosesTheMaskOutsideSequences) {
  begin(kStepOutsideSequences);
  CGrayBackground::confirmClose();  // the player's yes to the question whether to skip the sequence
  EXPECT_EQ(g_guide.GuideId, kStepOutsideSequences);
  EXPECT_TRUE(isMaskOpen());
  root()->ReleaseGameInterface();
  EXPECT_FALSE(isMaskOpen()) << "after a logout, the mask would block the login";
}

}  // namespace
}  // namespace Halvorn
