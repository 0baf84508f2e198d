#include <gmock/gmock.h>

#include <cstring>

#include "Classes/Core/Memory.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "tests/network/GameNetTest.h"
#include "tests/network/Server.h"

namespace Halvorn::GameNet {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Messages of the login server. The login to the account and the reply have the same ids.
constexpr int kAccountMain = 1, kAccount = 6;
// Messages of the game server.
constexpr int kRoleMain = 2, kHeartbeat = 7, kRole = 8, kReconnected = 31;

// Beginnings of requests, as Server::request() returns them.
constexpr const char *kLoginRequest = "1/6 ", *kReconnectRequest = "2/29 ";

// Time limits in milliseconds for requests and connections that may never arrive.
constexpr int kOneMillisecond = 1, kShortTime = 50;

// A client with a login server and a game server, whose messages the test sends.
class ConnectionTest : public GameNetTest {
 protected:
  // Indices in the list of game servers.
  static constexpr int kIndexOfServerWithInvalidAddress = 0, kIndexOfGameServer = 1;
  // Texts for events.
  static constexpr const char* kServerWithInvalidAddressChosen = "chose server 0";
  static constexpr const char* kGameServerChosen = "chose server 12";
  static constexpr const char* kRoleListRequested = "requested role list";

  ConnectionTest() {
    g_uiCallbacks.refreshActivityData = [](uint16_t id) { events.push_back("chose server " + std::to_string(id)); };
    g_uiCallbacks.sendDeviceReport = [] { events.push_back("connected to login server"); };
    g_uiCallbacks.requestRoleList = [] { events.push_back(kRoleListRequested); };
    initializeGameMsgTypeHandle(
        {{kAccountMain,
          [](MessageTable& table) { table.Register(kAccount, [](Net::Reader&) { events.push_back("got account"); }); }},
         {kRoleMain, [](MessageTable& table) {
            table.Register(kRole, [](Net::Reader&) { events.push_back("got role"); });
            table.Register(kReconnected, [](Net::Reader&) { endReconnecting(); });
          }}});
    useLoginServer(login_.port(), Server::kHandshakeKey);

    // Fills the list of game servers.
    _SGameServerInfo server{};
    std::memset(server.host, '1', sizeof server.host);  // invalid, and without a final zero
    g_gsServerList.push_back(server);
    appStrcpy(server.host, "127.0.0.1");
    server.number = 12;
    server.port = game_.port();
    g_gsServerList.push_back(server);
  }

  // These functions connect the client to a server, and wait until both can send messages.
  void enterLoginServer() {
    connectLoginServer();
    ASSERT_TRUE(login_.welcome());
    ASSERT_THAT(nextEvents(1), ElementsAre("connected to login server"));
  }
  void enterGameServer() {
    connectGameServer(kIndexOfGameServer);
    ASSERT_TRUE(game_.welcome());
    ASSERT_THAT(nextEvents(2), ElementsAre(kGameServerChosen, kRoleListRequested));
  }

  static std::string accountMessage() { return Server::frame(kAccountMain, kAccount, ""); }
  static std::string roleMessage() { return Server::frame(kRoleMain, kRole, ""); }
  static void sendLogin(Wait wait = Wait::None) { Request(kAccountMain, kAccount).Send(wait); }

