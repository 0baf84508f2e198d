#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <thread>

#include "Classes/NetWork/NetException.h"
#include "Classes/NetWork/NetTcpUnit.h"
#include "tests/network/Server.h"

namespace Halvorn::Net {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kMainId = 2;  // main id of all messages; their sub ids are arbitrary

// Texts for the events that the main thread receives from the transport.
constexpr const char* kKeyRead = "key";
std::string error(int code) { return "error " + std::to_string(code); }
std::string message(int subId, const std::string& body = "") {
  return std::to_string(kMainId) + '/' + std::to_string(subId) + ' ' + body;
}

// Returns the frame in which a server sends a message.
std::string frameOf(int subId, const std::string& body) { return Server::frame(kMainId, subId, body); }

constexpr int kLongestBody = 4095;       // of a request
constexpr int kImpossibleLength = 4101;  // length of an invalid frame

// The test does the work of the main thread, and controls the server.
class TransportTest : public testing::Test {
 protected:
  ~TransportTest() override {
    const auto start = std::chrono::steady_clock::now();
    unit_.RequestQuit();
    thread_.join();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 900ms) << "the network thread must end at once";
  }

  void start(uint16_t port) {
    unit_.InitializeIpAdderss("127.0.0.1", port);
    unit_.SetHandshakeKey(Server::kHandshakeKey);
    unit_.SetNetCallbackFunc([this](uint32_t, uint32_t, const std::string&) { events_.push_back(kKeyRead); });
    unit_.SetNetCallbackErrorFunc(
        [this](uint32_t code, const std::string&) { events_.push_back(error(static_cast<int>(code))); });
    unit_.Start();
  }
  void connect() {
    start(server_.port());
    ASSERT_TRUE(server_.welcome());
    ASSERT_THAT(nextEvents(1), ElementsAre(kKeyRead));
  }

  // Takes the received messages, as the main thread does in each frame of the game.
  void tick() {
    while (_SNetPacket* packet = unit_.PopRecvPacket()) {
      events_.push_back(std::to_string(packet->mainId) + '/' + std::to_string(packet->subId) + ' ' +
                        std::string(reinterpret_cast<const char*>(packet->body()), packet->bodyLength));
      unit_.ReleaseRecvPacket(packet);
    }
  }
  // Repeats `tick` until the condition is true. Returns false after five seconds.
  template <class Condition>
  bool until(Condition condition) {
    for (int i = 0; i < 5000; ++i) {
      tick();
      if (condition()) return true;
      std::this_thread::sleep_for(1ms);
    }
    return false;
  }
  // Waits for this number of events, and returns all events since the last call.
  std::vector<std::string> nextEvents(size_t count) {
    until([&] { return events_.size() >= count; });
    return std::exchange(events_, {});
  }
  bool reaches(NetTcpUnit::ENetStatus status) {
    return until([&] { return unit_.GetNetStatus() == status; });
  }

  void send(int subId, const std::string& body = "") {
    _SNetPacket* packet = unit_.NewSendPacket(static_cast<uint16_t>(body.size()));
    ASSERT_TRUE(packet);
    packet->mainId = kMainId;
    packet->subId = static_cast<uint8_t>(subId);
    std::ranges::copy(body, packet->body());
    unit_.PushSendPacket(packet);
  }

  static constexpr auto kTimeForKeyBlock = 300ms;  // the client waits three times as long

  Server server_;
  NetTcpUnit unit_{{.connect = 200ms, .key = kTimeForKeyBlock}};
  std::vector<std::string> events_;
  std::thread thread_{[this] {
    while (!unit_.Quit()) {
      unit_.Dispatch();
    }
  }};
};

TEST_F(TransportTest, KeyBlockCanArriveInAnyParts) {
  const std::string key = Server::keyBlock(), frame = frameOf(7, "x");
  const std::vector<std::vector<std::string>> kCases = {
      {key, frame},
      {key + frame},                                // together
      {key.substr(0, 5), key.substr(5) + frame},    // the end of the key block with the frame
      {key + frame.substr(0, 1), frame.substr(1)},  // the key block with the beginning of the frame
  };
  for (const auto& parts : kCases) {
    start(server_.port());
    ASSERT_TRUE(server_.accept());
    for (const std::string& part : parts) {
      server_.send(part);
      std::this_thread::sleep_for(10ms);  // so that each part arrives alone
    }
    EXPECT_THAT(nextEvents(2), ElementsAre(kKeyRead, message(7, "x")));
    EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Running);
  }
}

