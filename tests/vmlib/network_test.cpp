/*
 * Tests the TCP client against a small HTTP server in the same program, to which the tests send
 * requests as raw text. The fixture is the client's listener: its callbacks turn each event into a
 * text and append the received bytes to a string. A test starts a server, connects, runs the main
 * loop until the expected event is recorded, and then compares the whole list of events. That list
 * also shows events that should not have happened.
 */
#include "vmlib/Network.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "tests/support/HttpServer.h"
#include "tests/support/MainLoop.h"
#include "vmlib/Util.h"

namespace {

using testing::ElementsAre;
using VM::Network;

// A client that records the events and the bytes that it receives. The server is a web server on this machine.
class TcpClient : public testing::Test, protected Network::Listener {
 protected:
  TcpClient() {
    VM::Util::enableLog(false);
    network.setListener(this);
    // The bytes can arrive in pieces of any size, so they are joined, and the tests look only at
    // the whole. The explicit length also keeps zero bytes.
    network.setReceiver([this](const uint8_t* data, int length) {
      received.set(received.get() + std::string(reinterpret_cast<const char*>(data), static_cast<size_t>(length)));
    });
  }

  void onConnectFailed(int, const std::string& message) override { recordEvent(message); }
  void onDisconnected() override { recordEvent("disconnected"); }
  void onConnected() override { recordEvent("connected"); }
  void onIdle() override { recordEvent("idle"); }

  void recordEvent(const std::string& event) {
    auto updatedEvents = events.get();
    updatedEvents.push_back(event);
    events.set(updatedEvents);
  }
  // Also returns at once if the event was recorded earlier, so it can't be used to wait for a
  // second event of the same kind.
  void awaitEvent(const std::string& event) {
    EXPECT_TRUE(test::runMainUntil([&] { return std::ranges::count(events.get(), event) > 0; }));
  }
  // The count includes the events since the beginning of the test, not since the last wait.
  void awaitTotalEvents(size_t count) {
    EXPECT_TRUE(test::runMainUntil([&] { return events.get().size() >= count; }));
  }
  static int portOf(const test::HttpServer& server) {
    const std::string url = server.url("");
    return std::stoi(url.substr(url.rfind(':') + 1));
  }
  void connect(const test::HttpServer& server) { network.connectServer("127.0.0.1", portOf(server)); }
  void send(const std::string& text) {
    network.sendData(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int>(text.size()));
  }

  // The reply tells what the server understood, so a test can check the bytes that were sent by
  // reading the answer.
  static test::HttpServer::Reply replyWithMethodAndSize(const test::HttpServer::Request& request) {
    return {.body = "method " + request.method + ", " + std::to_string(request.body.size()) + " bytes"};
  }

  // The tests rely on nothing listening on this port, so that connecting to it fails.
  static constexpr int kClosedPort = 1;
  VM::Shared<std::vector<std::string>> events;
  VM::Shared<std::string> received;
  // Must stay the last member: it is destroyed first, while the events and the received bytes that
  // its callbacks write to still exist.
  Network network;
};

TEST_F(TcpClient, AllDataIsSentAndTheEndOfTheConnectionReported) {
  const test::HttpServer server(replyWithMethodAndSize);
  connect(server);
  awaitEvent("connected");
  EXPECT_TRUE(network.isConnected());

  const std::string body(5'000'000, 'x');  // too large for a single packet
  const std::string size = std::to_string(body.size());
  send("POST / HTTP/1.1\r\nContent-Length: " + size + "\r\n\r\n" + body);
  awaitEvent("disconnected");  // the server closes the connection after its reply
  EXPECT_THAT(events.get(), ElementsAre("connected", "disconnected"));
  EXPECT_THAT(received.get(), testing::EndsWith("\r\n\r\nmethod POST, " + size + " bytes"))
      << "The server must receive the whole body.";
}

TEST_F(TcpClient, DataIsIgnoredUntilTheClientIsConnected) {
  const test::HttpServer server(replyWithMethodAndSize);
  send("ignored");
  connect(server);
  awaitEvent("connected");
  send("GET / HTTP/1.1\r\n\r\n");  // the server replies, and closes the connection
  awaitEvent("disconnected");
  EXPECT_THAT(received.get(), testing::EndsWith("\r\n\r\nmethod GET, 0 bytes"))
      << "The first text must not be sent. The server would read both texts as one, with the method \"ignoredGET\".";
}

TEST_F(TcpClient, ConnectedClientDoesNotConnectAgain) {
  const test::HttpServer server(replyWithMethodAndSize);
  connect(server);
  awaitEvent("connected");
  // A second connection would add another "connected" to the events.
  connect(server);
  send("GET / HTTP/1.1\r\n\r\n");  // the server replies, and closes the connection
  awaitEvent("disconnected");
  EXPECT_THAT(events.get(), ElementsAre("connected", "disconnected")) << "There must be only one connection.";
}

TEST_F(TcpClient, NullAddressesAndInvalidPortsAreIgnored) {
  network.connectServer(nullptr, 80);
  // These are the nearest numbers outside the valid range, which is 1 to 65535.
  for (const int invalidPort : {0, 65536}) {
    network.connectServer("127.0.0.1", invalidPort);
  }
  EXPECT_FALSE(network.isConnected());

  // This call is valid and fails with an event. It gives the test something to wait for, as the
  // absence of events can't be awaited.
  network.connectServer("127.0.0.1", kClosedPort);
  awaitTotalEvents(1);
  EXPECT_THAT(events.get(), ElementsAre("connect failed")) << "Only the last call must cause an event.";
}

TEST_F(TcpClient, FailedConnectionsAreReportedWithTheirReason) {
  const std::pair<const char*, const char*> cases[] = {
      {"127.0.0.1", "connect failed"},
      {"", "connect failed"},  // counts as a numeric address, so the client doesn't look up a name
      {"no such host", "gethostbyname failed"},
  };
  std::vector<std::string> expected;
  for (const auto& [host, message] : cases) {
    expected.emplace_back(message);
    network.connectServer(host, kClosedPort);
    // Each attempt must end before the next one begins, so that the messages have the order of the
    // cases.
    awaitTotalEvents(expected.size());
  }
  EXPECT_EQ(events.get(), expected);
}

TEST_F(TcpClient, SilenceIsReportedAndThenEndsTheConnection) {
  const test::HttpServer server([](const auto&) { return test::HttpServer::Reply{.silent = true}; });
  network.setIdleTimeout(0.5);  // seconds
  connect(server);
  awaitTotalEvents(3);
  EXPECT_THAT(events.get(), ElementsAre("connected", "idle", "disconnected"));
}

TEST_F(TcpClient, ConnectedClientsCanBeDestroyed) {
  const test::HttpServer server([](const auto&) { return test::HttpServer::Reply{.silent = true}; });
  // This test uses the shared client instead of the fixture's own, because release() destroys it.
  Network::Inst()->setListener(this);
  Network::Inst()->connectServer("localhost", portOf(server));
  awaitTotalEvents(1);
  Network::release();
  EXPECT_THAT(events.get(), ElementsAre("connected")) << "A destroyed client must not report its end.";
}

TEST(IpAddressTest, AddressesConsistOfDigitsAndDots) {
  EXPECT_TRUE(Network::isIp("10.0.0.1"));
  EXPECT_TRUE(Network::isIp("")) << "An empty text has no other characters.";
  // Digits and a dot are not enough: a single letter makes it a name.
  EXPECT_FALSE(Network::isIp("host1.example"));
  EXPECT_FALSE(Network::isIp(nullptr));
}

}  // namespace
