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

// The transport with its thread, and the main thread's view of it: what was told and what came, in order.
class Transport : public testing::Test {
 protected:
  ~Transport() override {
    const auto start = std::chrono::steady_clock::now();
    unit_.RequestQuit();
    thread_.join();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 900ms) << "the network thread took its time";
  }

  void start(uint16_t port) {
    unit_.InitializeIpAdderss("127.0.0.1", port);
    unit_.SetHandshakeKey(Server::kHandshakeKey);
    unit_.SetNetCallbackFunc([this](uint32_t, uint32_t, const std::string&) { events_.push_back("key"); });
    unit_.SetNetCallbackErrorFunc(
        [this](uint32_t code, const std::string&) { events_.push_back("error " + std::to_string(code)); });
    unit_.Start();
  }
  void signIn() {
    start(server_.port());
    ASSERT_TRUE(server_.welcome());
    ASSERT_THAT(events(1), ElementsAre("key"));
  }

  // One turn of the main thread.
  void tick() {
    while (_SNetPacket* packet = unit_.PopRecvPacket()) {
      events_.push_back(std::to_string(packet->mainId) + '/' + std::to_string(packet->subId) + ' ' +
                        std::string(reinterpret_cast<const char*>(packet->body()), packet->bodyLength));
      unit_.ReleaseRecvPacket(packet);
    }
  }
  // Until the condition holds; false when it never does.
  template <class Condition>
  bool until(Condition condition) {
    for (int i = 0; i < 5000; ++i) {
      tick();
      if (condition()) return true;
      std::this_thread::sleep_for(1ms);
    }
    return false;
  }
  // What has happened since the last call, which must be so many things.
  std::vector<std::string> events(size_t count) {
    until([&] { return events_.size() >= count; });
    return std::exchange(events_, {});
  }
  bool becomes(NetTcpUnit::ENetStatus status) {
    return until([&] { return unit_.GetNetStatus() == status; });
  }

  void send(int subId, const std::string& body = "") {
    _SNetPacket* packet = unit_.NewSendPacket(static_cast<uint16_t>(body.size()));
    ASSERT_TRUE(packet);
    packet->mainId = 2;
    packet->subId = static_cast<uint8_t>(subId);
    std::ranges::copy(body, packet->body());
    unit_.PushSendPacket(packet);
  }

  Server server_;
  NetTcpUnit unit_{{.connect = 200ms, .key = 300ms}};
  std::vector<std::string> events_;
  std::thread thread_{[this] {
    while (!unit_.Quit()) {
      unit_.Dispatch();
    }
  }};
};

TEST_F(Transport, ReadsTheKeyHoweverItArrives) {
  const std::string key = Server::keyBlock(), frame = Server::frame(2, 7, "x");
  const std::vector<std::vector<std::string>> kWrites = {{key, frame},
                                                         {key + frame},
                                                         {key.substr(0, 5), key.substr(5) + frame},
                                                         {key + frame.substr(0, 1), frame.substr(1)}};
  for (const auto& writes : kWrites) {
    start(server_.port());
    ASSERT_TRUE(server_.accept());
    for (const std::string& bytes : writes) {
      server_.send(bytes);
      std::this_thread::sleep_for(10ms);
    }
    EXPECT_THAT(events(2), ElementsAre("key", "2/7 x"));
    EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Running);
  }
}

TEST_F(Transport, GivesUpWithoutAWholeKey) {
  for (const int bytes : {0, 31}) {
    for (const bool hangUp : {false, true}) {
      start(server_.port());
      ASSERT_TRUE(server_.accept());
      server_.send(Server::keyBlock().substr(0, bytes));
      if (hangUp) server_.hangUp();
      EXPECT_THAT(events(1), ElementsAre("error 10")) << bytes << hangUp;
      EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
      tick();
      EXPECT_THAT(events_, IsEmpty());
    }
  }
}