TEST_F(TransportTest, AConnectionWithoutACompleteKeyBlockIsGivenUp) {
  const size_t allButOne = Server::keyBlock().size() - 1;
  for (const size_t sentBytes : {size_t{0}, allButOne}) {
    for (const bool closesConnection : {false, true}) {
      start(server_.port());
      ASSERT_TRUE(server_.accept());
      server_.send(Server::keyBlock().substr(0, sentBytes));
      if (closesConnection) server_.hangUp();
      EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_NoKey)))
          << sentBytes << " bytes sent, connection " << (closesConnection ? "closed" : "open");
      EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
      tick();
      EXPECT_THAT(events_, IsEmpty());
    }
  }
}

TEST_F(TransportTest, TheClientWaitsForALateKeyBlock) {
  start(server_.port());
  ASSERT_TRUE(server_.accept());
  std::this_thread::sleep_for(kTimeForKeyBlock + 100ms);
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Key) << "the client must wait again after the first time limit";

  send(7);  // wakes the network thread, which must continue to wait
  server_.send(Server::keyBlock());
  EXPECT_THAT(nextEvents(1), ElementsAre(kKeyRead));
  EXPECT_EQ(server_.request(), message(7));
}

TEST_F(TransportTest, OneErrorIsReportedIfNoServerIsThere) {
  const uint16_t closedPort = std::make_unique<Server>()->port();
  start(closedPort);
  EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_ConnectGivenUp)));

  constexpr uint16_t kInvalidPort = 0;
  start(kInvalidPort);
  EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_ConnectGivenUp)));
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
}

// A server that accepts no connection. Its queue is full, so the system doesn't even answer further attempts.
class SilentServerTest : public TransportTest {
 protected:
  SilentServerTest() {
    for (int i = 0; i < 3; ++i) {
      queue_.emplace_back(std::make_unique<BSDSocket>())->Connect("127.0.0.1", silent_.port());
    }
  }

  Server silent_{0};
  std::vector<std::unique_ptr<BSDSocket>> queue_;
};

TEST_F(SilentServerTest, AnAttemptToConnectIsGivenUp) {
  start(silent_.port());
  EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_ConnectGivenUp)));
}

TEST_F(SilentServerTest, AnAttemptToConnectCanBeEndedOrReplacedAtOnce) {
  constexpr auto kTimeToBegin = 20ms;
  start(silent_.port());
  std::this_thread::sleep_for(kTimeToBegin);  // the attempt begins
  unit_.CloseConnect();
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));

  start(silent_.port());
  std::this_thread::sleep_for(kTimeToBegin);
  connect();              // replaces the attempt
  start(silent_.port());  // the fixture ends the network thread during this attempt
}

// The server closes the connection after each possible number of bytes, beginning near the end of the key block.
TEST_F(TransportTest, AllCompleteMessagesArriveBeforeTheEndOfTheConnection) {
  const std::string key = Server::keyBlock(), first = frameOf(7, "x"), second = frameOf(8, "yz");
  const std::string all = key + first + second;
  for (size_t sentBytes = key.size() - 4; sentBytes <= all.size(); ++sentBytes) {
    SCOPED_TRACE(testing::Message() << sentBytes << " bytes sent");
    start(server_.port());
    ASSERT_TRUE(server_.accept());
    server_.send(std::string_view(all).substr(0, sentBytes));
    server_.hangUp();

    std::vector<std::string> expected;
    if (sentBytes < key.size()) {
      expected = {error(NE_NoKey)};
    } else {
      expected = {kKeyRead};
      if (sentBytes >= key.size() + first.size()) expected.push_back(message(7, "x"));
      if (sentBytes == all.size()) expected.push_back(message(8, "yz"));
      expected.push_back(error(NE_PeerClosed));
    }
    EXPECT_EQ(nextEvents(expected.size()), expected);
    EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
    EXPECT_THAT(events_, IsEmpty());
  }
}

TEST_F(TransportTest, FramesCanArriveByteByByte) {
  connect();
  const std::string longBody(300, 'y');
  for (const char byte : frameOf(7, "x") + frameOf(8, longBody)) {
    server_.send({&byte, 1});
    std::this_thread::sleep_for(100us);  // so that each byte arrives alone
  }
  EXPECT_THAT(nextEvents(2), ElementsAre(message(7, "x"), message(8, longBody)));
}

TEST_F(TransportTest, AFrameWithAnImpossibleLengthEndsTheConnection) {
  connect();
  const std::string validFrames = frameOf(7, "x") + frameOf(8, "y");
  server_.send(validFrames + Server::rawFrame("", kImpossibleLength) + validFrames);

  EXPECT_EQ(nextEvents(3).back(), error(NE_FrameTooLong)) << "only the two messages before this frame can be read";
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_THAT(events_, IsEmpty());
}

