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
constexpr uint16_t kReturnToFirstBoss = GuideStep::Armed;

// The bosses that the guide tells the player to challenge, by their chapters.
enum Boss { FirstBoss = 1, SecondBoss = 2 };

// Tests of the beginner's guide. The player is at its first step, and plays with the account "wang" on server 3.
class Guide : public GameTest {
 protected:
  static constexpr uint16_t kServer = 3;
  static constexpr const char *kAccount = "wang", *kProgressFile = "wang.bin";

  void SetUp() override {
    GameTest::SetUp();
    logIn(kAccount, kServer);
  }
  void TearDown() override {
    guideFlags = {};
    g_wHeroHasBeenPointed = 0;
    g_bAddGrayLayerLater = false;
    GameNet::g_SelectedServerId = 0;
    GameTest::TearDown();
  }
  static void logIn(const char* account, uint16_t server) {
    GameNet::initializeLoginInfo(account, "");
    GameNet::g_SelectedServerId = server;
    g_guide.GuideId = kFirstStep;
  }
  // Returns false if the account's file is missing or damaged.
  static bool loadProgress() { return g_ReadGuideNum(); }
  static void saveProgress() { g_WriteGuideNum(); }
  static void saveStep(uint16_t step) {
    g_guide.GuideId = step;
    saveProgress();
  }

  // Closes the game at a step of the guide, and returns the step at the next start.
  static uint16_t stepAfterRestart(uint16_t step, bool isInBattle) {
    saveStep(step);
    g_guide.bTiaoZhan = isInBattle;
    completeGuideBattleOnExit();
    loadProgress();
    return g_guide.GuideId;
  }
  // Returns the step with which the guide continues when the hub opens.
  static uint16_t stepInHub(uint16_t savedStep, bool isFirstBossBeaten) {
    constexpr uint16_t kBeginnersLevel = 3;  // from level 4, players skip the first sequence
    saveStep(savedStep);
    Data::g_player.level = kBeginnersLevel;
    Data::g_player.highestOpenChapter = isFirstBossBeaten ? SecondBoss : FirstBoss;
    Game::OpenInterface(Page::Hub);
    const uint16_t step = g_guide.GuideId;
    root()->ReleaseGameInterface();
    return step;
  }
  static constexpr bool kBossBeaten = true, kBossNotBeaten = false;
};

// --- Saved progress ---

// An account's progress on a server: the current step, a value that the game doesn't use, and the flags.
using Progress = std::tuple<uint16_t, uint16_t, std::array<uint16_t, 20>>;
Progress currentProgress() { return {g_guide.GuideId, g_wHeroHasBeenPointed, guideFlags}; }
void setCurrentProgress(const Progress& progress) {
  std::tie(g_guide.GuideId, g_wHeroHasBeenPointed, guideFlags) = progress;
}
const Progress kNoProgress{kFirstStep, 0, {}};

// Returns the progress that the tests use for a server. It is different on each server.
Progress progressOn(uint16_t server) {
  std::array<uint16_t, 20> flags;
  std::iota(flags.begin(), flags.end(), server);
  return {static_cast<uint16_t>(2000 + server), server, flags};
}

// Parts of a file with an account's progress: a header, and a record for each of the servers.
struct ProgressFile {
  std::string magic = "diug";
  std::vector<uint16_t> servers = {};
  size_t recordCount = servers.size();  // according to the header
};
// Returns whether a file has the size of a valid file with progress on a single server.
bool isValidProgressFile(const std::string& file) {
  constexpr size_t kHeader = 12, kRecord = 46;  // bytes
  return file.size() == kHeader + kRecord;
}

