#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>

#include "Classes/Core/Memory.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "tests/network/GameNetTest.h"
#include "tests/peer/Messages.h"
#include "tests/peer/PeerProgram.h"

namespace Halvorn::GameNet {
namespace {

using Status = Net::NetTcpUnit::ENetStatus;

// Sub ids of the login server's messages, whose main id is 1.
constexpr uint8_t kServerList = message::ServerList.second;
constexpr uint8_t kAccount = message::LogIn.second;

// Sub ids of the game server's messages, whose main id is 2.
constexpr uint8_t kRoleList = message::RoleList.second;
constexpr uint8_t kNoRole = message::NoRole.second;
constexpr uint8_t kRole = message::PlayerRecord.second;
constexpr uint8_t kBag = message::Bag.second;
constexpr uint8_t kChapter = message::Chapter.second;
constexpr uint8_t kHeartbeat = message::Heartbeat.second;
constexpr uint8_t kBalances = message::Balances.second;
constexpr uint8_t kReconnected = message::Reconnect.second;

constexpr uint8_t kHero = message::HeroProperties.second;  // main id 5

// The login of a new player at the test servers. Each handler adds an event and sends the next request, as the real
// client does.
class LoginTest : public GameNetTest {
 protected:
  LoginTest() {
    g_uiCallbacks.sendDeviceReport = [] { Request(1, kServerList, 68).I32(0).Text("device", 64).Send(); };
    g_uiCallbacks.requestRoleList = [] { Request(2, kRoleList, 42).Text(g_szLoginAccount, 40).U16(0).Send(); };
    initializeGameMsgTypeHandle({{1, handleLoginServer}, {2, handleGameServer}, {5, handleHeroes}});
  }

  static void handleLoginServer(MessageTable& table) {
    table.Register(kServerList, [](Net::Reader& in) {
      events.push_back("servers");
      const uint16_t count = in.U16();
      g_gsServerList = in.Skip(2).Records<_SGameServerInfo>(count);
      if (count == 0) return;
      constexpr const char *kNoName = "", *kNoPassword = "";  // the server creates an account then
      Request(1, kAccount, 138).I32(0).Text(kNoName, 40).Text(kNoPassword, 24).Text("device", 64).U32(0).U16(0).Send();
    });
    table.Register(kAccount, [](Net::Reader& in) {
      const bool isAccepted = in.U32() == 0;
      events.push_back(isAccepted ? "account" : "refusal");
      const uint64_t key = in.U64();
      std::memcpy(g_qwRandKey, &key, sizeof key);
      initializeLoginInfo(in.Skip(2).Text(40).c_str());
      constexpr int kFirstServer = 0;  // index in the list
      if (isAccepted) connectGameServer(kFirstServer);
    });
  }

  static void handleGameServer(MessageTable& table) {
    table.Register(kRoleList, [](Net::Reader& in) {
      events.push_back("roles");
      g_dlPlayerId = in.U8() > 0 ? in.U32() : 0;
      loginServer();
    });
    table.Register(kNoRole, [](Net::Reader&) {
      events.push_back("no role yet");
      appStrcpy(g_szCreateName, "LinChe");
      g_CreateSex = g_CreateRace = 1;
      g_PetId = 10;  // first partner
      createRole();
    });
    table.Register(kRole, [](Net::Reader&) {
      events.push_back("role");
      signIn();
      endReconnecting();
    });
    table.Register(kBag, [](Net::Reader& in) {
      events.push_back("bag");
      storeBody(in);
    });
    table.Register(kChapter, [](Net::Reader&) {
      events.push_back("chapter");
      Request(2, kHeartbeat).Send();
    });
    table.Register(kHeartbeat, [](Net::Reader&) { events.push_back("heartbeat"); });
    table.Register(kBalances, [](Net::Reader&) { events.push_back("balances"); });
    table.Register(kReconnected, [](Net::Reader&) {
      events.push_back("reconnected");
      endReconnecting();
    });
  }
  static void handleHeroes(MessageTable& table) { table.Register(kHero, storeBody); }  // one message for each hero