TEST_F(Transport, KeepsWaitingForALateKey) {
  start(server_.port());
  ASSERT_TRUE(server_.accept());
  std::this_thread::sleep_for(400ms);  // one of three waits is over
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Key);
  send(7);  // wakes the thread, which goes on waiting
  server_.send(Server::keyBlock());
  EXPECT_THAT(events(1), ElementsAre("key"));
  EXPECT_EQ(server_.request(), "2/7 ");
}

TEST_F(Transport, TriesThreeTimesToConnect) {
  auto refusing = std::make_unique<Server>();
  const uint16_t port = refusing->port();
  refusing.reset();
  start(port);
  EXPECT_THAT(events(1), ElementsAre("error 9"));

  start(0);  // not even a port
  EXPECT_THAT(events(1), ElementsAre("error 9"));
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
}

TEST_F(Transport, DoesNotHangOnASilentHost) {
  // Nobody accepts, and the queue before the door is full: further callers get no answer at all.
  Server silent(0);
  std::vector<std::unique_ptr<BSDSocket>> waiting;
  for (int i = 0; i < 3; ++i) {
    waiting.emplace_back(std::make_unique<BSDSocket>())->Connect("127.0.0.1", silent.port());
  }

  start(silent.port());
  EXPECT_THAT(events(1), ElementsAre("error 9"));

  start(silent.port());
  std::this_thread::sleep_for(20ms);
  unit_.CloseConnect();
  EXPECT_TRUE(becomes(NetTcpUnit::NS_Idle));
  start(silent.port());
  std::this_thread::sleep_for(20ms);
  signIn();              // replaces the attempt at once
  start(silent.port());  // the fixture ends the thread in the midst of this one
}

TEST_F(Transport, TakesAConnectionThatEndsAtAnyPoint) {
  const std::string stream = Server::keyBlock() + Server::frame(2, 7, "x") + Server::frame(2, 8, "yz");
  for (size_t bytes = 28; bytes <= stream.size(); ++bytes) {
    start(server_.port());
    ASSERT_TRUE(server_.accept());
    server_.send(std::string_view(stream).substr(0, bytes));
    server_.hangUp();

    std::vector<std::string> expected;
    if (bytes < 32) {
      expected = {"error 10"};
    } else {
      expected = {"key"};
      if (bytes >= 39) expected.push_back("2/7 x");
      if (bytes >= 47) expected.push_back("2/8 yz");
      expected.push_back("error 3");
    }
    EXPECT_EQ(events(expected.size()), expected) << bytes;
    EXPECT_TRUE(becomes(NetTcpUnit::NS_Idle)) << bytes;
    EXPECT_THAT(events_, IsEmpty()) << bytes;
  }
}

TEST_F(Transport, PutsFramesTogether) {
  signIn();
  const std::string frames = Server::frame(2, 7, "x") + Server::frame(2, 8, std::string(300, 'y'));
  for (const char byte : frames) {
    server_.send({&byte, 1});
    std::this_thread::sleep_for(100us);
  }
  EXPECT_THAT(events(2), ElementsAre("2/7 x", "2/8 " + std::string(300, 'y')));

  server_.send(frames + Server::scrambled("", 4101) + frames);  // too long: the end of this connection
  EXPECT_EQ(events(3).back(), "error 4");
  EXPECT_TRUE(becomes(NetTcpUnit::NS_Idle));
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_THAT(events_, IsEmpty());
}

TEST_F(Transport, SendsInOrderHoweverMuchIsQueued) {
  signIn();
  for (int i = 0; i < 100; ++i) {
    send(i, std::string(i % 3 ? i : 4095, 'x'));
  }
  for (int i = 0; i < 100; ++i) {
    ASSERT_EQ(server_.request(), "2/" + std::to_string(i) + ' ' + std::string(i % 3 ? i : 4095, 'x'));
  }

  send(1, std::string(4096, 'x'));  // fits no frame: the end of this connection
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_TRUE(becomes(NetTcpUnit::NS_Idle));
  EXPECT_THAT(events_, IsEmpty());
}