// Returns the content of the file. The record of each server contains progressOn(server).
std::string progressFile(const ProgressFile& parts) {
  constexpr uint16_t kVersion = 1;
  peer::Body file;
  file.raw(parts.magic).u16(kVersion).u16(static_cast<uint16_t>(parts.recordCount)).zeros(4);
  for (const uint16_t server : parts.servers) {
    const auto& [step, unused, flags] = progressOn(server);
    file.u16(server).u16(step).u16(unused);
    for (const uint16_t flag : flags) {
      file.u16(flag);
    }
  }
  return file.bytes();
}

TEST_F(Guide, PlayerHasSeparateProgressOnEachServer) {
  constexpr uint16_t kOtherServer = 7, kNewServer = 9;
  folder_.write(kProgressFile, progressFile({.servers = {kServer, kOtherServer}}));
  EXPECT_TRUE(loadProgress());
  EXPECT_EQ(currentProgress(), progressOn(kServer));
  logIn(kAccount, kNewServer);
  EXPECT_TRUE(loadProgress()) << "the account has a file, although it contains only the former servers";
  EXPECT_EQ(currentProgress(), kNoProgress);
}

TEST_F(Guide, DamagedProgressFileIsReportedInTheLogAndReplacedByANewOne) {
  const struct {
    const char* damage;
    std::string bytes;
    const char* errorInLog;  // contains a number for this kind of damage
  } files[] = {
      {"empty", "", "Error[4]"},
      {"without records", progressFile({.servers = {}}), "Error[3]"},
      {"with fewer records than its header says", progressFile({.servers = {kServer}, .recordCount = 2}), "Error[2]"},
      {"of another kind", progressFile({.magic = "xxxx", .servers = {kServer}}), "Error[1]"}};
  writeLogToTestFolder();
  for (const auto& [damage, bytes, errorInLog] : files) {
    SCOPED_TRACE(damage);
    folder_.write(kProgressFile, bytes);
    EXPECT_FALSE(loadProgress());
    EXPECT_THAT(folder_.read("game.log"), HasSubstr(errorInLog));
    EXPECT_EQ(g_guide.GuideId, kFirstStep) << "the guide must begin anew";
    saveProgress();
    EXPECT_TRUE(loadProgress()) << "a valid file must replace the damaged one";
  }
  restoreLog();
}

// Usually, an account's progress is in a file with the account's name. But Music.bin and declined.bin contain other
// data of the game, so the progress of the accounts "Music" and "declined" must be in files with different names.
TEST_F(Guide, ProgressIsSavedForEachAccountWhateverItsName) {
  folder_.write("Music.bin", "loud");
  folder_.write("declined.bin", "offers");
  for (const char* account : {"wang", "Music", "declined", "../wang", "li"}) {
    SCOPED_TRACE(account);
    logIn(account, kServer);
    EXPECT_FALSE(loadProgress()) << "the account has no file yet";
    EXPECT_EQ(guideFlags[ArenaSeen], 0) << "the account must not have the progress of the previous one";
    guideFlags[ArenaSeen] = 1;
    saveProgress();
    EXPECT_TRUE(loadProgress());
    EXPECT_EQ(guideFlags[ArenaSeen], 1);
  }
  EXPECT_EQ(folder_.read("Music.bin"), "loud");
  EXPECT_EQ(folder_.read("declined.bin"), "offers");
  EXPECT_TRUE(isValidProgressFile(folder_.read("..%2Fwang.bin")))
      << "a slash in the account's name must not lead to another folder, so a code replaces it";
}

TEST_F(Guide, SavingKeepsTheProgressOnOtherServers) {
  constexpr uint16_t kOtherServer = 7;
  folder_.write(kProgressFile, progressFile({.servers = {kOtherServer}}));
  setCurrentProgress(progressOn(kServer));
  saveProgress();
  EXPECT_EQ(folder_.read(kProgressFile), progressFile({.servers = {kOtherServer, kServer}}));
}

