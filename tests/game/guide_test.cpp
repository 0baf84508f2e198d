#include <filesystem>
#include <fstream>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Core/Logger.h"
#include "Classes/UI/People/HelpLayer.h"
#include "engine/Layout.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;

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
    g_guide.GuideId = 2001;
  }

  void write(const std::string& name, const std::string& bytes) const {
    std::ofstream(folder_.path / name, std::ios::binary) << bytes;
  }
  std::string read(const std::string& name) const {
    std::ifstream file(folder_.path / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
};

// --- The file ---

std::string progress(const std::string& magic, uint16_t count, std::initializer_list<uint16_t> servers) {
  peer::Body file;
  file.raw(magic).u16(1).u16(count).u32(0);
  for (const uint16_t server : servers) {
    file.u16(server).u16(static_cast<uint16_t>(2000 + server)).u16(server);
    for (uint16_t flag = 0; flag < 20; ++flag) {
      file.u16(flag);
    }
  }
  return file.bytes();
}

TEST_F(Guide, RemembersItsProgressByServer) {
  write("wang.bin", progress("diug", 2, {3, 7}));
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, 2003);
  EXPECT_EQ(g_wHeroHasBeenPointed, 3);
  EXPECT_EQ(g_GuildFlag[19], 19);

  logIn("wang", 9);
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, 2001);
  EXPECT_EQ(g_wHeroHasBeenPointed, 0);
  EXPECT_EQ(g_GuildFlag, decltype(g_GuildFlag){});
  g_guide.GuideId = 2009;
  g_wHeroHasBeenPointed = 9;
  for (uint16_t i = 0; i < 20; ++i) {
    g_GuildFlag[i] = i;
  }
  g_WriteGuideNum();
  EXPECT_EQ(read("wang.bin"), progress("diug", 3, {3, 7, 9}));
}

TEST_F(Guide, SaysWhatIsWrongWithAFileAndReplacesIt) {
  struct Case {
    std::string file;
    const char* error;
  };
  const Case cases[] = {{"", "Error[4]"},
                        {progress("diug", 0, {}), "Error[3]"},
                        {progress("diug", 2, {3}), "Error[2]"},
                        {progress("guid", 1, {3}), "Error[1]"}};
  Logger::uninitializeLogger();
  Logger::setFolder(folder_.path.string() + "/");
  Logger::initializeLogger();
  for (const Case& c : cases) {
    SCOPED_TRACE(c.error);
    logIn("wang", 3);
    write("wang.bin", c.file);
    EXPECT_FALSE(g_ReadGuideNum());
    EXPECT_THAT(read("game.log"), HasSubstr(c.error));
    EXPECT_EQ(g_guide.GuideId, 2001);
    g_WriteGuideNum();
    EXPECT_EQ(read("wang.bin").size(), 58u);
  }
  Logger::uninitializeLogger();
  Logger::setFolder("");
  Logger::initializeLogger();
}

TEST_F(Guide, KeepsAccountsApartWhateverTheyAreCalled) {
  write("Music.bin", "loud");
  write("declined.bin", "offers");
  for (const char* account : {"wang", "Music", "declined", "../wang", "li"}) {
    logIn(account, 3);
    EXPECT_FALSE(g_ReadGuideNum()) << account;
    EXPECT_EQ(g_GuildFlag[5], 0) << account;
    g_GuildFlag[5] = 1;
    g_WriteGuideNum();
    EXPECT_TRUE(g_ReadGuideNum()) << account;
    EXPECT_EQ(g_GuildFlag[5], 1) << account;
  }
  EXPECT_EQ(read("Music.bin"), "loud");
  EXPECT_EQ(read("declined.bin"), "offers");
  EXPECT_EQ(read("..%2Fwang.bin").size(), 58u);
}

TEST_F(Guide, WritesNoneOfAnAccountsOtherServersAway) {
  write("wang.bin", progress("diug", 1, {7}));
  g_WriteGuideNum();
  EXPECT_EQ(read("wang.bin").size(), 104u);
}