TEST_F(TransportTest, QueuedRequestsAreSentInOrder) {
  const auto bodyOf = [](int subId) {
    const bool isLongest = subId % 3 == 0;
    return std::string(isLongest ? kLongestBody : subId, 'x');
  };

  connect();
  for (int subId = 0; subId < 100; ++subId) {
    send(subId, bodyOf(subId));
  }
  for (int subId = 0; subId < 100; ++subId) {
    ASSERT_EQ(server_.request(), message(subId, bodyOf(subId)));
  }
}

TEST_F(TransportTest, ARequestThatIsTooLongEndsTheConnection) {
  connect();
  send(1, std::string(kLongestBody + 1, 'x'));
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
  EXPECT_THAT(events_, IsEmpty());
}

// While the game is paused, the main thread takes no messages, and here the server doesn't read any either. Both sides
// send until the client's pools are full.
TEST_F(TransportTest, NoMessageIsLostWhileTheGameIsPaused) {
  connect();
  constexpr int kFrames = 3000;
  const std::string receivedBody(1000, 'x'), sentBody(1000, 'y');
  std::thread flood([&] {
    for (int i = 0; i < kFrames; ++i) {
      server_.send(frameOf(i % 256, receivedBody));
    }
  });
  int sent = 0;
  while (_SNetPacket* packet = unit_.NewSendPacket(static_cast<uint16_t>(sentBody.size()))) {
    packet->mainId = kMainId;
    packet->subId = static_cast<uint8_t>(sent);
    std::ranges::copy(sentBody, packet->body());
    unit_.PushSendPacket(packet);
    ++sent;
    std::this_thread::sleep_for(10us);
  }
  std::this_thread::sleep_for(50ms);  // the pause goes on while the pools are full

  // Now the server reads the requests, and then the game continues.
  for (int i = 0; i < sent; ++i) {
    ASSERT_EQ(server_.request(), message(i % 256, sentBody));
  }
  const std::vector<std::string> received = nextEvents(kFrames);
  flood.join();
  ASSERT_EQ(received.size(), size_t{kFrames});
  for (int i = 0; i < kFrames; ++i) {
    ASSERT_EQ(received[i], message(i % 256, receivedBody));
  }
}

TEST_F(TransportTest, QueuedRequestsAreSentBeforeTheConnectionCloses) {
  connect();
  for (int i = 0; i < 50; ++i) {
    send(i);
  }
  unit_.CloseConnect();
  for (int i = 0; i < 50; ++i) {
    ASSERT_EQ(server_.request(), message(i));
  }
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
}

TEST_F(TransportTest, AClosedConnectionReportsNoKeyBlock) {
  start(server_.port());
  ASSERT_TRUE(server_.welcome());
  while (unit_.GetNetStatus() != NetTcpUnit::NS_Running) {
    std::this_thread::yield();
  }
  unit_.CloseConnect();  // before the main thread could report the key block
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
  EXPECT_THAT(events_, IsEmpty());
}

TEST_F(TransportTest, AResetDropsAllMessages) {
  connect();
  server_.send(frameOf(7, "x") + frameOf(8, "y"));

  _SNetPacket* first = nullptr;
  while (!first) {
    first = unit_.PopRecvPacket();
  }
  send(1, "old");
  unit_.ResetConnect();  // as the handler of the first message could do

  unit_.ReleaseRecvPacket(first);
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
  tick();
  EXPECT_THAT(events_, IsEmpty()) << "the second message must not arrive";

  send(2, "without a connection");
  connect();
  send(3, "new");
  EXPECT_EQ(server_.request(), message(3, "new")) << "a new connection begins without old requests";
}

// A request for the login server can contain a password, which no game server may receive.
TEST_F(TransportTest, ARequestNeverReachesTheNextServer) {
  const std::string forOldServer = "for the old server", forNewServer = "for the new server";
  Server other;
  connect();
  for (int i = 0; i < 100; ++i) {
    Server& oldServer = i % 2 ? other : server_;
    Server& newServer = i % 2 ? server_ : other;

    send(1, forOldServer);
    start(newServer.port());
    send(2, forNewServer);
    ASSERT_TRUE(newServer.welcome());
    ASSERT_EQ(newServer.request(), message(2, forNewServer));

    // The first request may have reached the old server before the client left it.
    const std::string lastRequest = oldServer.request();
    ASSERT_TRUE(lastRequest.empty() || lastRequest == message(1, forOldServer)) << lastRequest;
    ASSERT_TRUE(lastRequest.empty() || oldServer.clientHasLeft());
    ASSERT_THAT(nextEvents(1), ElementsAre(kKeyRead));
  }
}

}  // namespace
}  // namespace Halvorn::Net
