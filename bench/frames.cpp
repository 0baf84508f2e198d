// The transport against a bare socket that moves the same bytes, over loopback and in the same run: the time for
// 100,000 frames each way, and the time from sending one to the server's having it.

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "Classes/Core/Config.h"
#include "Classes/NetWork/Des.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "bench/Limit.h"

namespace {

using namespace Halvorn;
using Clock = std::chrono::steady_clock;

// The frame count must be a multiple of the frames in a write: 100,000 / 20 gives 5,000 full
// writes. Otherwise writeFrames would send more than the other end reads, and the rest would spoil
// the next round.
constexpr size_t kFrames = 100000, kBody = 200, kFramesAWrite = 20;
// Bytes of a whole frame on the wire: 214 to the server and 206 back. The 6 are the two bytes of
// length and four of header that twentyReplies puts before the body.
constexpr size_t kSentFrame = kBody + 14, kReceivedFrame = kBody + 6;

double microseconds(Clock::duration time) { return std::chrono::duration<double, std::micro>(time).count(); }

// Takes a copy, so the caller's order stays. Needs at least one value; of an even number it
// returns the upper middle one, such as index 250 of 500.
double median(std::vector<double> values) {
  std::ranges::nth_element(values, values.begin() + values.size() / 2);
  return values[values.size() / 2];
}

void write(int handle, const std::string& bytes) {
  for (size_t done = 0; done < bytes.size();) {
    // A failed send counts as zero bytes and is tried again, so the loop ends when everything has
    // been handed over.
    done += std::max<ssize_t>(0, send(handle, &bytes[done], bytes.size() - done, MSG_NOSIGNAL));
  }
}

void writeFrames(int handle, const std::string& twenty) {
  for (size_t frames = 0; frames < kFrames; frames += kFramesAWrite) {
    write(handle, twenty);
  }
}

void read(int handle, size_t bytes) {
  std::vector<char> buffer(65536);
  while (bytes > 0) {
    // Never asks for more than is left: bytes of the next exchange stay in the socket, and the
    // unsigned count can't wrap below zero.
    bytes -= std::max<ssize_t>(0, recv(handle, buffer.data(), std::min(bytes, buffer.size()), 0));
  }
}

// The other end, for the transport and for the bare socket alike.
class Server {
 public:
  // Binds to port 0, so that the system picks a free port. getsockname then writes that port into
  // address_, where main() reads it for both clients.
  Server() {
    address_.sin_family = AF_INET;
    address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address_;
    if (bind(listener_, reinterpret_cast<sockaddr*>(&address_), size) != 0 || listen(listener_, 4) != 0) std::abort();
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address_), &size);
  }
  const sockaddr_in& address() const { return address_; }
  int accept() const {
    const int handle = ::accept(listener_, nullptr, nullptr);
    const int on = 1;
    setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    return handle;
  }

 private:
  int listener_ = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address_{};
};

const std::string kXorKey(16, 'A');

// The block is 8 + 16 + 4 + 4 = 32 bytes, a multiple of DES's 8-byte blocks. Config::handshakeKey
// must be set before the call.
std::string keyBlock() {
  std::string block = std::string(8, '\0') + kXorKey + "1234" + std::string(4, '\0');
  Net::ecb_crypt(reinterpret_cast<const uint8_t*>(Config::handshakeKey.c_str()),
                 reinterpret_cast<uint8_t*>(block.data()), block.size(), Net::DES_ENCRYPT);
  return block;
}

// Twenty frames as the server sends them.
std::string twentyReplies() {
  // The bytes C8 00 are the body's length of 200, low byte first. They and the CC 00 below don't
  // follow kBody, so change them together.
  std::string frame = std::string("\x01\x08\xC8\0", 4) + std::string(kBody, 'x');
  Net::XORCrypt(reinterpret_cast<uint8_t*>(frame.data()), frame.size(),
                reinterpret_cast<const uint8_t*>(kXorKey.data()));
  std::string twenty;
  for (size_t i = 0; i < kFramesAWrite; ++i) {
    // The length, 204 = 4 + 200, stays outside the encryption. One encrypted frame can be repeated
    // because the key starts anew with each frame.
    twenty += std::string("\xCC\0", 2) + frame;
  }
  return twenty;
}