TEST_F(Guide, GoesOnAfterABattleInWhichTheGameEnded) {
  for (const auto& [step, next] : {std::pair{1102, 1104}, {1103, 1104}, {1300, 1301}, {2005, 2005}}) {
    g_guide.GuideId = static_cast<uint16_t>(step);
    g_guide.bTiaoZhan = false;
    completeGuideBattleOnExit();
    EXPECT_EQ(g_guide.GuideId, step);
    g_guide.bTiaoZhan = true;
    completeGuideBattleOnExit();
    EXPECT_EQ(g_guide.GuideId, next);
  }
  EXPECT_TRUE(g_ReadGuideNum());
  EXPECT_EQ(g_guide.GuideId, 1301);
}

TEST_F(Guide, LeadsBackToTheFirstBossUntilHeIsBeaten) {
  Data::g_player.level = 3;
  struct Case {
    uint16_t step;
    uint8_t passed;
    uint16_t next;
  };
  for (const auto& [step, passed, next] : {Case{2001, 1, 2001},  // a new device knows no more than that
                                           {2001, 2, 2010},
                                           {2005, 2, 2010},
                                           {2009, 1, 2005},
                                           {2009, 2, 2010},
                                           {2016, 2, 2014}}) {
    SCOPED_TRACE(formatText("%d, %d", step, passed));
    g_guide.GuideId = step;
    g_WriteGuideNum();
    Data::g_player.highestOpenChapter = passed;
    Game::OpenInterface(Page::Hub);
    EXPECT_EQ(g_guide.GuideId, next);
    root()->ReleaseGameInterface();
  }
}

// --- The mask ---

