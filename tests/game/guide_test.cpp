#include <filesystem>
#include <fstream>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/GuideSteps.h"
#include "Classes/Core/Logger.h"
#include "Classes/UI/People/HelpLayer.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

constexpr uint16_t kFirstStep = 2001, kFirstBossBeaten = 2010, kSecondBossBeaten = 2019, kAfterFirstSequence = 2100;
constexpr uint16_t kFirstPartnerStep = 2101, kAfterPartnerSequence = 2200;
constexpr int kFirstChapter = 1, kSecondChapter = 2;

// A player at the first step of the beginner's guide.
class Guide : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    logIn("wang", 3);
  }
  void TearDown() override {
    g_GuildFlag = {};
    g_wHeroHasBeenPointed = 0;
    GameNet::g_SelectedServerId = 0;
    GameTest::TearDown();
  }
  static void logIn(const char* account, uint16_t server) {
    GameNet::initializeLoginInfo(account, "");
    GameNet::g_SelectedServerId = server;
    g_guide.GuideId = kFirstStep;
  }

  void write(const std::string& name, const std::string& bytes) const {
    std::ofstream(folder_.path / name, std::ios::binary) << bytes;
  }
  std::string read(const std::string& name) const {
    std::ifstream file(folder_.path / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
};

// --- Saved progress ---

constexpr const char* kMagic = "diug";
constexpr size_t kHeaderSize = 12, kRecordSize = 46;

// Returns a file with the progress of an account on these servers. All values of a record follow from its server's id.
// `recordCount` is the number of records that the header announces.
std::string progressFile(const std::string& magic, uint16_t recordCount, std::initializer_list<uint16_t> servers) {
  constexpr uint16_t kVersion = 1, kFlags = 20;
  peer::Body file;
  file.raw(magic).u16(kVersion).u16(recordCount).u32(0);
  for (const uint16_t server : servers) {
    const auto step = static_cast<uint16_t>(2000 + server);
    const uint16_t heroPointed = server;
    file.u16(server).u16(step).u16(heroPointed);
    for (uint16_t flag = 0; flag < kFlags; ++flag) {
      file.u16(flag);
    }
  }
  return file.bytes();
}

TEST_F(Guide, SavesItsProgressForEachServer) {
  write("wang.bin", progressFile(kMagic, 2, {3, 7}));
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, 2003);
  EXPECT_EQ(g_wHeroHasBeenPointed, 3);
  EXPECT_EQ(g_GuildFlag[19], 19);

  constexpr uint16_t kNewServer = 9;
  logIn("wang", kNewServer);
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, kFirstStep);
  EXPECT_EQ(g_wHeroHasBeenPointed, 0);
  EXPECT_EQ(g_GuildFlag, decltype(g_GuildFlag){});

  g_guide.GuideId = 2009;
  g_wHeroHasBeenPointed = 9;
  for (uint16_t flag = 0; flag < g_GuildFlag.size(); ++flag) {
    g_GuildFlag[flag] = flag;
  }
  g_WriteGuideNum();
  EXPECT_EQ(read("wang.bin"), progressFile(kMagic, 3, {3, 7, kNewServer}));
}

TEST_F(Guide, LogsAndReplacesADamagedFile) {
  struct Case {
    const char* damage;
    std::string file;
    const char* logged;
  };
  const Case cases[] = {{"empty", "", "Error[4]"},
                        {"without records", progressFile(kMagic, 0, {}), "Error[3]"},
                        {"too short for its records", progressFile(kMagic, 2, {3}), "Error[2]"},
                        {"of another kind", progressFile("guid", 1, {3}), "Error[1]"}};
  Logger::uninitializeLogger();
  Logger::setFolder(folder_.path.string() + "/");
  Logger::initializeLogger();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.damage);
    logIn("wang", 3);
    write("wang.bin", each.file);
    EXPECT_FALSE(g_ReadGuideNum());
    EXPECT_THAT(read("game.log"), HasSubstr(each.logged));
    EXPECT_EQ(g_guide.GuideId, kFirstStep);
    g_WriteGuideNum();
    EXPECT_EQ(read("wang.bin").size(), kHeaderSize + kRecordSize);
  }
  Logger::uninitializeLogger();
  Logger::setFolder("");
  Logger::initializeLogger();
}

