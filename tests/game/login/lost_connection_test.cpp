#include <chrono>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Hub.h"
#include "tests/game/GameTest.h"
#include "tests/network/Proxy.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

// Id of the tip that asks the player to check whether his last action has worked.
constexpr uint32_t kCheckLastAction = 2000;

// Tests of a player whose connections to the login server and the game server can be cut.
class LostConnection : public GameTest {
 protected:
  static constexpr const char *kWeaponButton = "m_pWipe", *kWearFirstPieceButton = "row0/m_PeiYang";
  static constexpr const char *kEnhancementButton = "m_btnQiangHua", *kEnhanceOnceButton = "m_pBtnStreng";
  static constexpr const char *kTrainPartnerButton = "row1/mBtnPY", *kBreakthroughTab = "mBtnTuPo";
  static constexpr const char* kBreakThroughButton = "btnTupo";
  static constexpr const char *kDrawTenTimesButton = "m_pBtnTen", *kBuyFirstOfferButton = "m_pGoods0/m_pBtnBuy";
  static constexpr const char *kGuildButton = "m_BtnUnion", *kCreateGuildButton = "m_pBtnCreat";
  static constexpr const char *kDungeonButton = "m_pChapterBtn", *kFightBossButton = "m_pBtnBattle";
  static constexpr const char* kChangeOpponentButton = "m_pBtnRefreshRole";
  static constexpr float kSecondsForLogin = 100;  // enough for several attempts