// Runs the server's side of the exchange beside the client's, and returns how long both took.
template <class Client>
double exchange(int server, Client client) {
  const std::string replies = twentyReplies();
  const auto start = Clock::now();
  // Both directions need their own thread: with some 20 MB each way, an end that wrote everything
  // before reading could fill the socket buffers and block both.
  std::thread writer([&] { writeFrames(server, replies); });
  std::thread reader([&] { read(server, kFrames * kSentFrame); });
  client();
  writer.join();
  reader.join();
  return microseconds(Clock::now() - start);
}

// Sends now and then, and returns how long the server usually waits for it.
template <class Send>
double latency(int server, size_t bytes, Send send) {
  std::vector<double> times;
  for (int i = 0; i < 500; ++i) {
    std::atomic<Clock::time_point> received;
    std::thread reader([&] {
      read(server, bytes);
      received = Clock::now();
    });
    // Gives the new thread time to reach recv, so that its start isn't counted as waiting.
    std::this_thread::sleep_for(std::chrono::microseconds(300));
    const auto sent = Clock::now();
    send();
    reader.join();
    times.push_back(microseconds(received.load() - sent));
  }
  return median(times);
}

// Replies that have reached the handler registered in main(). Each round sets it back to 0 and
// runs until it is kFrames.
size_t received = 0;

}  // namespace

int main() {
  const std::string body(kBody, 'x');
  const Server server;

  const int bare = socket(AF_INET, SOCK_STREAM, 0), on = 1;
  setsockopt(bare, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  if (connect(bare, reinterpret_cast<const sockaddr*>(&server.address()), sizeof server.address()) != 0) return 1;
  // Accepted before the game connects, so that the two connections can't be mixed up.
  const int barePeer = server.accept();

  Config::handshakeKey = "1A2B3C4";
  Config::g_szIpAddress = "127.0.0.1";
  Config::g_szServerPort = std::to_string(ntohs(server.address().sin_port));
  GameNet::initializeGameNetwork();
  GameNet::initializeGameMsgTypeHandle(
      {{8, [](GameNet::MessageTable& table) { table.Register(1, [](Net::Reader&) { ++received; }); }}});
  GameNet::LoadLoginServerInfo();
  GameNet::connectLoginServer();
  const int peer = server.accept();
  write(peer, keyBlock());
  while (GameNet::getSocketStatus() != Net::NetTcpUnit::NS_Running) {
    std::this_thread::yield();
  }

  // Each pair meets the same weather.
  std::vector<std::pair<double, double>> pairs;
  for (int round = 0; round < 9; ++round) {
    const double floor = exchange(barePeer, [&] {
      std::thread reader([&] { read(bare, kFrames * kReceivedFrame); });
      writeFrames(bare, std::string(kFramesAWrite * kSentFrame, 'x'));
      reader.join();
    });
    received = 0;
    const double transport = exchange(peer, [&] {
      // A game that ticks, but more often.
      for (size_t sent = 0; sent < kFrames || received < kFrames;) {
        // When Send returns false, the frame isn't counted and is tried again after the next tick.
        while (sent < kFrames && GameNet::Request(8, 1, kBody).Bytes(body.data(), kBody).Send()) {
          ++sent;
        }
        GameNet::g_GameNetManager->TickNetwork();
        std::this_thread::sleep_for(std::chrono::microseconds(50));
      }
    });
    pairs.emplace_back(transport, floor);
  }
  // Sorts by ratio, not by time, so both times printed come from the same round: the fifth of
  // nine.
  std::ranges::nth_element(pairs, pairs.begin() + pairs.size() / 2, {},
                           [](const auto& pair) { return pair.first / pair.second; });
  const auto [transport, floor] = pairs[pairs.size() / 2];
  // Microseconds become the milliseconds that keepsTo prints. This ratio alone decides the exit
  // status; the latencies below are just printed.
  const bool isFast = keepsTo(1.5, "100,000 frames each way", transport / 1000, floor / 1000);

  const double bareLatency = latency(barePeer, kSentFrame, [&] { write(bare, std::string(kSentFrame, 'x')); });
  const double requestLatency =
      latency(peer, kSentFrame, [&] { GameNet::Request(8, 1, kBody).Bytes(body.data(), kBody).Send(); });
  std::printf("From sending a request to the server's having it: %.2f times as long (%.0f us, %.0f us)\n",
              requestLatency / bareLatency, requestLatency, bareLatency);
  GameNet::uninitializeGameNetwork();
  return isFast ? 0 : 1;
}