  static void storeBody(Net::Reader& in) {
    belongings_.append(reinterpret_cast<const char*>(in.UnreadData()), in.BytesLeft());
  }

  static inline std::string belongings_;  // bodies of the messages with the bag and the heroes
};

// The option --misbehave gives the test servers a fault. Each login must get as far as this fault permits.
TEST_F(LoginTest, ClientsHandleTheFaultsOfServers) {
  using Events = std::vector<std::string>;
  const Events wholeLogin{"servers", "account", "roles", "no role yet", "role", "bag", "chapter", "heartbeat"};
  // Returns the events of a login up to this one, followed by `laterEvents`.
  const auto upTo = [&](const char* lastEvent, const Events& laterEvents = {}) {
    Events events(wholeLogin.begin(), std::ranges::find(wholeLogin, lastEvent) + 1);
    events.insert(events.end(), laterEvents.begin(), laterEvents.end());
    return events;
  };
  struct Case {
    const char* misbehaviour;
    Events events;
    Status finalStatus = Status::NS_Running;
  };
  const Case kCases[] = {
      // The client copes with these faults.
      {"", wholeLogin},
      {"key-late=100", wholeLogin},
      {"key-split", wholeLogin},
      {"bytewise", wholeLogin},
      {"joined", wholeLogin},
      {"short-packets", wholeLogin},
      {"roles=2", {"servers", "account", "roles", "role", "bag", "chapter", "heartbeat"}},

      // With these faults, the server refuses the login or stops replying.
      {"no-servers", upTo("servers")},
      {"refuse-login", {"servers", "refusal"}},
      {"mute=2/4", upTo("no role yet")},
      {"login:silent=1", upTo("servers")},
      {"game:silent=5", upTo("chapter")},

      // Without a complete key block, there is no connection, and the player sees a tip.
      {"login:key-cut", {kNoLoginServerTip}, Status::NS_Idle},
      {"game:key-cut", upTo("account", {kNoGameServerTip}), Status::NS_Idle},

      // If a server closes the connection before the player is in the game, the client doesn't reconnect. The player
      // sees a tip only if he waits for a reply.
      {"login:close=0", {}, Status::NS_Idle},
      {"login:close=1", upTo("servers"), Status::NS_Idle},
      {"game:close=0", upTo("account"), Status::NS_Idle},
      {"game:overlong=2", upTo("roles", {kNoGameServerTip}), Status::NS_Idle},

      // During the creation of a role, the client reconnects once to find out whether the role exists.
      {"game:close=2", upTo("no role yet", {"roles", "no role yet", kNoGameServerTip}), Status::NS_Idle},

      // When the player is in the game, the client reconnects at once, and the server sends his data again. After the
      // next loss, the client waits before it reconnects.
      {"game:close-after=2/7", upTo("heartbeat", {"role", "bag", "chapter", "heartbeat"}), Status::NS_Idle},
  };

  std::string wholeBelongings;
  for (const Case& c : kCases) {
    SCOPED_TRACE("--misbehave \"" + std::string(c.misbehaviour) + '"');
    const TemporaryFolder folder;
    const Peer peer(folder.path, c.misbehaviour);
    useLoginServer(peer.loginPort(), Peer::kKey);
    connectLoginServer();
    until([&] { return events.size() >= c.events.size() && getSocketStatus() == c.finalStatus; });
    until([] { return false; }, std::chrono::milliseconds(20));  // lets surplus events arrive

    EXPECT_EQ(getSocketStatus(), c.finalStatus);
    EXPECT_EQ(std::exchange(events, {}), c.events);
    const std::string belongings = std::exchange(belongings_, {});
    if (wholeBelongings.empty()) wholeBelongings = belongings;
    if (c.events == wholeLogin) {
      EXPECT_EQ(belongings, wholeBelongings) << "each complete login brings the same bag and heroes";
    }
    resetGameSocket();
    Data::g_Loading = 0;
    signOut();
  }
}

}  // namespace
}  // namespace Halvorn::GameNet
