#include <chrono>
#include <fstream>

#include "Classes/Base/NoticeParser.h"
#include "tests/game/GameTest.h"
#include "tests/network/Proxy.h"

namespace Halvorn {
namespace {

// A player whose lines to both servers can be cut.
class LostConnection : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    NoticeParser::inst().enabled = false;
    const std::filesystem::path role = folder_.path / "role.json";
    const auto now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    std::ofstream(role) << R"({"lastBattle": )" << now << R"(, "level": 60, "silver": 9000000, "ingots": 9000,
                               "equipment": [{"uid": 202, "id": 105}], "items": [{"id": 502, "count": 900}]})";
    constexpr int kNoBattle = 5000;
    servers_ =
        std::make_unique<Peer>(folder_.path, "", kNoBattle, std::vector<std::string>{"--prepare", role.string()});
    loginLine_.emplace(servers_->loginPort());
    gameLine_.emplace(servers_->gamePort());
    Config::handshakeKey = Peer::kKey;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = std::to_string(loginLine_->port());
    GameNet::LoadLoginServerInfo();
    GameNet::connectLoginServer();
    root()->setStatus(Game::CRootScene::WaitForServerList);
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
    return until(
        [this] {
          for (GameNet::_SGameServerInfo& server : GameNet::g_gsServerList)
            server.port = gameLine_->port();
          const bool canTry = root()->status() == Game::CRootScene::Login && !GameNet::g_gsServerList.empty();
          if (canTry && Data::g_Loading == 0) {
            GameNet::initializeLoginInfo("tour", "tour123");
            root()->doLsLogin();
          }
          return isPlaying();
        },
        100);
  }
  bool logInAgain() {
    root()->SetLoginStatus(1);
    run(0.1f);
    return logIn();
  }

  // All texts on the pages where the player looks at what he owns.
  static std::string shown() {
    // The mall's goods come after all that was sent before. What a lost connection took may be found a little later.
    open(Page::Mall);
    run(2);
    std::string all;
    for (const int page : {Page::Hub, Page::Heroes, Page::HeroList, Page::Bag, Page::Lineup, Page::Skills,
                           Page::StoryMap, Page::Adventures, Page::Mall}) {
      open(page);
      all += std::to_string(page) + ": " + text(root()->GetGameNode(page)) + "\n";
    }
    return all + text("mSilver") + ", " + text("mYuanBao");
  }
  static void open(int page) {
    Game::OpenInterface(page);
    run(0.1f);
    EXPECT_TRUE(until([] { return Data::g_Loading == 0; }));
    run(0.5f);
  }

  std::optional<Proxy> loginLine_, gameLine_;
};

TEST_F(LostConnection, ACutLoginBringsTheSame) {
  ASSERT_TRUE(logIn());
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
      EXPECT_TRUE(until([&] { return each.line.cuts() > before && isPlaying(); }, 100));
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
      {"recruiting", Page::PremiumDraw, {"m_pBtnTen"}},
      {"mall", Page::Mall, {"m_pGoods0/m_pBtnBuy"}},
      {"wearing", Page::Heroes, {"m_pWipe", "row0/m_PeiYang"}},
      {"enhancement", Page::Heroes, {"m_pWipe", "m_btnQiangHua", "m_pBtnStreng"}},
  };
  ASSERT_TRUE(logIn());
  std::string last = shown();
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    open(each.page);
    const int before = gameLine_->cuts();
    for (const char* button : each.taps) {
      ASSERT_TRUE(appears(button)) << button;
      if (button == each.taps.back()) gameLine_->loseNextAnswer();
      tap(button);
      run(0.5f);
    }
    EXPECT_TRUE(until([&] { return gameLine_->cuts() > before && isPlaying() && Data::g_Loading == 0; }, 100));
    EXPECT_TRUE(tipped(2000)) << "look whether it worked";
    root()->ClosePopups();
    const std::string seen = shown();
    EXPECT_NE(seen, last) << "it has worked";
    ASSERT_TRUE(logInAgain());
    last = shown();
    EXPECT_EQ(seen, last);
  }
}

}  // namespace
}  // namespace Halvorn