TEST_F(Guide, SavesItsProgressForEachAccountWhateverItsName) {
  write("Music.bin", "loud");
  write("declined.bin", "offers");
  for (const char* account : {"wang", "Music", "declined", "../wang", "li"}) {
    SCOPED_TRACE(account);
    logIn(account, 3);
    EXPECT_FALSE(g_ReadGuideNum()) << "the account has no file yet";
    EXPECT_EQ(g_GuildFlag[ArenaSeen], 0);
    g_GuildFlag[ArenaSeen] = 1;
    g_WriteGuideNum();
    EXPECT_TRUE(g_ReadGuideNum());
    EXPECT_EQ(g_GuildFlag[ArenaSeen], 1);
  }
  EXPECT_EQ(read("Music.bin"), "loud") << "this is a file of the game, not of the account Music";
  EXPECT_EQ(read("declined.bin"), "offers") << "this is a file of the game, not of the account declined";
  EXPECT_EQ(read("..%2Fwang.bin").size(), kHeaderSize + kRecordSize);
}

TEST_F(Guide, KeepsTheProgressOnOtherServersWhenItSaves) {
  write("wang.bin", progressFile(kMagic, 1, {7}));
  g_WriteGuideNum();
  EXPECT_EQ(read("wang.bin").size(), kHeaderSize + 2 * kRecordSize);
}

TEST_F(Guide, ContinuesAfterABattleDuringWhichTheGameWasClosed) {
  for (const auto& [step, stepAfterBattle] : {std::pair{1102, 1104}, {1103, 1104}, {1300, 1301}, {2005, 2005}}) {
    g_guide.GuideId = static_cast<uint16_t>(step);
    g_guide.bTiaoZhan = false;
    completeGuideBattleOnExit();
    EXPECT_EQ(g_guide.GuideId, step) << "the player hasn't begun the battle";
    g_guide.bTiaoZhan = true;
    completeGuideBattleOnExit();
    EXPECT_EQ(g_guide.GuideId, stepAfterBattle);
  }
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, 1301) << "the last change was saved";
}

TEST_F(Guide, ReturnsToTheFirstBossUntilTheBossIsBeaten) {
  Data::g_player.level = 3;
  struct Case {
    uint16_t savedStep;
    uint8_t openChapter;
    uint16_t stepInHub;
  };
  for (const auto& [savedStep, openChapter, stepInHub] :
       {Case{kFirstStep, 1, kFirstStep},
        {kFirstStep, 2, kFirstBossBeaten},  // on a new device, the guide begins with the first step
        {2005, 2, kFirstBossBeaten},
        {GuideStep::FirstBoss, 1, 2005},
        {GuideStep::FirstBoss, 2, kFirstBossBeaten},
        {2016, 2, 2014}}) {
    SCOPED_TRACE(formatText("step %d, highest open chapter %d", savedStep, openChapter));
    g_guide.GuideId = savedStep;
    g_WriteGuideNum();
    Data::g_player.highestOpenChapter = openChapter;
    Game::OpenInterface(Page::Hub);
    EXPECT_EQ(g_guide.GuideId, stepInHub);
    root()->ReleaseGameInterface();
  }
}

// --- Mask ---

// A page with a button, and the guide with its own table of steps. Almost all steps have their target on the button.
class GuideMask : public Guide {
 protected:
  // Steps of the table that exist only in this test, or whose meaning doesn't matter.
  static constexpr uint16_t kUsualStep = 2002, kStepWithWideTarget = 2003;
  static constexpr engine::Point kTarget{120, 60}, kAwayFromTarget{400, 500};