  // Fields of a saved file.
  static constexpr const char* kSignedUpForSeason = R"("season": {"joined": true})";
  // A guild with the player (1001) and its leader.
  static constexpr const char* kGuildOfPlayer =
      R"("world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "Tide", "level": 3,
                                                     "members": [{"id": 950, "post": 2}, {"id": 1001}]}]}})";
  // The lead hero and his partners. The first partner can have a breakthrough, which uses up the last two heroes.
  static constexpr const char* kHeroesForBreakthrough =
      R"("heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1}, {"uid": 3, "id": 11},
                    {"uid": 4, "id": 12}, {"uid": 5, "id": 13}, {"uid": 6, "id": 14}, {"uid": 7, "id": 15},
                    {"uid": 20, "id": 10, "level": 1}, {"uid": 21, "id": 10, "level": 1}])";

  // Starts the test servers, and logs in with a rich role of level 60. `furtherFields` are fields of its saved file.
  void startAndLogIn(const std::string& furtherFields = "") {
    const auto now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    const std::string fields = R"("level": 60, "silver": 9000000, "ingots": 9000,
                                  "equipment": [{"uid": 202, "id": 105}],
                                  "items": [{"id": 502, "count": 900}, {"uid": 203, "id": 6001, "count": 50}])";
    const std::string separator = furtherFields.empty() ? "" : ", ";
    folder_.write("role.json",
                  R"({"lastBattle": )" + std::to_string(now) + ", " + fields + separator + furtherFields + "}");

    // Idle battles are so rare that none changes the player during a test.
    constexpr int kSecondsBetweenBattles = 5000;
    loginProxy_.emplace();
    gameProxy_.emplace();
    const std::vector<std::string> options = {"--prepare",   folder_.path / "role.json",        "--season",
                                              "fight",       "--breakthrough-failures",         "0",
                                              "--game-port", std::to_string(gameProxy_->port())};
    const std::string noMisbehaviour;
    servers_ = std::make_unique<Peer>(folder_.path, noMisbehaviour, kSecondsBetweenBattles, options);
    loginProxy_->leadTo(servers_->loginPort());
    gameProxy_->leadTo(servers_->gamePort());
    Config::handshakeKey = Peer::kKey;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = std::to_string(loginProxy_->port());
    GameNet::LoadLoginServerInfo();
    GameNet::connectLoginServer();
    root()->setStatus(Game::CRootScene::WaitForServerList);
    ASSERT_TRUE(logIn());
  }
  void TearDown() override {
    GameTest::TearDown();
    gameProxy_.reset();
    loginProxy_.reset();
  }

  static bool isPlaying() {
    return root()->status() == Game::CRootScene::InGame && !GameNet::g_bReconnectBlag &&
           GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running;
  }

  // Ends the connection, and lets the client restore it.
  static void loseConnection() {
    GameNet::resetGameSocket();
    GameNet::g_bReconnectBlag = true;
  }

  // Logs in, and tries again whenever the login page is ready. Returns false if this takes too long.
  bool logIn() {
    return runUntil(
        [] {
          const bool canTry = root()->status() == Game::CRootScene::Login && !GameNet::g_gsServerList.empty();
          if (canTry && !isWaitingForReply()) {
            Data::g_hub.isBoardSeen = true;  // otherwise, the board would open above the hub
            GameNet::initializeLoginInfo("tour", "tour123");
            root()->doLsLogin();
          }
          return isPlaying();
        },
        kSecondsForLogin);
  }
  bool logInAgain() {
    root()->beginRelogin();
    run(0.1f);
    return logIn();
  }

  // Logs in again, while the proxy closes the connection after this number of pieces. Returns whether the player gets
  // into the game in spite of this.
  bool logInWithCut(Proxy& proxy, int piecesBeforeCut) {
    const int cutsBefore = proxy.cuts();
    proxy.cutAfter(piecesBeforeCut);
    return logInAgain() && runUntil([&] { return proxy.cuts() > cutsBefore && isPlaying(); }, kSecondsForLogin);
  }

  // Opens each page that shows the player's objects and progress. Returns all texts on these pages.
  static std::string textsOfMainPages() {
    // When the mall's goods have arrived, all earlier messages have arrived, too. The two further seconds are for a new
    // login after a lost connection, which takes a little longer.
    open(Page::Mall);
    run(2);
    std::string texts;
    for (const int page : {Page::Hub, Page::Heroes, Page::HeroList, Page::Bag, Page::Lineup, Page::Partners,
                           Page::Skills, Page::StoryMap, Page::Adventures, Page::Mall}) {
      open(page);
      texts += std::to_string(page) + ": " + text(root()->GetGameNode(page)) + "\n";
    }
    return texts + text("mSilver") + ", " + text("mYuanBao");
  }
  static void tapAll(const std::vector<const char*>& buttons) {
    for (const char* button : buttons) {
      ASSERT_TRUE(appears(button)) << button;
      EXPECT_TRUE(pageAcceptsTaps());
      tap(button);
      run(0.5f);
    }
  }
  // Taps a button that sends a request. The server executes it, but the reply is lost with the connection. Waits until
  // the player is back in the game.
  void tapAndLoseReply(const char* button) {
    ASSERT_TRUE(appears(button)) << button;
    EXPECT_TRUE(pageAcceptsTaps());
    const int cutsBefore = gameProxy_->cuts();
    gameProxy_->loseNextReply();
    tap(button);
    run(0.5f);
    EXPECT_TRUE(runUntil([&] { return gameProxy_->cuts() > cutsBefore && isPlaying() && !isWaitingForReply(); },
                         kSecondsForLogin));
  }
  static void open(int page) {
    Game::OpenInterface(page);
    run(0.1f);
    EXPECT_TRUE(pageAcceptsTaps());
    run(0.5f);
  }

  // Returns half the number of pieces that the game server has sent since the login.
  int piecesUntilMiddleOfLogin() const {
    open(Page::Mall);  // the goods arrive after all messages of the login
    const int pieces = gameProxy_->passed();
    EXPECT_GT(pieces, 20) << "the middle of the login must be far behind its first pieces";
    return pieces / 2;
  }
  // The client connects again after a lost connection. The server accepts this shortly before the time limit.
  static void acceptConnectionJustInTime(Server& server) {
    run(9);
    ASSERT_TRUE(server.welcome());
    ASSERT_TRUE(runUntil([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }, /*seconds=*/1));
  }
  // Sends a request for whose reply the player has to wait.
  static void makePlayerWait() { makeRequest(message::RequestOpponents).Send(GameNet::Wait::SpinnerAfterSecond); }

  static bool pageAcceptsTaps() { return runUntil(isWaitOver); }
  // Returns whether the dreamland offers this stage within ten seconds.
  static bool isDreamlandStageOffered(int stage) {
    return runUntil([=] { return Data::g_campaign.dreamlandOffer.stage == stage; }, 10);
  }
  // Returns whether the node contains this text within five seconds.
  static bool showsSoon(const char* node, const std::string& expectedText) {
    return runUntil([&] { return text(find(node)).find(expectedText) != std::string::npos; }, 5);
  }

  std::optional<Proxy> loginProxy_, gameProxy_;
};