class GuideMask : public Guide {
 protected:
  void SetUp() override {
    Guide::SetUp();
    root()->HideBars();
    // Id, active, interface, height, rotation, scale, text, target, finger, kind and its size, unused, points, text.
    write("steps.txt",
          "\xEF\xBB\xBF"
          "1^8^18\n"
          "1102^1^20^0^0^1^Hello^120^60^150^90^0^0^0^0^0^^\n"
          "1450^1^8^0^0^1^Hello^120^60^150^90^0^0^0^0^0^^\n"
          "1650^1^8^0^0^1^Hello^120^60^150^90^0^0^0^0^0^^\n"
          "2002^1^8^0^0^1^Hello^120^60^150^90^0^0^0^0^0^^\n"
          "2003^1^8^1^1^0^Wide^240^400^0^0^1^100^20^0^1^^\n"
          "2005^1^8^0^0^1^Later^120^60^150^90^0^0^0^0^0^^\n"
          "2009^1^8^0^0^1^Look^120^60^150^90^0^0^0^0^0^here^\n"
          "2020^1^8^0^0^1^Done^120^60^150^90^0^0^0^0^0^^");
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
  static CFreshmanGuideData& steps() { return tables().freshmanGuideData; }
  static void begin(uint16_t step) {
    g_RemoveGrayLayer();
    g_guide.bIsFirstStep = false;
    startGuideStep(step);
  }

  engine::Ref<engine::Node> page_;
  int clicks_ = 0;
};

TEST_F(GuideMask, LetsOnlyTheTapPassToWhichItPoints) {
  begin(2002);
  EXPECT_EQ(text("mDescription"), "Hello");
  tap(engine::Point{120, 60});
  EXPECT_EQ(clicks_, 0) << "the tutor was still speaking";
  EXPECT_FALSE(find("mDescription"));
  tap(engine::Point{250, 60});
  EXPECT_EQ(clicks_, 0) << "beside the target";
  tap(engine::Point{160, 90});
  EXPECT_EQ(clicks_, 1);

  // A step may point at once, at a target of any size.
  begin(2003);
  EXPECT_FALSE(find("mDescription"));
  tap(engine::Point{120, 60});
  EXPECT_EQ(clicks_, 1);
  EXPECT_TRUE(g_guide.bIsFirstStep);
  tap(engine::Point{200, 405});
  EXPECT_FALSE(g_guide.bIsFirstStep);
}

TEST_F(GuideMask, IsOutOfTheWayWhereItsStepCantBeDone) {
  const auto isSeen = [] {
    run(0.1f);
    return g_pGrayBackground->isVisible();
  };
  Game::OpenInterface(Page::Settings);
  begin(2002);
  openPopup<CHelpLayer>(1);  // by itself, such as the report of a night
  EXPECT_FALSE(isSeen());
  tap("btnClose");
  EXPECT_TRUE(isSeen());

  tap(engine::Point{120, 60});
  tap(engine::Point{120, 60});
  EXPECT_EQ(clicks_, 1);
  EXPECT_TRUE(isSeen()) << "the step is still to be done";
  tap(engine::Point{160, 60});
  EXPECT_EQ(clicks_, 2) << "and the next tap does it";
  Game::OpenInterface(Page::InvitedPlayers);
  EXPECT_FALSE(isSeen()) << "the tap has led elsewhere";
  Game::OpenInterface(Page::Settings);
  EXPECT_TRUE(isSeen());
  tap(engine::Point{120, 60});
  EXPECT_FALSE(isSeen()) << "nothing comes of it";
}

TEST_F(GuideMask, ASequenceWithNothingMoreToSayIsOver) {
  begin(2010);
  EXPECT_EQ(g_guide.GuideId, 2010) << "a later step has something to say";
  begin(2101);
  EXPECT_EQ(g_guide.GuideId, 2200);
  EXPECT_EQ(g_GuildFlag[1], 1);
}

TEST_F(GuideMask, GoesOnAtThePageOfTheFirstBattle) {
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();
  g_guide.GuideId = 1102;
  g_WriteGuideNum();
  receive(2, 8, peer::Body().zeros(2).u16(1).zeros(200));
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(text("mDescription"), "Hello");
}

TEST_F(GuideMask, HasStepsThatWaitGoOnOrEndByThemselves) {
  begin(2005);
  EXPECT_FALSE(find("mDescription"));
  tap(engine::Point{120, 60});
  run(3.1f);
  EXPECT_EQ(text("mDescription"), "Later");
  EXPECT_FALSE(g_guide.bIsFirstStep);

  begin(2009);
  EXPECT_EQ(text("m_pContinue"), "here");
  g_guide.bStartNewMission = true;
  run(0.6f);
  EXPECT_EQ(g_guide.GuideId, 2009);
  g_guide.bStartNewMission = false;
  run(0.6f);
  EXPECT_EQ(g_guide.GuideId, 2010);
  EXPECT_FALSE(g_pGrayBackground) << "a step that the table does not have";

  begin(2020);
  tap(engine::Point{400, 500});
  EXPECT_EQ(g_guide.GuideId, 2100);
  EXPECT_EQ(g_GuildFlag[0], 1);
  EXPECT_FALSE(g_pGrayBackground);

  g_bAddGrayLayerLater = true;
  begin(2002);
  EXPECT_FALSE(g_pGrayBackground);
  g_bAddGrayLayerLater = false;
}

TEST_F(GuideMask, GoesOnWithTheFirstVictoryOverEachBoss) {
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();
  const auto stepAfter = [](uint16_t step, int chapter, bool won) {
    begin(step);
    g_guide.bStartNewMission = step == 2009 || step == 2018;
    onBossBattleEnded(chapter, won);
    return g_guide.GuideId;
  };
  EXPECT_EQ(stepAfter(2009, 1, false), 2005) << "back to him";
  EXPECT_EQ(stepAfter(2009, 1, true), 2010);
  EXPECT_EQ(stepAfter(2018, 2, true), 2019);
  EXPECT_EQ(stepAfter(2100, 2, true), 2100) << "it has been told";

  EXPECT_EQ(stepAfter(2018, 2, false), 2020);
  EXPECT_EQ(text("mDescription"), "Done");
  tap(engine::Point{400, 500});
  EXPECT_EQ(g_guide.GuideId, 2100);
  EXPECT_EQ(stepAfter(2100, 2, true), 2100) << "who looks at another page can't follow";
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(stepAfter(2100, 1, true), 2100);
  EXPECT_EQ(stepAfter(2100, 2, true), 2019);
}

TEST_F(GuideMask, CanBeSkipped) {
  begin(1450);
  tap("mBtnClose");
  EXPECT_EQ(g_guide.GuideId, 1450);
  tap("mBtnBuy");
  EXPECT_EQ(g_guide.GuideId, 1405);
  EXPECT_FALSE(g_pGrayBackground);

  begin(1650);
  CGrayBackground::confirmClose();
  EXPECT_EQ(g_guide.GuideId, 1650);
  EXPECT_TRUE(g_pGrayBackground);
  root()->ReleaseGameInterface();
  EXPECT_FALSE(g_pGrayBackground) << "nobody could log in again";
}

}  // namespace
}  // namespace Halvorn
