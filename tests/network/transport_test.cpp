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
using testing::AnyOf;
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

constexpr int kLongestBody = 4095;  // longest body of a request, in bytes

// The test does the work of the main thread, and controls the server.
class TransportTest : public testing::Test {
 protected:
  explicit TransportTest(std::chrono::milliseconds timeToConnect = 200ms)
      : unit_({.connect = timeToConnect, .key = kTimeForKeyBlock}) {}
  ~TransportTest() override {
    const bool hasEnded = !thread_.joinable();
    EXPECT_TRUE(hasEnded || endNetworkThreadAtOnce());
  }

  // Ends the network thread. Returns false if that takes longer than a moment.
  bool endNetworkThreadAtOnce() {
    const auto start = std::chrono::steady_clock::now();
    unit_.RequestQuit();
    thread_.join();
    return std::chrono::steady_clock::now() - start < 900ms;
  }

  void start(uint16_t port) {
    unit_.InitializeIpAdderss("127.0.0.1", port);
    unit_.SetHandshakeKey(Server::kHandshakeKey);
    unit_.SetNetCallbackFunc([this](uint32_t, uint32_t, const std::string&) { events_.push_back(kKeyRead); });
    unit_.SetNetCallbackErrorFunc(
        [this](uint32_t code, const std::string&) { events_.push_back(error(static_cast<int>(code))); });
    unit_.Start();
  }
  // Lets the server accept the connection, and waits until the client can send and receive.
  void finishConnecting(Server& server) {
    ASSERT_TRUE(server.welcome());
    ASSERT_THAT(nextEvents(1), ElementsAre(kKeyRead));
  }
  void connect() {
    start(server_.port());
    finishConnecting(server_);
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
  // Makes a new connection, on which the server sends these bytes, and which it then closes. Returns all events. The
  // last one reports the end of the connection.
  std::vector<std::string> eventsIfServerClosesAfter(const std::string& bytes) {
    start(server_.port());
    EXPECT_TRUE(server_.accept());
    server_.send(bytes);
    server_.hangUp();
    EXPECT_TRUE(until([&] { return !events_.empty() && events_.back().starts_with("error"); }));
    EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
    return std::exchange(events_, {});
  }
  bool reaches(NetTcpUnit::ENetStatus status) {
    return until([&] { return unit_.GetNetStatus() == status; });
  }

  // Queues a request. Returns false if too many are queued.
  bool trySend(int subId, const std::string& body) {
    _SNetPacket* packet = unit_.NewSendPacket(static_cast<uint16_t>(body.size()));
    if (!packet) return false;
    packet->mainId = kMainId;
    packet->subId = static_cast<uint8_t>(subId);
    std::ranges::copy(body, packet->body());
    unit_.PushSendPacket(packet);
    return true;
  }
  void send(int subId, const std::string& body = "") { ASSERT_TRUE(trySend(subId, body)); }

  static std::vector<std::string> requestsUntilClientLeaves(Server& server) {
    std::vector<std::string> requests;
    for (std::string request = server.request(); !request.empty(); request = server.request()) {
      requests.push_back(request);
    }
    EXPECT_TRUE(server.clientHasLeft());
    return requests;
  }

  static constexpr auto kTimeForKeyBlock = 300ms;  // the client waits three times as long

  Server server_;
  NetTcpUnit unit_;
  std::vector<std::string> events_;
  std::thread thread_{[this] {
    while (!unit_.Quit()) {
      unit_.Dispatch();
    }
  }};
};

TEST_F(TransportTest, KeyBlockCanArriveInAnyParts) {
  const std::string key = Server::keyBlock(), frame = frameOf(7, "x");
  const std::pair<const char*, std::vector<std::string>> kCases[] = {
      {"key block and frame apart", {key, frame}},
      {"key block and frame together", {key + frame}},
      {"end of the key block with the frame", {key.substr(0, 5), key.substr(5) + frame}},
      {"key block with the beginning of the frame", {key + frame.substr(0, 1), frame.substr(1)}},
  };
  for (const auto& [label, parts] : kCases) {
    SCOPED_TRACE(label);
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

// The client waits for the key block only for a limited time, even if the connection stays open.
TEST_F(TransportTest, AConnectionWithoutACompleteKeyBlockIsGivenUp) {
  const std::string key = Server::keyBlock(), incompleteKey = key.substr(0, key.size() - 1);
  const struct {
    const char* label;
    std::string sentBytes;
    bool closesConnection;
  } kCases[] = {
      {"server sends nothing", "", false},
      {"server closes the connection at once", "", true},
      {"server doesn't send the last byte", incompleteKey, false},
      {"server closes the connection before the last byte", incompleteKey, true},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.label);
    start(server_.port());
    ASSERT_TRUE(server_.accept());
    server_.send(c.sentBytes);
    if (c.closesConnection) server_.hangUp();
    EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_NoKey)));
    EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
    tick();
    EXPECT_THAT(events_, IsEmpty()) << "the error must be reported only once";
  }
}