// A server sends its data in *pieces*, usually one for each message. The connection can break after each of them.
TEST_F(LostConnection, LoginIsCompleteAfterAnyInterruption) {
  startAndLogIn();
  const int middleOfLogin = piecesUntilMiddleOfLogin();
  const std::string textsAfterUsualLogin = textsOfMainPages();

  // The login server sends three pieces. The game server sends many, so the test covers the first ones and the middle.
  for (const int pieces : {0, 1, 2}) {
    SCOPED_TRACE(formatText("connection to the login server cut after %d pieces", pieces));
    ASSERT_TRUE(logInWithCut(*loginProxy_, pieces));
    EXPECT_EQ(textsOfMainPages(), textsAfterUsualLogin);
  }
  for (const int pieces : {0, 1, 2, 3, 4, 5, 6, middleOfLogin}) {
    SCOPED_TRACE(formatText("connection to the game server cut after %d pieces", pieces));
    ASSERT_TRUE(logInWithCut(*gameProxy_, pieces));
    EXPECT_EQ(textsOfMainPages(), textsAfterUsualLogin);
  }
}

// The server executes each request, but its reply is lost. Then the client logs in again by itself, and the server
// sends the player's new state.
TEST_F(LostConnection, PagesShowTheResultOfARequestWhoseReplyWasLost) {
  struct Case {
    const char* name;
    int page;
    std::vector<const char*> firstButtons;
    const char* requestButton;
  };
  const Case cases[] = {
      {"breakthrough of a partner", Page::HeroList, {kTrainPartnerButton, kBreakthroughTab}, kBreakThroughButton},
      {"ten draws for ingots", Page::IngotDraw, {}, kDrawTenTimesButton},
      {"purchase in the mall", Page::Mall, {}, kBuyFirstOfferButton},
      {"putting on a sword", Page::Heroes, {kWeaponButton}, kWearFirstPieceButton},
      {"enhancement", Page::Heroes, {kWeaponButton, kEnhancementButton}, kEnhanceOnceButton},
  };

  startAndLogIn(kHeroesForBreakthrough);
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    const std::string textsBefore = textsOfMainPages();
    open(each.page);
    tapAll(each.firstButtons);
    tapAndLoseReply(each.requestButton);
    EXPECT_TRUE(wasTipShown(kCheckLastAction)) << "a tip must ask the player to check the result";
    root()->ClosePopups();
    const std::string textsAfter = textsOfMainPages();
    EXPECT_NE(textsAfter, textsBefore) << "the pages must show the result of the request";

    ASSERT_TRUE(logInAgain());
    EXPECT_EQ(textsOfMainPages(), textsAfter) << "the pages must have shown the whole result before this login";
  }
}

// After a lost connection, the client has twelve seconds to connect and receive the player's state, which this server
// never sends. The player waits equally long for a reply. A new connection gives both of them twelve more seconds.
TEST_F(LostConnection, NewConnectionRestartsTheTimeLimits) {
  Server server;
  connectTo(server);
  makePlayerWait();
  loseConnection();

  acceptConnectionJustInTime(server);
  run(10);
  EXPECT_TRUE(GameNet::isReconnecting()) << "the client must still wait for the player's state";
  EXPECT_TRUE(isWaitingForReply()) << "the player's request must not time out either";
  run(3);
  EXPECT_FALSE(GameNet::isReconnecting()) << "the twelve seconds since the new connection are over";
}