  void SetUp() override {
    Guide::SetUp();
    root()->HideBars();
    write("steps.txt",
          "\xEF\xBB\xBF"
          "1^8^18" +
              stepRow(1102, "Hello", Page::Battle) + stepRow(1450, "Hello") + stepRow(1650, "Hello") +
              stepRow(kUsualStep, "Hello") + "\n2003^1^8^1^1^0^Wide^240^400^0^0^1^100^20^0^1^^" +
              stepRow(GuideStep::Armed, "Later") + stepRow(GuideStep::FirstBoss, "Look", Page::Hub, "here") +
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

  // Returns a row of the step table. First the tutor speaks. Then a finger points at a small circle around kTarget.
  static std::string stepRow(int step, const char* speech, int page = Page::Hub, const char* speechInBattle = "") {
    return formatText("\n%d^1^%d^0^0^1^%s^120^60^150^90^0^0^0^0^0^%s^", step, page, speech, speechInBattle);
  }
  static CFreshmanGuideData& steps() { return tables().freshmanGuideData; }

  static void begin(uint16_t step) {
    g_RemoveGrayLayer();
    setGuidePhase(GuidePhase::Speaking);
    startGuideStep(step);
  }

  engine::Ref<engine::Node> page_;
  int clicks_ = 0;  // clicks on the page's button
};

TEST_F(GuideMask, LetsOnlyTapsOnItsTargetPass) {
  begin(kUsualStep);
  EXPECT_EQ(text("mDescription"), "Hello");
  tap(kTarget);
  EXPECT_EQ(clicks_, 0) << "this tap ended the tutor's speech";
  EXPECT_FALSE(find("mDescription"));
  tap(engine::Point{250, 60});
  EXPECT_EQ(clicks_, 0) << "this tap hit the button, but not the target";
  tap(engine::Point{160, 90});
  EXPECT_EQ(clicks_, 1);

  // This step has no speech, and a wide target in the middle of the screen.
  begin(kStepWithWideTarget);
  EXPECT_FALSE(find("mDescription"));
  tap(kTarget);
  EXPECT_EQ(clicks_, 1);
  EXPECT_EQ(guidePhase(), GuidePhase::Pointing);
  tap(engine::Point{200, 405});
  EXPECT_EQ(guidePhase(), GuidePhase::Speaking);
}

TEST_F(GuideMask, IsHiddenWhileItsStepCantBeDone) {
  constexpr int kHelpTopic = 1;
  const auto isMaskVisible = [] {
    run(0.1f);
    return g_pGrayBackground->isVisible();
  };
  Game::OpenInterface(Page::Settings);
  begin(kUsualStep);
  openPopup<CHelpLayer>(kHelpTopic);
  EXPECT_FALSE(isMaskVisible()) << "a popup covers the target, for example one that opened by itself";
  tap("btnClose");
  EXPECT_TRUE(isMaskVisible());

  tap(kTarget);
  tap(kTarget);
  EXPECT_EQ(clicks_, 1);
  EXPECT_TRUE(isMaskVisible()) << "the step isn't done yet";
  tap(engine::Point{160, 60});
  EXPECT_EQ(clicks_, 2);
  Game::OpenInterface(Page::InvitedPlayers);
  EXPECT_FALSE(isMaskVisible()) << "the tap on the target has led to another page";
  Game::OpenInterface(Page::Settings);
  EXPECT_TRUE(isMaskVisible());
  tap(kTarget);
  EXPECT_FALSE(isMaskVisible()) << "several taps on the target had no effect";
}

TEST_F(GuideMask, SequencesEndWhenTheTableHasNoFurtherSteps) {
  begin(kFirstBossBeaten);
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten) << "the table has a later step of this sequence";
  begin(kFirstPartnerStep);
  EXPECT_EQ(g_guide.GuideId, kAfterPartnerSequence);
  EXPECT_EQ(g_GuildFlag[PartnerSequenceDone], 1);
}

TEST_F(GuideMask, LoginOpensThePageOfTheCurrentStep) {
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();
  g_guide.GuideId = 1102;
  g_WriteGuideNum();
  constexpr uint8_t kLogin = 2, kRole = 8;
  constexpr uint16_t kLevel = 1;
  receive(kLogin, kRole, peer::Body().zeros(2).u16(kLevel).zeros(200));
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(text("mDescription"), "Hello");
}

TEST_F(GuideMask, DelaysTheSpeechAfterTheHeroIsArmed) {
  begin(GuideStep::Armed);
  EXPECT_FALSE(find("mDescription"));
  tap(kTarget);
  run(3.1f);
  EXPECT_EQ(text("mDescription"), "Later");
  EXPECT_EQ(guidePhase(), GuidePhase::Speaking) << "the tap came before the speech, so it didn't end it";
}

TEST_F(GuideMask, StaysUntilTheBattleAgainstTheFirstBossHasEnded) {
  begin(GuideStep::FirstBoss);
  EXPECT_EQ(text("m_pContinue"), "here");
  g_guide.bStartNewMission = true;
  run(0.6f);
  EXPECT_EQ(g_guide.GuideId, GuideStep::FirstBoss);
  g_guide.bStartNewMission = false;
  run(0.6f);
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten);
  EXPECT_FALSE(g_pGrayBackground) << "the table has no row for this step";
}

