/*
 * Runs a client's login against a peer program that is started with one fault per case, and checks
 * how far the login gets. The fixture's handlers play the part of the game: they note a message in
 * the shared list `events`, and those in the middle of the login send the next request. A fault
 * that stops the chain therefore shows as a shorter list. A case passes if the list and the final
 * socket status are the expected ones. Handlers are static, so their results outlive a case and
 * must be emptied before the next one.
 */
#include <gmock/gmock.h>

#include <cstring>

#include "Classes/Core/Memory.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "tests/network/FrontEndTest.h"
#include "tests/peer/PeerProgram.h"

namespace Halvorn::GameNet {
namespace {

using Status = Net::NetTcpUnit::ENetStatus;

// A newcomer's way into the game, with the real servers at the other end: every answer leads to the next request, and
// becomes an event.
class WayIntoTheGame : public FrontEndTest {
 protected:
  WayIntoTheGame() {
    // The third argument is the length of the body. A request whose fields don't add up to it
    // isn't sent; here, 4 + 64 = 68.
    g_uiCallbacks.sendDeviceReport = [] { Request(1, 8, 68).I32(0).Text("device", 64).Send(); };
    g_uiCallbacks.requestRoleList = [] { Request(2, 72, 42).Text(g_szLoginAccount, 40).U16(0).Send(); };
    initializeGameMsgTypeHandle({{1, handleLoginServer}, {2, handleGameServer}, {5, handleHeroes}});
  }

  static void handleLoginServer(MessageTable& table) {
    table.Register(8, [](Net::Reader& in) {
      events.push_back("servers");
      const uint16_t count = in.U16();
      g_gsServerList = in.Skip(2).Records<_SGameServerInfo>(count);
      // Without a server in the list, the login ends here, as the case "no-servers" expects. The
      // fields fill the 138 bytes: 4 + 40 + 24 + 64 + 4 + 2.
      if (count > 0) Request(1, 6, 138).I32(0).Text("", 40).Text("", 24).Text("device", 64).U32(0).U16(0).Send();
    });
    table.Register(6, [](Net::Reader& in) {
      const bool accepted = in.U32() == 0;
      events.push_back(accepted ? "account" : "refusal");
      const uint64_t key = in.U64();
      std::memcpy(g_qwRandKey, &key, sizeof key);
      // The reads must keep the order of the fields: result, key, two skipped bytes, account. They
      // also happen after a refusal, where a shorter body would only give zeros and an empty text.
      initializeLoginInfo(in.Skip(2).Text(40).c_str());
      if (accepted) connectGameServer(0);
    });
  }

  static void handleGameServer(MessageTable& table) {
    table.Register(72, [](Net::Reader& in) {
      events.push_back("roles");
      // The id follows only if the number of roles isn't 0.
      g_dlPlayerId = in.U8() > 0 ? in.U32() : 0;
      loginServer();
    });
    table.Register(6, [](Net::Reader&) {
      events.push_back("no role yet");
      // createRole() takes no arguments, so its input must be in these globals before the call.
      appStrcpy(g_szCreateName, "LinChe");
      g_CreateSex = g_CreateRace = 1;
      g_PetId = 10;
      createRole();
    });
    table.Register(8, [](Net::Reader&) {
      events.push_back("role");
      Data::g_bLoginServerHeartBeat = true;
      g_bReconnectBlag = false;
    });
    table.Register(9, [](Net::Reader& in) {
      events.push_back("bag");
      keep(in);
    });
    table.Register(11, [](Net::Reader&) {
      events.push_back("chapter");
      Request(2, 7).Send();
    });
    table.Register(7, [](Net::Reader&) { events.push_back("heartbeat"); });
    // No case expects this event or "back again", so either message makes a case fail if it
    // arrives before the comparison.
    table.Register(15, [](Net::Reader&) { events.push_back("property"); });
    table.Register(31, [](Net::Reader&) {
      events.push_back("back again");
      g_bReconnectBlag = false;
    });
  }
  static void handleHeroes(MessageTable& table) { table.Register(10, keep); }  // a message for each hero