  Server login_, game_;
};

TEST_F(ConnectionTest, ConnectingToTheSameServerAgainKeepsTheConnection) {
  connectLoginServer();
  ASSERT_TRUE(login_.accept());
  connectLoginServer();  // while the client is connecting
  login_.send(Server::keyBlock());
  EXPECT_THAT(nextEvents(1), ElementsAre("connected to login server"));
  connectLoginServer();  // while the client is connected

  login_.send(accountMessage());
  EXPECT_THAT(nextEvents(1), ElementsAre("got account")) << "the client must still receive on the first connection";
  sendLogin();
  EXPECT_EQ(login_.request(), kLoginRequest) << "the client must still send on the first connection";
}

TEST_F(ConnectionTest, AnIndexOutsideTheListOfGameServersIsIgnored) {
  enterLoginServer();
  const int serverCount = static_cast<int>(g_gsServerList.size());
  for (const int indexOutsideList : {-1, serverCount}) {
    connectGameServer(indexOutsideList);
  }
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(ConnectionTest, ClientLeavesTheLoginServerForTheGameServer) {
  enterLoginServer();
  connectGameServer(kIndexOfGameServer);
  EXPECT_TRUE(login_.clientHasLeft());
  ASSERT_TRUE(game_.welcome());
  EXPECT_THAT(nextEvents(2), ElementsAre(kGameServerChosen, kRoleListRequested))
      << "the client requests the role list as soon as it is connected to the game server";
  EXPECT_EQ(g_ServerIndex, kIndexOfGameServer);
}

TEST_F(ConnectionTest, AGameServerCannotSendMessagesAboutTheAccount) {
  enterGameServer();
  game_.send(accountMessage() + roleMessage());
  EXPECT_THAT(nextEvents(1), ElementsAre("got role")) << "the message about the account must be ignored";
}

// If a game server refuses the role, the player returns to the login. His password must not go to the game server.
TEST_F(ConnectionTest, ClientLeavesTheGameServerBeforeItSendsAnotherLogin) {
  enterGameServer();
  connectLoginServer();
  sendLogin();
  EXPECT_TRUE(game_.clientHasLeft()) << "the game server must not receive the login";
  ASSERT_TRUE(login_.welcome());
  EXPECT_EQ(login_.request(), kLoginRequest);
}

// The player can log in while the client is still connecting. The request is sent when the server's key block arrives.
TEST_F(ConnectionTest, TimeLimitOfALoginBeginsAgainWhenTheRequestIsSent) {
  connectLoginServer();
  ASSERT_TRUE(login_.accept());
  sendLogin(Wait::SpinnerAtOnce);
  Data::g_Loading = Data::WaitPhase::OverlayWaiting;  // the player has waited for a while
  login_.send(Server::keyBlock());
  EXPECT_THAT(nextEvents(1), ElementsAre("connected to login server"));
  EXPECT_EQ(login_.request(), kLoginRequest);
  EXPECT_EQ(Data::g_Loading, Data::WaitPhase::RequestSent) << "the time limit begins with this phase";
}

TEST_F(ConnectionTest, EachAttemptToReachAMissingLoginServerShowsATip) {
  g_uLoginPort = Server::closedPort();
  for (const char* attempt : {"first attempt", "second attempt"}) {
    connectLoginServer();
    EXPECT_THAT(nextEvents(1), ElementsAre(kNoLoginServerTip)) << attempt;
  }
}

TEST_F(ConnectionTest, EachChoiceOfAnUnreachableGameServerShowsATip) {
  g_gsServerList[kIndexOfGameServer].port = Server::closedPort();
  connectGameServer(kIndexOfGameServer);
  EXPECT_THAT(nextEvents(2), ElementsAre(kGameServerChosen, kNoGameServerTip));

  connectGameServer(kIndexOfServerWithInvalidAddress);
  EXPECT_THAT(nextEvents(2), ElementsAre(kServerWithInvalidAddressChosen, kNoGameServerTip));
}

TEST_F(ConnectionTest, ThePlayerSeesNoTipWhileTheAppIsInTheBackground) {
  g_gsServerList[kIndexOfGameServer].port = Server::closedPort();
  g_EnterBackgroundStatus = 1;
  connectGameServer(kIndexOfGameServer);

  const auto hasAttemptFailed = [] { return getSocketStatus() == Net::NetTcpUnit::NS_Idle; };
  EXPECT_TRUE(until(hasAttemptFailed));
  std::this_thread::sleep_for(std::chrono::milliseconds(10));  // in which a tip could arrive
  g_GameNetManager->TickNetwork();
  EXPECT_THAT(events, ElementsAre(kGameServerChosen)) << "there is no tip about the missing server";
  g_EnterBackgroundStatus = 0;
}

TEST_F(ConnectionTest, ClientReconnectsOnceByItselfAndThenWhenItIsAskedTo) {
  initializeLoginInfo("liyun", "secret");
  std::memcpy(g_qwRandKey, "SESSION!", 8);
  g_dlPlayerId = 0x01020304;
  Config::g_iMainVersion = 3;
  connectGameServer(kIndexOfGameServer);
  ASSERT_TRUE(game_.welcome());
  EXPECT_THAT(nextEvents(2), ElementsAre(kGameServerChosen, kRoleListRequested));
  EXPECT_EQ(checkGameNetworkStatus(), 0);
  signIn();

  // When the connection is lost, the client reconnects by itself, and logs in again.
  game_.hangUp();
  ASSERT_TRUE(until(isReconnecting));
  TcpNetReconnect();  // does nothing, because the client is already reconnecting
  ASSERT_TRUE(game_.welcome());
  std::string request;
  until([&] {
    request = game_.request(kOneMillisecond);
    return !request.empty();
  });
  const std::string account = "liyun" + std::string(35, '\0'), platform = hex("00000000"), server = hex("0c00 0000"),
                    version = hex("0300 0000 0000"), roleId = hex("04030201");
  EXPECT_EQ(request, kReconnectRequest + account + "SESSION!" + platform + server + version + roleId);
  EXPECT_TRUE(isReconnecting()) << "the server hasn't replied to the login yet";
  game_.send(Server::frame(kRoleMain, kReconnected, ""));
  EXPECT_TRUE(until([] { return !isReconnecting(); }));

  // After the next loss, it needs a call of TcpNetReconnect, which comes from the root scene.
  game_.hangUp();
  ASSERT_TRUE(until(isReconnecting));
  EXPECT_FALSE(game_.accept(kShortTime)) << "the client has just reconnected";
  TcpNetReconnect();
  ASSERT_TRUE(game_.welcome());

  // The same is true if the connection is lost before the server has replied to the login.
  game_.hangUp();
  ASSERT_TRUE(until([] { return getSocketStatus() == Net::NetTcpUnit::NS_Idle; }));
  EXPECT_FALSE(game_.accept(kShortTime));
  EXPECT_NE(checkGameNetworkStatus(), 0) << "the player is signed in, but there is no connection";
  TcpNetReconnect();
  ASSERT_TRUE(game_.welcome());

  closeGameSocket();
  EXPECT_TRUE(game_.clientHasLeft());
  EXPECT_FALSE(isReconnecting());
  EXPECT_THAT(events, IsEmpty());
}

// The server breaks down again and again: during a login, or while the player is in the game.
TEST_F(ConnectionTest, ClientReconnectsWheneverTheServerBreaksDown) {
  initializeGameMsgTypeHandle({{kRoleMain, [](MessageTable& table) {
                                  table.Register(kRole, [](Net::Reader&) { signIn(); });
                                  table.Register(kReconnected, [](Net::Reader&) { endReconnecting(); });
                                }}});
  connectGameServer(kIndexOfGameServer);
  ASSERT_TRUE(game_.welcome());
  nextEvents(2);
  const auto breakDownDuringLogin = [&](int round, std::chrono::microseconds pause) {
    // The client may handle the message that signs the player in only after the end of the connection.
    const bool isFirstLogin = round == 0;  // for which the fixture sends no request
    until([&] { return isFirstLogin || !game_.request(kOneMillisecond).empty(); });
    game_.hangUp();
    std::this_thread::sleep_for(pause);
  };
  const auto breakDownDuringGame = [&](std::chrono::microseconds pause) {
    // The client sends at the same time, so it may notice the lost connection when it sends or when it receives.
    until([] { return !isReconnecting() && Data::isSignedIn(); });
    Request(kRoleMain, kHeartbeat).Send();
    std::this_thread::sleep_for(pause);
    game_.hangUp();
    Request(kRoleMain, kHeartbeat).Send();
  };
  const auto reconnect = [&] {
    TcpNetReconnect();  // the root scene does this every few seconds
    return game_.welcome();
  };

  for (int round = 0; round < 100; ++round) {
    game_.send(Server::frame(kRoleMain, kReconnected, "") + roleMessage());
    const auto pause = std::chrono::microseconds(round * 10);
    if (round % 2 == 0) {
      breakDownDuringLogin(round, pause);
    } else {
      breakDownDuringGame(pause);
    }
    ASSERT_TRUE(until(isReconnecting)) << "round " << round;
    ASSERT_TRUE(reconnect() || reconnect()) << "round " << round << ": the second attempt is needed if the client "
                                            << "notices the end of the old connection late, and gives up the new one";
    signOut();
  }
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(ConnectionTest, LoginDataThatIsTooLongIsCutToFitItsFields) {
  constexpr size_t kAccountSize = 40, kPasswordSize = 24, kTimeStampSize = 24, kSignSize = 33, kSessionSize = 47;
  const std::string tooLong(100, 'x');
  const char* text = tooLong.c_str();
  const auto cutTo = [&](size_t fieldSize) { return tooLong.substr(0, fieldSize - 1); };  // the last byte is a zero

  initializeLoginInfo(/*account=*/text, /*password=*/text);
  EXPECT_EQ(g_szLoginAccount, cutTo(kAccountSize));
  EXPECT_EQ(g_szLoginPassword, cutTo(kPasswordSize));

  // A login can also have a time stamp and a signature in place of the password.
  initializeLoginInfo(/*account=*/text, /*timeStamp=*/text, /*sign=*/text);
  EXPECT_EQ(g_szLoginAccount, cutTo(kAccountSize));
  EXPECT_EQ(g_szTimeStamp, cutTo(kTimeStampSize));
  EXPECT_EQ(g_szServerSign, cutTo(kSignSize));

  initializeEZSidInfo(/*session=*/text);
  EXPECT_EQ(g_szEZSid, cutTo(kSessionSize));
}

TEST_F(ConnectionTest, LoginDataWithoutAnAccountKeepsTheStoredOne) {
  initializeLoginInfo("liyun");
  initializeLoginInfo(/*account=*/nullptr, "time stamp", "sign");
  EXPECT_STREQ(g_szLoginAccount, "liyun");
}

TEST_F(ConnectionTest, AnInvalidPortInTheConfigurationCountsAsZero) {
  for (const auto& [text, port] : {std::pair("x", 0), {"", 0}, {"70000", 0}, {"8001", 8001}}) {
    Config::g_szServerPort = text;
    LoadLoginServerInfo();
    EXPECT_EQ(g_uLoginPort, port) << text;
  }
}

}  // namespace
}  // namespace Halvorn::GameNet