// The client gives up only when kTimeForKeyBlock has passed three times.
TEST_F(TransportTest, TheClientWaitsForALateKeyBlock) {
  start(server_.port());
  ASSERT_TRUE(server_.accept());
  std::this_thread::sleep_for(kTimeForKeyBlock + 100ms);
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Key) << "the client must still wait for the key block";
  server_.send(Server::keyBlock());
  EXPECT_THAT(nextEvents(1), ElementsAre(kKeyRead));
}

TEST_F(TransportTest, ARequestWaitsForTheKeyBlock) {
  constexpr int kSubId = 7;
  start(server_.port());
  ASSERT_TRUE(server_.accept());
  send(kSubId);
  server_.send(Server::keyBlock());
  EXPECT_EQ(server_.request(), message(kSubId)) << "the server can't read a request that is encrypted without the key";
}

TEST_F(TransportTest, AnErrorIsReportedIfNoServerIsThere) {
  start(Server::closedPort());
  EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_ConnectGivenUp)));

  constexpr uint16_t kInvalidPort = 0;
  start(kInvalidPort);
  EXPECT_THAT(nextEvents(1), ElementsAre(error(NE_ConnectGivenUp)));
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
}

// A server that accepts no connection. Its queue is full, so the system doesn't even answer further attempts.
class SilentServerTest : public TransportTest {
 protected:
  explicit SilentServerTest(std::chrono::milliseconds timeToConnect = 200ms) : TransportTest(timeToConnect) {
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

// An attempt to connect would take ten seconds here. The tests wait at most five seconds for anything.
class LongAttemptTest : public SilentServerTest {
 protected:
  LongAttemptTest() : SilentServerTest(10s) {}

  void beginLongAttempt() {
    start(silent_.port());
    std::this_thread::sleep_for(20ms);  // in which the network thread begins
  }
};

TEST_F(LongAttemptTest, AnAttemptToConnectCanBeEnded) {
  beginLongAttempt();
  unit_.CloseConnect();
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
}

TEST_F(LongAttemptTest, AnAttemptToConnectCanBeReplacedByAnotherConnection) {
  beginLongAttempt();
  connect();
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Running) << "the new connection must be ready";
}

TEST_F(LongAttemptTest, TheNetworkThreadCanEndDuringAnAttemptToConnect) {
  beginLongAttempt();
  EXPECT_TRUE(endNetworkThreadAtOnce());
}

// Returns all incomplete beginnings of a frame, from none to all but its last byte.
std::vector<std::string> incompletePartsOf(const std::string& frame) {
  std::vector<std::string> beginnings;
  for (size_t length = 0; length < frame.size(); ++length) {
    beginnings.push_back(frame.substr(0, length));
  }
  return beginnings;
}

TEST_F(TransportTest, IfTheServerClosesTheConnectionOnlyIncompleteMessagesAreLost) {
  const std::string key = Server::keyBlock(), first = frameOf(7, "x"), second = frameOf(8, "yz");
  const std::string end = error(NE_PeerClosed);
  for (const std::string& incompleteFirst : incompletePartsOf(first)) {
    EXPECT_THAT(eventsIfServerClosesAfter(key + incompleteFirst), ElementsAre(kKeyRead, end))
        << incompleteFirst.size() << " bytes of the first message";
  }
  for (const std::string& incompleteSecond : incompletePartsOf(second)) {
    EXPECT_THAT(eventsIfServerClosesAfter(key + first + incompleteSecond), ElementsAre(kKeyRead, message(7, "x"), end))
        << incompleteSecond.size() << " bytes of the second message";
  }
  EXPECT_THAT(eventsIfServerClosesAfter(key + first + second),
              ElementsAre(kKeyRead, message(7, "x"), message(8, "yz"), end));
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

TEST_F(TransportTest, AFrameThatIsTooLongEndsTheConnection) {
  const std::string tooLongFrame = Server::rawFrame("", /*length=*/4101);  // no frame can be so long
  connect();
  server_.send(frameOf(7, "before") + tooLongFrame + frameOf(8, "after"));
  EXPECT_THAT(nextEvents(2), ElementsAre(message(7, "before"), error(NE_FrameTooLong)))
      << "nothing after the frame that is too long can be read";
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_THAT(events_, IsEmpty());
}

TEST_F(TransportTest, QueuedRequestsAreSentInOrder) {
  constexpr int kRequestsOfEachLength = 50;  // too many to be sent at once
  const std::string shortBody = "x", longestBody(kLongestBody, 'x');
  connect();
  for (int subId = 0; subId < kRequestsOfEachLength; ++subId) {
    send(subId, shortBody);
    send(subId, longestBody);
  }
  for (int subId = 0; subId < kRequestsOfEachLength; ++subId) {
    ASSERT_EQ(server_.request(), message(subId, shortBody));
    ASSERT_EQ(server_.request(), message(subId, longestBody));
  }
}

TEST_F(TransportTest, ARequestThatIsTooLongEndsTheConnectionWithoutAnErrorEvent) {
  connect();
  send(1, std::string(kLongestBody + 1, 'x'));
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
  EXPECT_THAT(events_, IsEmpty()) << "this fault of the client is only logged";
}

// Sends and receives long messages, whose bodies begin with a number.
class PausedGameTest : public TransportTest {
 protected:
  static constexpr int kSubId = 7;
  static std::string body(int number) { return std::to_string(number) + std::string(1000, 'x'); }
  static std::string numberedMessage(int number) { return message(kSubId, body(number)); }

  void sendMessages(int count) {
    for (int number = 0; number < count; ++number) {
      server_.send(frameOf(kSubId, body(number)));
    }
  }
  // Sends requests until the client can queue no more. Returns their number.
  int sendRequestsUntilQueueIsFull() {
    int count = 0;
    while (trySend(kSubId, body(count))) {
      ++count;
      std::this_thread::sleep_for(10us);  // in which the network thread can send the request
    }
    return count;
  }
};

// Messages pile up in both directions: the server reads no requests until the client can queue no more, and the paused
// game takes no messages until this test calls nextEvents.
TEST_F(PausedGameTest, NoMessageIsLost) {
  constexpr int kMessages = 3000;
  connect();
  std::thread sendingServer([this] { sendMessages(kMessages); });
  const int requests = sendRequestsUntilQueueIsFull();
  std::this_thread::sleep_for(50ms);  // so that the messages of the server pile up, too

  for (int number = 0; number < requests; ++number) {
    ASSERT_EQ(server_.request(), numberedMessage(number));
  }
  const std::vector<std::string> received = nextEvents(kMessages);
  sendingServer.join();
  ASSERT_EQ(received.size(), size_t{kMessages});
  for (int number = 0; number < kMessages; ++number) {
    ASSERT_EQ(received[number], numberedMessage(number));
  }
}

TEST_F(TransportTest, QueuedRequestsAreSentBeforeTheConnectionCloses) {
  constexpr int kRequests = 50;  // queued faster than the network thread can send them
  connect();
  for (int subId = 0; subId < kRequests; ++subId) {
    send(subId);
  }
  unit_.CloseConnect();
  for (int subId = 0; subId < kRequests; ++subId) {
    ASSERT_EQ(server_.request(), message(subId));
  }
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
}

TEST_F(TransportTest, AClosedConnectionReportsNoKeyBlock) {
  start(server_.port());
  ASSERT_TRUE(server_.accept());
  server_.send(Server::keyBlock());
  while (unit_.GetNetStatus() != NetTcpUnit::NS_Running) {
    std::this_thread::yield();  // until the network thread has read the key block
  }
  unit_.CloseConnect();  // before the main thread could report the key block
  EXPECT_TRUE(reaches(NetTcpUnit::NS_Idle));
  EXPECT_THAT(events_, IsEmpty());
}

TEST_F(TransportTest, AResetDropsReceivedMessages) {
  connect();
  server_.send(frameOf(7, "first") + frameOf(8, "second"));
  _SNetPacket* first = nullptr;
  while (!first) {
    first = unit_.PopRecvPacket();
  }
  // The first message is still in use when the connection is reset, as if its handler did that.
  unit_.ResetConnect();
  unit_.ReleaseRecvPacket(first);

  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
  tick();
  EXPECT_THAT(events_, IsEmpty()) << "the second message must not arrive";
}

TEST_F(TransportTest, ANewConnectionBeginsWithoutOldRequests) {
  connect();
  send(1, "for the old connection");
  unit_.ResetConnect();
  send(2, "without a connection");
  connect();
  send(3, "for the new connection");
  EXPECT_EQ(server_.request(), message(3, "for the new connection"));
}

// A request for the login server can contain a password, which no game server may receive.
TEST_F(TransportTest, ARequestForOneServerNeverReachesTheNextOne) {
  constexpr int kForFirstServer = 1, kForNextServer = 2;  // sub ids
  Server nextServer;
  // The threads race, so a fault may appear only in some of the rounds.
  for (int round = 0; round < 100; ++round) {
    connect();  // to the first server
    send(kForFirstServer);
    start(nextServer.port());
    send(kForNextServer);
    finishConnecting(nextServer);
    ASSERT_EQ(nextServer.request(), message(kForNextServer));
    ASSERT_THAT(requestsUntilClientLeaves(server_), AnyOf(IsEmpty(), ElementsAre(message(kForFirstServer))))
        << "the client may leave the first server before it has sent the request";
  }
}

}  // namespace
}  // namespace Halvorn::Net
