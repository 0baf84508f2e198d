#include <chrono>
#include <fstream>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/NetWork/Request.h"
#include "tests/game/GameTest.h"
#include "tests/network/Proxy.h"

namespace Halvorn {
namespace {

// A player whose lines to both servers can be cut.
class LostConnection : public GameTest {
 protected:
  // With a role that has this, too.
  void begin(const std::string& besides = "") {
    const std::filesystem::path role = folder_.path / "role.json";
    const auto now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    std::ofstream(role) << R"({"lastBattle": )" << now << R"(, "level": 60, "silver": 9000000, "ingots": 9000,
                               "equipment": [{"uid": 202, "id": 105}],
                               "items": [{"id": 502, "count": 900}, {"uid": 203, "id": 6001, "count": 50}])"
                        << besides << "}";
    constexpr int kNoBattle = 5000;
    loginLine_.emplace();
    gameLine_.emplace();
    std::vector<std::string> options = {"--prepare", role, "--season", "fight", "--breakthrough-failures", "0"};
    options.insert(options.end(), {"--game-port", std::to_string(gameLine_->port())});
    servers_ = std::make_unique<Peer>(folder_.path, "", kNoBattle, options);
    loginLine_->leadTo(servers_->loginPort());
    gameLine_->leadTo(servers_->gamePort());
    Config::handshakeKey = Peer::kKey;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = std::to_string(loginLine_->port());
    GameNet::LoadLoginServerInfo();
    GameNet::connectLoginServer();
    root()->setStatus(Game::CRootScene::WaitForServerList);
    ASSERT_TRUE(logIn());
  }
  void TearDown() override {
    GameTest::TearDown();
    gameLine_.reset();
    loginLine_.reset();
  }

  static bool isPlaying() {
    return root()->status() == Game::CRootScene::InGame && !GameNet::g_bReconnectBlag &&
           GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running;
  }

  // Like a player, who tries again whenever the game lets him.
  bool logIn() {
    return runUntil(
        [] {
          const bool canTry = root()->status() == Game::CRootScene::Login && !GameNet::g_gsServerList.empty();
          if (canTry && Data::g_Loading == 0) {
            Data::g_hub.isBoardSeen = true;
            GameNet::initializeLoginInfo("tour", "tour123");
            root()->doLsLogin();
          }
          return isPlaying();
        },
        100);
  }
  bool logInAgain() {
    root()->beginRelogin();
    run(0.1f);
    return logIn();
  }

  // All texts on the pages where the player looks at what he owns.
  static std::string shown() {
    // The mall's goods come after all that was sent before. What a lost connection took may be found a little later.
    open(Page::Mall);
    run(2);
    std::string all;
    for (const int page : {Page::Hub, Page::Heroes, Page::HeroList, Page::Bag, Page::Lineup, Page::Partners,
                           Page::Skills, Page::StoryMap, Page::Adventures, Page::Mall}) {
      open(page);
      all += std::to_string(page) + ": " + text(root()->GetGameNode(page)) + "\n";
    }
    return all + text("mSilver") + ", " + text("mYuanBao");
  }
  // The server does what the last button asks for, and its answer is lost with the connection.
  void loseAnswerTo(const std::vector<const char*>& taps) {
    const int before = gameLine_->cuts();
    for (const char* button : taps) {
      ASSERT_TRUE(appears(button)) << button;
      EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
      if (button == taps.back()) gameLine_->loseNextAnswer();
      tap(button);
      run(0.5f);
    }
    EXPECT_TRUE(runUntil([&] { return gameLine_->cuts() > before && isPlaying() && !isWaitingForReply(); }, 100));
  }
  static void open(int page) {
    Game::OpenInterface(page);
    run(0.1f);
    EXPECT_TRUE(runUntil([] { return Data::g_Loading == 0; }));
    run(0.5f);
  }

  std::optional<Proxy> loginLine_, gameLine_;
};

TEST_F(LostConnection, ACutLoginBringsTheSame) {
  begin();
  open(Page::Mall);
  const int pieces = gameLine_->passed();
  const std::string expected = shown();
  ASSERT_GT(pieces, 20);
  struct Case {
    const char* name;
    Proxy& line;
    std::vector<int> cuts;  // after so many pieces
  };
  const Case cases[] = {
      {"login server", *loginLine_, {0, 1, 2}},
      {"game server", *gameLine_, {0, 1, 2, 3, 4, 5, 6, pieces / 2}},
  };
  for (const Case& each : cases) {
    for (const int after : each.cuts) {
      SCOPED_TRACE(each.name + (", after " + std::to_string(after)));
      const int before = each.line.cuts();
      each.line.cutAfter(after);
      ASSERT_TRUE(logInAgain());
      EXPECT_TRUE(runUntil([&] { return each.line.cuts() > before && isPlaying(); }, 100));
      EXPECT_EQ(shown(), expected);
    }
  }
}

TEST_F(LostConnection, ALostAnswerIsSeenAfterTheReturn) {
  struct Case {
    const char* name;
    int page;
    std::vector<const char*> taps;  // the last one asks the server
  };
  const Case cases[] = {
      {"breakthrough of a partner", Page::HeroList, {"row1/mBtnPY", "mBtnTuPo", "btnTupo"}},
      {"recruiting", Page::IngotDraw, {"m_pBtnTen"}},
      {"mall", Page::Mall, {"m_pGoods0/m_pBtnBuy"}},
      {"wearing", Page::Heroes, {"m_pWipe", "row0/m_PeiYang"}},
      {"enhancement", Page::Heroes, {"m_pWipe", "m_btnQiangHua", "m_pBtnStreng"}},
  };
  begin(R"(, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1},
                        {"uid": 3, "id": 11}, {"uid": 4, "id": 12}, {"uid": 5, "id": 13}, {"uid": 6, "id": 14},
                        {"uid": 7, "id": 15}, {"uid": 20, "id": 10, "level": 1}, {"uid": 21, "id": 10, "level": 1}])");
  std::string last = shown();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    open(each.page);
    loseAnswerTo(each.taps);
    EXPECT_TRUE(wasTipShown(2000)) << "look whether it worked";
    root()->ClosePopups();
    const std::string seen = shown();
    EXPECT_NE(seen, last) << "it has worked";
    ASSERT_TRUE(logInAgain());
    last = shown();
    EXPECT_EQ(seen, last);
  }
}

