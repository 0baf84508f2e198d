/*
 * Plays a login server and a game server and checks how the client moves between them, comes back
 * after a lost connection, and reports a server it can't reach. The fixture makes callbacks and
 * handled messages append texts to events, so that a test can compare what happened and in which
 * order. Connection state such as g_bReconnectBlag and Data::g_Loading is global, so tests read
 * it, set it, and reset some of it by hand.
 */
#include <gmock/gmock.h>

#include <cstring>

#include "Classes/Core/Memory.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "tests/network/FrontEndTest.h"
#include "tests/network/Server.h"

namespace Halvorn::GameNet {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Between a login server and a game server that the test plays.
class FrontEnd : public FrontEndTest {
 protected:
  FrontEnd() {
    g_uiCallbacks.refreshActivityData = [](uint16_t id) { events.push_back("server " + std::to_string(id)); };
    g_uiCallbacks.sendDeviceReport = [] { events.push_back("device report"); };
    g_uiCallbacks.requestRoleList = [] { events.push_back("role list"); };
    initializeGameMsgTypeHandle(
        {{1, [](MessageTable& table) { table.Register(6, [](Net::Reader&) { events.push_back("account"); }); }},
         {2, [](MessageTable& table) {
            table.Register(8, [](Net::Reader&) { events.push_back("role"); });
            // Ends the reconnecting without adding an event, so tests can still expect events to
            // be empty afterwards.
            table.Register(31, [](Net::Reader&) { g_bReconnectBlag = false; });
          }}});
    useLoginServer(login_.port(), Server::kHandshakeKey);
    // Tests rely on the order of the two entries. Index 0 has an unusable address and the number
    // 0, index 1 is the game server with the number 12.
    _SGameServerInfo server{};
    std::memset(server.host, '1', sizeof server.host);  // an address without an end
    g_gsServerList.push_back(server);
    appStrcpy(server.host, "127.0.0.1");
    server.number = 12;
    server.port = game_.port();
    g_gsServerList.push_back(server);
  }