// The main thread is paused, both pools are full, and neither side reads. Nothing may be lost or stand still.
TEST_F(Transport, LosesNothingWhileTheGameIsPaused) {
  signIn();
  constexpr int kFrames = 3000;
  std::thread flood([&] {
    for (int i = 0; i < kFrames; ++i) {
      server_.send(Server::frame(2, i % 256, std::string(1000, 'x')));
    }
  });
  int sent = 0;
  while (_SNetPacket* packet = unit_.NewSendPacket(1000)) {
    packet->mainId = 2;
    packet->subId = static_cast<uint8_t>(sent++);
    std::memset(packet->body(), 'y', 1000);
    unit_.PushSendPacket(packet);
    std::this_thread::sleep_for(10us);
  }
  std::this_thread::sleep_for(50ms);
  for (int i = 0; i < sent; ++i) {
    ASSERT_EQ(server_.request(), "2/" + std::to_string(i % 256) + ' ' + std::string(1000, 'y'));
  }

  const std::vector<std::string> received = events(kFrames);
  flood.join();
  ASSERT_EQ(received.size(), size_t{kFrames});
  for (int i = 0; i < kFrames; ++i) {
    ASSERT_EQ(received[i], "2/" + std::to_string(i % 256) + ' ' + std::string(1000, 'x'));
  }
}

TEST_F(Transport, WritesWhatIsQueuedBeforeItCloses) {
  signIn();
  for (int i = 0; i < 50; ++i) {
    send(i);
  }
  unit_.CloseConnect();
  for (int i = 0; i < 50; ++i) {
    ASSERT_EQ(server_.request(), "2/" + std::to_string(i) + ' ');
  }
  EXPECT_TRUE(server_.clientHasLeft());
  EXPECT_TRUE(becomes(NetTcpUnit::NS_Idle));

  // A connection that was closed on purpose has nothing more to tell.
  start(server_.port());
  ASSERT_TRUE(server_.welcome());
  while (unit_.GetNetStatus() != NetTcpUnit::NS_Running) {
    std::this_thread::yield();
  }
  unit_.CloseConnect();
  EXPECT_TRUE(becomes(NetTcpUnit::NS_Idle));
  EXPECT_THAT(events_, IsEmpty());
}

TEST_F(Transport, ForgetsEverythingWhenReset) {
  signIn();
  server_.send(Server::frame(2, 7, "x") + Server::frame(2, 8, "y"));
  _SNetPacket* first = nullptr;
  while (!first) {
    first = unit_.PopRecvPacket();
  }
  send(1, "old");
  unit_.ResetConnect();  // from within the handler of the first
  unit_.ReleaseRecvPacket(first);
  EXPECT_EQ(unit_.GetNetStatus(), NetTcpUnit::NS_Idle);
  tick();
  EXPECT_THAT(events_, IsEmpty());

  send(2, "into the void");
  signIn();
  send(3, "new");
  EXPECT_EQ(server_.request(), "2/3 new");
}

// A request meant for one server, a password perhaps, must never reach another, however close the change is.
TEST_F(Transport, NeverSendsToTheWrongServer) {
  Server other;
  signIn();
  for (int i = 0; i < 100; ++i) {
    Server &from = i % 2 ? other : server_, &to = i % 2 ? server_ : other;
    send(1, "for the first");
    start(to.port());
    send(2, "for the second");
    ASSERT_TRUE(to.welcome());
    ASSERT_EQ(to.request(), "2/2 for the second");
    const std::string late = from.request();
    ASSERT_TRUE(late.empty() || late == "2/1 for the first") << late;
    ASSERT_TRUE(late.empty() || from.clientHasLeft());
    ASSERT_THAT(events(1), ElementsAre("key"));
  }
}

}  // namespace
}  // namespace Halvorn::Net