TEST_F(GuideMask, ClosesWithAnyTapAtTheEndOfTheFirstSequence) {
  begin(GuideStep::LastOfFirstSequence);
  tap(kAwayFromTarget);
  EXPECT_EQ(g_guide.GuideId, kAfterFirstSequence);
  EXPECT_EQ(g_GuildFlag[FirstSequenceDone], 1);
  EXPECT_FALSE(g_pGrayBackground);
}

TEST_F(GuideMask, StaysClosedWhileTheReportOfANewLevelIsOpen) {
  g_bAddGrayLayerLater = true;
  begin(kUsualStep);
  EXPECT_FALSE(g_pGrayBackground);
  g_bAddGrayLayerLater = false;
}

TEST_F(GuideMask, ContinuesWithTheFirstVictoryOverEachBoss) {
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();
  constexpr bool kWon = true, kLost = false;
  const auto stepAfterBattle = [](uint16_t step, int chapter, bool won) {
    begin(step);
    g_guide.bStartNewMission = step == GuideStep::FirstBoss || step == GuideStep::SecondBoss;
    onBossBattleEnded(chapter, won);
    return g_guide.GuideId;
  };
  EXPECT_EQ(stepAfterBattle(GuideStep::FirstBoss, kFirstChapter, kLost), GuideStep::Armed)
      << "this step leads back to the boss";
  EXPECT_EQ(stepAfterBattle(GuideStep::FirstBoss, kFirstChapter, kWon), kFirstBossBeaten);
  EXPECT_EQ(stepAfterBattle(GuideStep::SecondBoss, kSecondChapter, kWon), kSecondBossBeaten);
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kSecondChapter, kWon), kAfterFirstSequence)
      << "the guide has already reacted to the first victory";

  EXPECT_EQ(stepAfterBattle(GuideStep::SecondBoss, kSecondChapter, kLost), GuideStep::LastOfFirstSequence);
  EXPECT_EQ(text("mDescription"), "Done");
  tap(kAwayFromTarget);
  EXPECT_EQ(g_guide.GuideId, kAfterFirstSequence);
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kSecondChapter, kWon), kAfterFirstSequence)
      << "the step can only be done on the page of the battles";
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kFirstChapter, kWon), kAfterFirstSequence);
  EXPECT_EQ(stepAfterBattle(kAfterFirstSequence, kSecondChapter, kWon), kSecondBossBeaten);
}

TEST_F(GuideMask, PlayersCanSkipASequence) {
  constexpr uint16_t kAfterSkippedSequence = 1405;
  begin(1450);
  tap("mBtnClose");
  EXPECT_EQ(g_guide.GuideId, 1450) << "the player hasn't confirmed it yet";
  tap("mBtnBuy");
  EXPECT_EQ(g_guide.GuideId, kAfterSkippedSequence);
  EXPECT_FALSE(g_pGrayBackground);

  // This step belongs to no sequence.
  begin(1650);
  CGrayBackground::confirmClose();
  EXPECT_EQ(g_guide.GuideId, 1650);
  EXPECT_TRUE(g_pGrayBackground);
  root()->ReleaseGameInterface();
  EXPECT_FALSE(g_pGrayBackground) << "after a logout, the mask would block the login";
}

}  // namespace
}  // namespace Halvorn