  Server login_, game_;
};

TEST_F(FrontEnd, LeadsFromTheLoginServerToTheGameServer) {
  connectLoginServer();
  ASSERT_TRUE(login_.welcome());
  EXPECT_THAT(happens(1), ElementsAre("device report"));
  connectLoginServer();  // stays
  login_.send(Server::frame(1, 6, ""));
  EXPECT_THAT(happens(1), ElementsAre("account"));
  Request(1, 6).Send();
  EXPECT_EQ(login_.request(), "1/6 ");

  // The valid indices are 0 and 1, so these calls try the first one past the end and the one
  // before the start.
  connectGameServer(2);  // there are two
  connectGameServer(-1);
  EXPECT_THAT(events, IsEmpty());
  connectGameServer(1);
  EXPECT_TRUE(login_.clientHasLeft());
  ASSERT_TRUE(game_.welcome());
  // The account message goes first, so "role" without an "account" before it shows that the
  // message was dropped and isn't just late.
  game_.send(Server::frame(1, 6, "") + Server::frame(2, 8, ""));
  EXPECT_THAT(happens(3), ElementsAre("server 12", "role list", "role")) << "accounts are not the game server's";
  EXPECT_EQ(g_ServerIndex, 1);

  // A refused login leaves the game server connected. The password of the next try must not go there.
  connectLoginServer();
  Request(1, 6).Send();
  EXPECT_TRUE(game_.clientHasLeft());
  ASSERT_TRUE(login_.welcome());
  EXPECT_EQ(login_.request(), "1/6 ");
}

TEST_F(FrontEnd, KeepsTheLoginOfWhoIsQuickerThanTheServer) {
  connectLoginServer();
  // The connection is accepted, but the key block is held back, so the client is still connecting
  // during the next calls. The request must wait for that block.
  ASSERT_TRUE(login_.accept());
  connectLoginServer();
  Request(1, 6).Send(Wait::SpinnerAtOnce);
  Data::g_Loading = 3;  // for some seconds
  login_.send(Server::keyBlock());
  EXPECT_THAT(happens(1), ElementsAre("device report"));
  EXPECT_EQ(login_.request(), "1/6 ");
  EXPECT_EQ(Data::g_Loading, 1) << "the answer has the whole time";
  Data::g_Loading = 0;
}

TEST_F(FrontEnd, TellsThePlayerOnceWhenNobodyAnswers) {
  // The temporary server is destroyed at the end of this statement, which leaves a port number
  // where nobody should answer.
  const uint16_t nobody = std::make_unique<Server>()->port();
  g_uLoginPort = nobody;
  for (const char* attempt : {"the first", "the next"}) {
    connectLoginServer();
    EXPECT_THAT(happens(1), ElementsAre("tip 831")) << attempt;
  }
  g_gsServerList[1].port = nobody;
  connectGameServer(1);
  EXPECT_THAT(happens(2), ElementsAre("server 12", "tip 528"));
  connectGameServer(0);
  EXPECT_THAT(happens(2), ElementsAre("server 0", "tip 528"));

  g_EnterBackgroundStatus = 1;
  connectGameServer(1);
  while (getSocketStatus() != Net::NetTcpUnit::NS_Idle) {
    std::this_thread::yield();
  }
  // Gives a late tip time to arrive. The tick after it would then deliver the tip, and the check
  // below would fail.
  std::this_thread::sleep_for(std::chrono::milliseconds(10));
  g_GameNetManager->TickNetwork();
  EXPECT_THAT(events, ElementsAre("server 12"));
  g_EnterBackgroundStatus = 0;
}

TEST_F(FrontEnd, ReturnsToAGameServerThatWasLost) {
  initializeLoginInfo("liyun", "secret");
  std::memcpy(g_qwRandKey, "SESSION!", 8);
  g_dlPlayerId = 0x01020304;
  Config::g_iMainVersion = 3;
  connectGameServer(1);
  ASSERT_TRUE(game_.welcome());
  EXPECT_THAT(happens(2), ElementsAre("server 12", "role list"));
  EXPECT_EQ(checkGameNetworkStatus(), 0);
  Data::g_bLoginServerHeartBeat = true;

  game_.hangUp();
  ASSERT_TRUE(until([] { return g_bReconnectBlag; }));
  TcpNetReconnect();  // there is an attempt under way
  ASSERT_TRUE(game_.welcome());
  std::string request;
  // An empty result means that nothing has arrived within the short wait, so the request is asked
  // for repeatedly and the last result is kept.
  until([&] { return !(request = game_.request(1)).empty(); });
  // The account fills 40 bytes, 5 letters and 35 zeros. Numbers have their lowest byte first: 0c00
  // is server 12, 0300 is version 3, and 04030201 is the player id 0x01020304.
  EXPECT_EQ(request,
            "2/29 liyun" + std::string(35, '\0') + "SESSION!" + hex("00000000 0c00 0000 0300 0000 0000 04030201"));
  // A new connection alone doesn't end the reconnecting. The flag stays set until the server's
  // 2/31 message is handled.
  EXPECT_TRUE(g_bReconnectBlag);
  game_.send(Server::frame(2, 31, ""));
  EXPECT_TRUE(until([] { return !g_bReconnectBlag; }));

  // Lost again before the server has answered the login: the next attempt is the root scene's to make.
  game_.hangUp();
  ASSERT_TRUE(until([] { return g_bReconnectBlag; }));
  EXPECT_FALSE(game_.accept(50)) << "so soon after the last return";
  TcpNetReconnect();
  ASSERT_TRUE(game_.welcome());
  game_.hangUp();
  ASSERT_TRUE(until([] { return getSocketStatus() == Net::NetTcpUnit::NS_Idle; }));
  EXPECT_FALSE(game_.accept(50));
  EXPECT_NE(checkGameNetworkStatus(), 0);
  TcpNetReconnect();
  ASSERT_TRUE(game_.welcome());

  closeGameSocket();
  EXPECT_TRUE(game_.clientHasLeft());
  EXPECT_FALSE(g_bReconnectBlag);
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(FrontEnd, ReturnsWheneverTheServerFallsOver) {
  // Here 2/8 signs the player in instead of adding "role", which would break the check for empty
  // events at the end.
  initializeGameMsgTypeHandle({{2, [](MessageTable& table) {
                                  table.Register(8, [](Net::Reader&) { Data::g_bLoginServerHeartBeat = true; });
                                  table.Register(31, [](Net::Reader&) { g_bReconnectBlag = false; });
                                }}});
  connectGameServer(1);
  ASSERT_TRUE(game_.welcome());
  happens(2);
  // Even rounds lose the server during the login, odd rounds during the game. The pause grows with
  // the round, from 0 to 990 microseconds, so that the loss meets the client at different moments.
  for (int round = 0; round < 100; ++round) {
    game_.send(Server::frame(2, 31, "") + Server::frame(2, 8, ""));
    if (round % 2) {
      // While requests go out: the writing may notice it before the reading.
      until([] { return !g_bReconnectBlag && Data::g_bLoginServerHeartBeat; });
      Request(2, 7).Send();
      std::this_thread::sleep_for(std::chrono::microseconds(round * 10));
      game_.hangUp();
      Request(2, 7).Send();
    } else {
      // In the midst of the login: the end is there before the player has been signed in.
      until([&] { return round == 0 || !game_.request(1).empty(); });
      game_.hangUp();
      std::this_thread::sleep_for(std::chrono::microseconds(round * 10));
    }
    ASSERT_TRUE(until([] { return g_bReconnectBlag; })) << round;
    const auto returns = [&] {
      TcpNetReconnect();  // the root scene would, after a pause
      return game_.welcome();
    };
    ASSERT_TRUE(returns() || returns()) << round;  // and again, where the old line's end took the new one along
    // Without this, the wait in the next odd round could take the old sign-in for the new one.
    Data::g_bLoginServerHeartBeat = false;
  }
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(FrontEnd, CutsWhatIsTooLong) {
  const std::string text(100, 'x');
  initializeLoginInfo(text.c_str(), text.c_str());
  // Without an account, the stored one is kept, so the account checked below still comes from the
  // first call.
  initializeLoginInfo(nullptr, text.c_str(), text.c_str());
  initializeEZSidInfo(text.c_str());
  EXPECT_EQ(g_szLoginAccount, text.substr(0, 39));
  EXPECT_EQ(g_szLoginPassword, text.substr(0, 23));
  EXPECT_EQ(g_szTimeStamp, text.substr(0, 23));
  EXPECT_EQ(g_szServerSign, text.substr(0, 32));
  EXPECT_EQ(g_szEZSid, text.substr(0, 46));

  // 70000 doesn't fit into 16 bits. It must give 0, like text that isn't a number, and not the
  // wrapped value 4464.
  for (const auto& [port, number] : {std::pair("x", 0), {"", 0}, {"70000", 0}, {"8001", 8001}}) {
    Config::g_szServerPort = port;
    LoadLoginServerInfo();
    EXPECT_EQ(g_uLoginPort, number) << port;
  }
}

}  // namespace
}  // namespace Halvorn::GameNet