TEST_F(Guide, BattleCountsAsFoughtIfTheGameClosesDuringIt) {
  constexpr bool kInBattle = true, kNotInBattle = false;
  constexpr uint16_t kChooseFirstBattle = 1102, kFightFirstBattle = 1103, kAfterFirstBattle = 1104;
  constexpr uint16_t kFightLaterBattle = 1300, kAfterLaterBattle = 1301;
  EXPECT_EQ(stepAfterRestart(kFightFirstBattle, kInBattle), kAfterFirstBattle);
  EXPECT_EQ(stepAfterRestart(kFightLaterBattle, kInBattle), kAfterLaterBattle);
  EXPECT_EQ(stepAfterRestart(kChooseFirstBattle, kInBattle), kAfterFirstBattle)
      << "a player in a battle has also chosen it";
  for (const uint16_t step : {kChooseFirstBattle, kFightFirstBattle, kFightLaterBattle}) {
    EXPECT_EQ(stepAfterRestart(step, kNotInBattle), step) << "the player must still fight this battle";
  }

  constexpr uint16_t kStepWithoutBattle = 2005;
  EXPECT_EQ(stepAfterRestart(kStepWithoutBattle, kInBattle), kStepWithoutBattle)
      << "the player has begun a battle by himself, which doesn't complete the step";
}

TEST_F(Guide, HubLeadsBackToTheFirstBossUntilHeIsBeaten) {
  EXPECT_EQ(stepInHub(GuideStep::FirstBoss, kBossNotBeaten), kReturnToFirstBoss);
  EXPECT_EQ(stepInHub(GuideStep::FirstBoss, kBossBeaten), kFirstBossBeaten);
  EXPECT_EQ(stepInHub(kReturnToFirstBoss, kBossBeaten), kFirstBossBeaten);
}

// A new device has no saved progress, so the guide begins with the first step there.
TEST_F(Guide, NewDeviceSkipsTheStepsBeforeTheFirstBossIfHeIsBeaten) {
  EXPECT_EQ(stepInHub(kFirstStep, kBossNotBeaten), kFirstStep);
  EXPECT_EQ(stepInHub(kFirstStep, kBossBeaten), kFirstBossBeaten);
}