// On a slow line nothing of it has come when the attempts to connect would be over.
TEST_F(LostConnection, ALoginThatIsUnderWayHasTimeOfItsOwn) {
  Server server;
  connectTo(server);
  GameNet::Request(10, 1).Send(GameNet::Wait::SpinnerAfterSecond);
  GameNet::resetGameSocket();
  GameNet::g_bReconnectBlag = true;
  run(9);
  ASSERT_TRUE(server.welcome());
  ASSERT_TRUE(runUntil([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }, 1));
  run(10);
  EXPECT_TRUE(GameNet::g_bReconnectBlag);
  EXPECT_TRUE(isWaitingForReply());
  run(3);
  EXPECT_FALSE(GameNet::g_bReconnectBlag) << "but no more than that";
}

// Else he would pay once more.
TEST_F(LostConnection, WhoHasToLogInAnewIsToldToLookWhatHasBecomeOfIt) {
  Server server;
  connectTo(server);
  const auto ask = [] { GameNet::Request(2, 7).Send(GameNet::Wait::SpinnerAfterSecond); };
  const auto order = [] { Data::g_battle.queue.add(Data::BossBattle{1}); };
  const auto sleep = [] {
    RunningGame::game().pause();
    engine::setClock(engine::steadyClock() + 600);
    RunningGame::game().resume();
  };
  struct Case {
    const char* name;
    std::function<void()> before, then;
    bool isTold = true;
    Game::CRootScene::Status status = Game::CRootScene::InGame;
  };
  const Case cases[] = {
      {"an answer",
       [&] {
         ask();
         server.send(Server::frame(2, 7, ""));  // has come, but nobody sees what it brings
         std::this_thread::sleep_for(std::chrono::milliseconds(100));
       },
       sleep},
      {"no answer", ask, sleep},
      {"no answer, and awake", ask, [] { run(13); }},
      {"refused after the return", ask, [] { receive(2, 1, peer::Body().i32(18)); }},
      {"a fight that waits", order, sleep},
      {"one that is late", [&] { order(), Data::g_battle.queue.startNext(), Data::g_battle.queue.giveUpCurrent(); },
       sleep},
      {"nothing", [] {}, sleep, false},
      {"a login", ask, sleep, false, Game::CRootScene::Login},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    root()->setStatus(each.status);
    each.before();
    each.then();
    run(0.2f);
    EXPECT_EQ(wasTipShown(2000), each.isTold);
    EXPECT_NE(root()->status(), Game::CRootScene::InGame);
    run(6);
  }
}

// A page that went on with what it knew would take other prices than it says, and offer what is done.
TEST_F(LostConnection, WhatIsOpenAsksAgain) {
  begin(R"(, "season": {"joined": true}, "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "Tide",
            "level": 3, "members": [{"id": 950, "post": 2}, {"id": 1001}]}]}})");
  struct Case {
    const char* name;
    std::vector<const char*> taps;
    std::vector<const char*> more;  // without losing anything
    const char* label;
    const char* shows;
  };
  const Case cases[] = {
      {"season", {"panelToggle", "duels", "m_pBtnRefreshRole", "mBtnBuy"}, {"m_pBtnRefreshRole"}, "mTipsInfo", "40"},
      {"guild's dungeon", {"m_BtnUnion", "m_pChapterBtn", "m_pBtnBattle"}, {}, "m_pRemainCount", "1"},
      {"events", {"board"}, {}, "row0", ""},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    root()->ClosePopups();
    open(Page::Hub);
    loseAnswerTo(each.taps);
    for (const char* button : each.more) {
      tap(button);
    }
    const auto shows = [&] { return find(each.label) && text(each.label).find(each.shows) != std::string::npos; };
    EXPECT_TRUE(runUntil(shows, 5)) << text(each.label);
  }
}

// Else the stage that was fought would be offered for ever.
TEST_F(LostConnection, TheDreamGoesOnAfterALostFight) {
  begin(R"(, "dreamland": {"won": 0})");
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  run(0.5f);
  tap("m_pBtnEnter");
  const auto offers = [](int stage) { return [=] { return Data::g_campaign.dreamlandOffer.stage == stage; }; };
  ASSERT_TRUE(runUntil(offers(1)));
  loseAnswerTo({"choice0/fight"});
  EXPECT_TRUE(runUntil(offers(2), 10));
}

TEST_F(LostConnection, AGuildIsThereThoughNobodySaidSo) {
  begin();
  open(Page::Hub);
  tap("m_BtnUnion");
  ASSERT_TRUE(appears("m_pBtnCreat"));
  EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  tap("m_pBtnCreat");
  type("input", "Tide");
  loseAnswerTo({"mBtnComfirm"});
  EXPECT_TRUE(appears("m_pCheckinBtn"));
  EXPECT_FALSE(find("input"));
}

}  // namespace
}  // namespace Halvorn