  static void keep(Net::Reader& in) {
    belongings_.append(reinterpret_cast<const char*>(in.UnreadData()), in.BytesLeft());
  }

  static inline std::string belongings_;  // bodies of the bag and the heroes
};

TEST_F(WayIntoTheGame, LeadsAsFarAsTheServersLet) {
  using Events = std::vector<std::string>;
  const Events all{"servers", "account", "roles", "no role yet", "role", "bag", "chapter", "heartbeat"};
  // Returns the first `count` events of a whole login, then `more`: first(2, {"tip 528"}) gives
  // "servers", "account", "tip 528". `count` must not exceed 8, the size of `all`.
  const auto first = [&](size_t count, const Events& more = {}) {
    Events events(all.begin(), all.begin() + count);
    events.insert(events.end(), more.begin(), more.end());
    return events;
  };
  struct Case {
    const char* misbehaviour;
    Events events;
    Status end = Status::NS_Running;
  };
  std::string allBelongings;
  for (const Case& expected : std::initializer_list<Case>{
           {"", all},
           {"key-late=100", all},
           {"key-split", all},
           {"bytewise", all},
           {"joined", all},
           {"short-packets", all},
           {"roles=2", {"servers", "account", "roles", "role", "bag", "chapter", "heartbeat"}},
           {"no-servers", first(1)},
           {"refuse-login", {"servers", "refusal"}},
           {"mute=2/4", first(4)},
           {"login:silent=1", first(1)},
           {"game:silent=5", first(7)},
           // Without a key there is no connection, and the player hears of it.
           {"login:key-cut", {"tip 831"}, Status::NS_Idle},
           {"game:key-cut", first(2, {"tip 528"}), Status::NS_Idle},
           // Before the player is in the game, a closed connection is just closed, and who waits for an answer hears of
           // it.
           {"login:close=0", {}, Status::NS_Idle},
           {"login:close=1", first(1), Status::NS_Idle},
           {"game:close=0", first(2), Status::NS_Idle},
           {"game:close=2", first(4, {"roles", "no role yet", "tip 528"}), Status::NS_Idle},  // a role may be there
           {"game:overlong=2", first(3, {"tip 528"}), Status::NS_Idle},
           // Afterwards it is made again, with all that the login brings; the next time only after a pause.
           {"game:close-after=2/7", first(8, {"role", "bag", "chapter", "heartbeat"}), Status::NS_Idle},
       }) {
    SCOPED_TRACE(expected.misbehaviour);
    // Declared before the peer, so that the folder is removed only after the peer is gone.
    const TemporaryFolder folder;
    const Peer peer(folder.path, expected.misbehaviour);
    useLoginServer(peer.loginPort(), Peer::kKey);
    connectLoginServer();
    // Both conditions are needed, because the last event can arrive before the connection is
    // closed.
    until([&] { return events.size() >= expected.events.size() && getSocketStatus() == expected.end; });
    until([] { return false; }, std::chrono::milliseconds(20));  // whatever comes too often
    EXPECT_EQ(getSocketStatus(), expected.end);
    // The exchange empties the list even if the comparison fails, so the next case starts without
    // old events.
    EXPECT_EQ(std::exchange(events, {}), expected.events);
    const std::string belongings = std::exchange(belongings_, {});
    if (allBelongings.empty()) allBelongings = belongings;
    // Only whole logins are compared. After "game:close-after=2/7", for example, the bag has come
    // twice.
    if (expected.events == all) {
      EXPECT_EQ(belongings, allBelongings);
    }
    // The peer still runs here, as it is destroyed at the end of the loop body. The resets below
    // clear a wait for a reply that an interrupted login can leave behind, and the flag set by
    // "role".
    resetGameSocket();
    Data::g_Loading = 0;
    Data::g_bLoginServerHeartBeat = false;
  }
}

}  // namespace
}  // namespace Halvorn::GameNet