TEST_F(Guide, HubLeadsBackToTheStoryMap) {
  constexpr uint16_t kOpenBattlePage = 2014, kChooseChapterOnMap = 2016;  // the battle page leads to the map
  EXPECT_EQ(stepInHub(kChooseChapterOnMap, kBossBeaten), kOpenBattlePage);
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
  static constexpr uint16_t kStepOnBattlePage = 1102, kStepInSequence = 1450, kStepOutsideSequences = 1650;
  static constexpr uint16_t kMissingStep = kFirstBossBeaten;  // the step table lacks it
  static constexpr engine::Point kTarget{120, 60}, kAwayFromTarget{400, 500};
  static constexpr const char* kSpeech = "mDescription";  // name of the label with the tutor's speech
  static constexpr const char* kUsualSpeech = "Hello";
  static constexpr const char* kSkipButton = "mBtnClose";

  void SetUp() override {
    Guide::SetUp();
    root()->HideBars();
    const std::string byteOrderMark = "\xEF\xBB\xBF";
    const std::string header = "1^8^18";  // version, rows and columns
    folder_.write("steps.txt",
                  byteOrderMark + header + stepRow(kStepOnBattlePage, kUsualSpeech, {.page = Page::Battle}) +
                      stepRow(kStepInSequence, kUsualSpeech) + stepRow(kStepOutsideSequences, kUsualSpeech) +
                      stepRow(kUsualStep, kUsualSpeech) + kRowWithWideTarget + stepRow(GuideStep::Armed, "Later") +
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
  static std::string speechOf(uint16_t step) { return steps().getFreshmanGuideInfo(step)->text; }

  // Opens the mask with this step, from its beginning.
  static void begin(uint16_t step) {
    g_RemoveGrayLayer();
    setGuidePhase(GuidePhase::Speaking);
    startGuideStep(step);
  }
  // Opens the mask with this step, and ends the tutor's speech by a tap. The guide now waits for a tap on the target.
  static void beginWithoutSpeech(uint16_t step) {
    begin(step);
    tap(kAwayFromTarget);
  }
  // Receives the record of the player, with his level and no further data.
  static void receivePlayerRecord() {
    constexpr uint16_t kLevel = 1;
    receive(message::PlayerRecord, peer::Body().zeros(2).u16(kLevel).zeros(200));
  }

  // Change the state of the guide as if the battle that it asks for had begun or ended.
  static void beginBossBattle() { setGuideBossUndecided(true); }
  static void endBossBattle() { setGuideBossUndecided(false); }

  static bool isWaitingForTapOnTarget() { return guidePhase() == GuidePhase::Pointing; }
  static bool isMaskOpen() { return g_pGrayBackground != nullptr; }
  // Runs the game for a moment, so that the open mask can appear or disappear. Returns whether the player sees it.
  static bool isMaskVisible() {
    run(0.1f);
    return g_pGrayBackground->isVisible();
  }

  enum BattleResult { Lost, Won };
  // Fights a battle for which the guide has asked.
  static void fight(Boss boss, BattleResult result) {
    begin(boss == FirstBoss ? GuideStep::FirstBoss : GuideStep::SecondBoss);
    beginBossBattle();
    onBossBattleEnded(boss, result == Won);
  }
  static uint16_t stepAfterBattle(Boss boss, BattleResult result) {
    fight(boss, result);
    return g_guide.GuideId;
  }
  // Lets the player beat a boss by himself, after the sequence.
  static uint16_t stepAfterLaterVictory(Boss boss) {
    begin(kAfterFirstSequence);
    setGuideBossUndecided(false);
    onBossBattleEnded(boss, /*won=*/true);
    return g_guide.GuideId;
  }

  engine::Ref<engine::Node> page_;
  int clicks_ = 0;  // clicks on the page's button
};

TEST_F(GuideMask, FirstTapOnlyEndsTheTutorsSpeech) {
  begin(kUsualStep);
  EXPECT_EQ(text(kSpeech), kUsualSpeech);
  tap(kTarget);
  EXPECT_FALSE(find(kSpeech));
  EXPECT_EQ(clicks_, 0) << "the tap must not reach the button in the target";
}

TEST_F(GuideMask, OnlyTapsOnTheTargetPassTheMask) {
  constexpr engine::Point kOnButtonBesideTarget{250, 60}, kAtEdgeOfTarget{160, 90};
  beginWithoutSpeech(kUsualStep);
  tap(kOnButtonBesideTarget);
  EXPECT_EQ(clicks_, 0) << "the mask must take a tap on the button beside the target";
  tap(kAtEdgeOfTarget);
  EXPECT_EQ(clicks_, 1);
}

TEST_F(GuideMask, StepWithoutASpeechPointsAtItsTargetAtOnce) {
  begin(kStepWithWideTarget);
  EXPECT_FALSE(find(kSpeech));
  EXPECT_TRUE(isWaitingForTapOnTarget());
}

TEST_F(GuideMask, TargetCanBeAWideBoxInsteadOfACircle) {
  constexpr engine::Point kLeftEndOfBox{195, 400}, kPageButton{120, 60};
  begin(kStepWithWideTarget);  // the box has 100 x 20 points, and its middle is at (240, 400)
  tap(kPageButton);
  EXPECT_EQ(clicks_, 0) << "the mask must take a tap outside the box";
  EXPECT_TRUE(isWaitingForTapOnTarget());
  tap(kLeftEndOfBox);
  EXPECT_FALSE(isWaitingForTapOnTarget());
}

TEST_F(GuideMask, MaskIsInvisibleWhileAPopupMayCoverTheTarget) {
  constexpr int kHelpTopic = 1;
  begin(kUsualStep);
  openPopup<CHelpLayer>(kHelpTopic);
  EXPECT_FALSE(isMaskVisible());
  tap("btnClose");
  EXPECT_TRUE(isMaskVisible());
}

// The guide's steps don't say on which page their target is. So the mask assumes the page where it was tapped.
TEST_F(GuideMask, MaskIsVisibleOnlyOnThePageWhereItsTargetWasTapped) {
  Game::OpenInterface(Page::Settings);
  beginWithoutSpeech(kUsualStep);
  tap(kTarget);
  EXPECT_EQ(clicks_, 1) << "the mask must let the tap pass";
  EXPECT_TRUE(isMaskVisible()) << "the tap has opened no other page";
  Game::OpenInterface(Page::InvitedPlayers);
  EXPECT_FALSE(isMaskVisible()) << "the target isn't on this page";
  Game::OpenInterface(Page::Settings);
  EXPECT_TRUE(isMaskVisible()) << "the player is back at the target";
}

// A step can be impossible, for example if the player has no boss attempt left. The mask would then lock him in.
TEST_F(GuideMask, MaskIsInvisibleIfThreeTapsOnTheTargetDontCompleteTheStep) {
  beginWithoutSpeech(kUsualStep);
  tap(kTarget);
  tap(kTarget);
  EXPECT_EQ(clicks_, 2) << "the mask must let the taps pass";
  EXPECT_TRUE(isMaskVisible()) << "after two taps, the player must try again";
  tap(kTarget);
  EXPECT_FALSE(isMaskVisible());
}

// The player could never complete a sequence whose remaining steps are missing in the step table.
TEST_F(GuideMask, SequenceEndsIfTheStepTableLacksTheRestOfIt) {
  begin(kFirstPartnerStep);  // the table has no step about partners
  EXPECT_EQ(g_guide.GuideId, kAfterPartnerSequence);
  EXPECT_EQ(guideFlags[PartnerSequenceDone], 1);
}

TEST_F(GuideMask, MaskClosesDuringAStepThatTheStepTableLacks) {
  begin(kUsualStep);
  startGuideStep(kMissingStep);
  EXPECT_FALSE(isMaskOpen()) << "the mask has nothing to show";
  EXPECT_EQ(g_guide.GuideId, kMissingStep) << "the guide must wait until the player has done this step without help";
}

TEST_F(GuideMask, LoginOpensThePageOfTheSavedStep) {
  saveStep(kStepOnBattlePage);
  receivePlayerRecord();  // the server sends it at each login
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(text(kSpeech), speechOf(kStepOnBattlePage));
}

TEST_F(GuideMask, TutorPausesForThreeSecondsAfterTheHeroIsArmedEvenIfThePlayerTaps) {
  constexpr engine::Point kAnyPlace{240, 400};
  begin(GuideStep::Armed);
  EXPECT_FALSE(find(kSpeech)) << "the tutor must pause before he speaks";
  tap(kAnyPlace);
  run(3.1f);
  EXPECT_EQ(text(kSpeech), speechOf(GuideStep::Armed));
  EXPECT_EQ(guidePhase(), GuidePhase::Speaking) << "the tap during the pause must not end the speech";
}

TEST_F(GuideMask, SpeechDuringABossBattleHasASecondParagraph) {
  constexpr const char* kSecondParagraph = "m_pContinue";
  begin(GuideStep::FirstBoss);
  EXPECT_EQ(text(kSecondParagraph), steps().getFreshmanGuideInfo(GuideStep::FirstBoss)->secondText);
}

TEST_F(GuideMask, GuideWaitsForTheEndOfTheBattleAgainstTheFirstBoss) {
  constexpr float kUntilNextCheck = 0.6f;  // the mask looks for the end of the battle every half second
  begin(GuideStep::FirstBoss);
  beginBossBattle();
  run(kUntilNextCheck);
  EXPECT_EQ(g_guide.GuideId, GuideStep::FirstBoss);
  endBossBattle();
  run(kUntilNextCheck);
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten);
}

TEST_F(GuideMask, AnyTapClosesTheMaskAtTheEndOfTheFirstSequence) {
  begin(GuideStep::LastOfFirstSequence);
  tap(kAwayFromTarget);
  EXPECT_EQ(g_guide.GuideId, kAfterFirstSequence);
  EXPECT_EQ(guideFlags[FirstSequenceDone], 1);
  EXPECT_FALSE(isMaskOpen());
}

TEST_F(GuideMask, MaskStaysClosedWhileTheReportOfANewLevelIsOpen) {
  g_bAddGrayLayerLater = true;  // the report sets this when it opens
  begin(kUsualStep);
  EXPECT_FALSE(isMaskOpen()) << "the mask would take the tap that closes the report";
}

TEST_F(GuideMask, GuideContinuesAfterAVictoryOverABoss) {
  EXPECT_EQ(stepAfterBattle(FirstBoss, Won), kFirstBossBeaten);
  EXPECT_EQ(stepAfterBattle(SecondBoss, Won), kSecondBossBeaten);
  Game::OpenInterface(Page::Battle);  // elsewhere, the guide would ignore even a first victory
  EXPECT_EQ(stepAfterLaterVictory(SecondBoss), kAfterFirstSequence) << "a second victory must have no effect";
}

TEST_F(GuideMask, GuideLeadsBackToTheFirstBossAfterADefeat) {
  EXPECT_EQ(stepAfterBattle(FirstBoss, Lost), kReturnToFirstBoss);
}

// The second boss is far too strong for beginners.
TEST_F(GuideMask, SequenceEndsWithADefeatByTheSecondBoss) {
  EXPECT_EQ(stepAfterBattle(SecondBoss, Lost), GuideStep::LastOfFirstSequence);
  EXPECT_EQ(text(kSpeech), speechOf(GuideStep::LastOfFirstSequence));
  tap(kAwayFromTarget);
  EXPECT_EQ(g_guide.GuideId, kAfterFirstSequence) << "any tap must end the last step";
}

// The player has lost against the second boss, but can fight this boss again as often as he likes. After a victory, the
// guide continues with a step that begins on the battle page.
TEST_F(GuideMask, GuideContinuesAfterALaterVictoryOverTheSecondBoss) {
  fight(SecondBoss, Lost);
  EXPECT_EQ(stepAfterLaterVictory(SecondBoss), kAfterFirstSequence) << "the battle page isn't open yet";
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(stepAfterLaterVictory(FirstBoss), kAfterFirstSequence) << "this is the wrong boss";
  EXPECT_EQ(stepAfterLaterVictory(SecondBoss), kSecondBossBeaten);
}

TEST_F(GuideMask, PlayerCanSkipTheRestOfASequence) {
  constexpr uint16_t kStepAfterSequence = 1405;
  begin(kStepInSequence);
  tap(kSkipButton);
  EXPECT_EQ(g_guide.GuideId, kStepInSequence) << "the game must ask first";
  tap(kYesButton);
  EXPECT_EQ(g_guide.GuideId, kStepAfterSequence);
  EXPECT_FALSE(isMaskOpen());
}

TEST_F(GuideMask, PlayerCantSkipAStepThatBelongsToNoSequence) {
  begin(kStepOutsideSequences);
  tap(kSkipButton);
  tap(kYesButton);
  EXPECT_EQ(g_guide.GuideId, kStepOutsideSequences);
  EXPECT_TRUE(isMaskOpen()) << "the guide must still ask for this step";
}

TEST_F(GuideMask, LogoutClosesTheMask) {
  begin(kStepOutsideSequences);
  root()->ReleaseGameInterface();  // part of each logout
  EXPECT_FALSE(isMaskOpen()) << "the mask would block the login";
}

}  // namespace
}  // namespace Halvorn