// The client doesn't know whether the server has executed the last request. Without the tip, the player could pay for
// the same thing twice.
TEST_F(LostConnection, TipAsksToCheckTheLastActionBeforeANewLogin) {
  Server server;
  connectTo(server);
  const auto sendRequest = [] { makeRequest(message::Heartbeat).Send(GameNet::Wait::SpinnerAfterSecond); };
  const auto requestBattle = [] { Data::g_battle.queue.add(Data::BossBattle{1}); };
  const auto sleepTenMinutes = [] {
    RunningGame::game().pause();
    engine::setClock(engine::steadyClock() + 600);
    RunningGame::game().resume();
  };
  // The reply arrives, but the session ends before the game handles it in the next frame.
  const auto sendRequestAndReply = [&] {
    sendRequest();
    const auto [mainId, subId] = message::Heartbeat;
    server.send(Server::frame(mainId, subId, ""));
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  };
  const auto giveUpBattle = [&] {
    requestBattle();
    Data::g_battle.queue.startNext();
    Data::g_battle.queue.giveUpCurrent();
  };
  const auto receiveSessionExpired = [] {
    constexpr int32_t kSessionExpired = 18;  // reason of the refusal
    receive(message::Refused, peer::Body().i32(kSessionExpired));
  };
  struct Case {
    const char* name;
    std::function<void()> lastAction, endOfSession;
    bool isTipExpected = true;
    Game::CRootScene::Status status = Game::CRootScene::InGame;
  };
  const Case cases[] = {
      {"request with an unhandled reply", sendRequestAndReply, sleepTenMinutes},
      {"request without a reply", sendRequest, sleepTenMinutes},
      {"request that times out", sendRequest, [] { run(13); }},
      {"request after the session has expired", sendRequest, receiveSessionExpired},
      {"waiting battle", requestBattle, sleepTenMinutes},
      {"battle that the server has never sent", giveUpBattle, sleepTenMinutes},
      {"no action", [] {}, sleepTenMinutes, false},
      {"request on the login page", sendRequest, sleepTenMinutes, false, Game::CRootScene::Login},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    root()->setStatus(each.status);
    each.lastAction();
    each.endOfSession();
    run(0.2f);
    EXPECT_EQ(wasTipShown(kCheckLastAction), each.isTipExpected);
    EXPECT_NE(root()->status(), Game::CRootScene::InGame);
    forgetTips();
  }
}

// In the season, a player can pay for another opponent. This costs 20 ingots the first time, and 40 the second time.
TEST_F(LostConnection, SeasonShowsTheNextPriceAlthoughTheReplyToThePurchaseWasLost) {
  startAndLogIn(kSignedUpForSeason);
  open(Page::Hub);
  tapAll({"panelToggle", "duels", kChangeOpponentButton});
  tapAndLoseReply(kYesButton);  // confirms the purchase
  tap(kChangeOpponentButton);
  EXPECT_TRUE(showsSoon(kQuestion, "40")) << text(kQuestion);
}

// Each member of a guild can fight the boss of its dungeon twice a day.
TEST_F(LostConnection, GuildDungeonShowsThatABattleIsUsedUpAlthoughTheReplyWasLost) {
  constexpr const char* kBattlesLeft = "m_pRemainCount";
  startAndLogIn(kGuildOfPlayer);
  open(Page::Hub);
  tapAll({kGuildButton, kDungeonButton});
  tapAndLoseReply(kFightBossButton);
  EXPECT_TRUE(showsSoon(kBattlesLeft, "1"));
}

TEST_F(LostConnection, AnnouncementBoardListsItsEventsAlthoughTheFirstReplyWasLost) {
  startAndLogIn();
  open(Page::Hub);
  tapAndLoseReply("board");
  EXPECT_TRUE(appears("row0"));
}

TEST_F(LostConnection, DreamlandOffersTheNextStageAlthoughTheReplyWasLost) {
  startAndLogIn();
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  run(0.5f);
  tap("m_pBtnEnter");
  ASSERT_TRUE(isDreamlandStageOffered(1));
  tapAndLoseReply("choice0/fight");
  EXPECT_TRUE(isDreamlandStageOffered(2)) << "the player has won the first stage, although the reply was lost";
}

TEST_F(LostConnection, NewGuildOpensAlthoughTheReplyWasLost) {
  constexpr const char *kNameInput = "input", *kConfirmNameButton = "mBtnComfirm", *kCheckInButton = "m_pCheckinBtn";
  startAndLogIn();
  open(Page::Hub);
  tap(kGuildButton);
  ASSERT_TRUE(appears(kCreateGuildButton));
  ASSERT_TRUE(pageAcceptsTaps());
  tap(kCreateGuildButton);
  type(kNameInput, "Tide");
  tapAndLoseReply(kConfirmNameButton);
  EXPECT_TRUE(appears(kCheckInButton)) << "the hall of the new guild must open";
  EXPECT_FALSE(find(kNameInput)) << "the popup for the guild's name must close";
}

}  // namespace
}  // namespace Halvorn
