// Measures how long the client's network code needs to send and receive 100,000 frames at the same time, and how soon a
// sent frame arrives at the server. The baseline is a plain socket that transfers the same number of bytes. All
// connections are local.
//
// Here, a frame is the encrypted form in which a message is transmitted: see Classes/NetWork/Frames.h.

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
#include <vector>

#include "Classes/Core/Config.h"
#include "Classes/NetWork/Ciphers.h"
#include "Classes/NetWork/Des.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/MessageTables.h"
#include "Classes/NetWork/Request.h"
#include "bench/Baseline.h"

namespace {

using namespace Halvorn;
using Clock = std::chrono::steady_clock;

constexpr size_t kFrames = 100000;      // in each direction
constexpr size_t kFramesPerWrite = 20;  // frames in one call of send()

constexpr size_t kBodyLength = 200;
constexpr size_t kLengthSize = 2, kFrameNumberSize = 4, kHeaderSize = 4, kChecksumSize = 4;
constexpr size_t kReceivedFrameLength = kLengthSize + kHeaderSize + kBodyLength;
constexpr size_t kSentFrameLength = kLengthSize + kFrameNumberSize + kHeaderSize + kBodyLength + kChecksumSize;

constexpr uint8_t kMainId = 8, kSubId = 1;

double microseconds(Clock::duration time) { return std::chrono::duration<double, std::micro>(time).count(); }

double median(std::vector<double> values) {
  std::ranges::nth_element(values, values.begin() + values.size() / 2);
  return values[values.size() / 2];
}

// Lets the socket send small amounts of data at once, as the client's network code does.
void disableDelay(int handle) {
  const int on = 1;
  setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

void write(int handle, const std::string& bytes) {
  for (size_t done = 0; done < bytes.size();) {
    done += std::max<ssize_t>(0, send(handle, &bytes[done], bytes.size() - done, MSG_NOSIGNAL));
  }
}

// Writes kFrames frames, by writing the given kFramesPerWrite frames again and again.
void writeAllFrames(int handle, const std::string& frames) {
  for (size_t written = 0; written < kFrames; written += kFramesPerWrite) {
    write(handle, frames);
  }
}

// Reads and ignores this number of bytes.
void read(int handle, size_t byteCount) {
  std::vector<char> buffer(65536);
  while (byteCount > 0) {
    byteCount -= std::max<ssize_t>(0, recv(handle, buffer.data(), std::min(byteCount, buffer.size()), 0));
  }
}

// Accepts connections of the client's network code and of the plain socket.
class Server {
 public:
  Server() {
    address_.sin_family = AF_INET;
    address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address_;
    if (bind(listener_, reinterpret_cast<sockaddr*>(&address_), size) != 0 || listen(listener_, 4) != 0) std::abort();
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address_), &size);
  }
  const sockaddr_in& address() const { return address_; }

  // Waits for the next connection and returns its socket.
  int accept() const {
    const int handle = ::accept(listener_, nullptr, nullptr);
    disableDelay(handle);
    return handle;
  }

 private:
  int listener_ = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address_{};
};

const std::string kXorKey(16, 'A');

// Returns the encrypted key block with which a server begins a connection.
std::string makeKeyBlock() {
  const std::string unusedStart(4, '\0'), headerMask(4, '\0'), unusedEnd(8, '\0');
  std::string block = unusedStart + headerMask + kXorKey + unusedEnd;
  Net::ecb_crypt(reinterpret_cast<const uint8_t*>(Config::handshakeKey.c_str()),
                 reinterpret_cast<uint8_t*>(block.data()), block.size(), Net::DES_ENCRYPT);
  return block;
}

// Returns a length in its form on the wire: two bytes, the lower one first.
std::string lengthBytes(size_t length) { return {static_cast<char>(length & 0xff), static_cast<char>(length >> 8)}; }

// Returns kFramesPerWrite frames as a server sends them.
std::string makeReceivedFrames() {
  const std::string ids{static_cast<char>(kSubId), static_cast<char>(kMainId)};
  std::string content = ids + lengthBytes(kBodyLength) + std::string(kBodyLength, 'x');
  Net::XORCrypt(reinterpret_cast<uint8_t*>(content.data()), content.size(),
                reinterpret_cast<const uint8_t*>(kXorKey.data()));

  std::string frames;
  for (size_t i = 0; i < kFramesPerWrite; ++i) {
    frames += lengthBytes(content.size()) + content;
  }
  return frames;
}

// Calls `runClient`, which sends and receives all frames. At the same time, the server does so on `serverSocket`.
// Returns the microseconds until both have finished.
template <class Client>
double measureExchange(int serverSocket, Client runClient) {
  const std::string frames = makeReceivedFrames();
  const auto start = Clock::now();
  std::thread writer([&] { writeAllFrames(serverSocket, frames); });
  std::thread reader([&] { read(serverSocket, kFrames * kSentFrameLength); });
  runClient();
  writer.join();
  reader.join();
  return microseconds(Clock::now() - start);
}

// Calls `sendFrame` 500 times, with pauses. Returns the median of the microseconds until the server has received the
// frame.
template <class Send>
double measureLatency(int serverSocket, Send sendFrame) {
  std::vector<double> times;
  for (int i = 0; i < 500; ++i) {
    std::atomic<Clock::time_point> timeReceived;
    std::thread reader([&] {
      read(serverSocket, kSentFrameLength);
      timeReceived = Clock::now();
    });
    std::this_thread::sleep_for(std::chrono::microseconds(300));  // gives the reader time to start waiting
    const auto timeSent = Clock::now();
    sendFrame();
    reader.join();
    times.push_back(microseconds(timeReceived.load() - timeSent));
  }
  return median(times);
}

size_t receivedMessages = 0;

// Connects the client's network code with the server. Returns the server's socket.
int connectClient(const Server& server) {
  Config::handshakeKey = "1A2B3C4";
  Config::g_szIpAddress = "127.0.0.1";
  Config::g_szServerPort = std::to_string(ntohs(server.address().sin_port));
  GameNet::initializeGameNetwork();
  GameNet::initializeGameMsgTypeHandle({{kMainId, [](GameNet::MessageTable& table) {
                                           table.Register(kSubId, [](Net::Reader&) { ++receivedMessages; });
                                         }}});
  GameNet::LoadLoginServerInfo();
  GameNet::connectLoginServer();

  const int serverSocket = server.accept();
  write(serverSocket, makeKeyBlock());
  while (GameNet::getSocketStatus() != Net::NetTcpUnit::NS_Running) {
    std::this_thread::yield();
  }
  return serverSocket;
}

// Queues a request. Returns false if the client's queue is full.
bool sendRequest() {
  static const std::string body(kBodyLength, 'x');
  return GameNet::Request(kMainId, kSubId, kBodyLength).Bytes(body.data(), kBodyLength).Send();
}

// Sends and receives all frames with the client's network code. Calls TickNetwork() for the received messages, as the
// game does before it draws the screen, but more often.
void exchangeFramesAsGame() {
  receivedMessages = 0;
  size_t sentRequests = 0;
  while (sentRequests < kFrames || receivedMessages < kFrames) {
    while (sentRequests < kFrames && sendRequest()) {
      ++sentRequests;
    }
    GameNet::g_GameNetManager->TickNetwork();
    std::this_thread::sleep_for(std::chrono::microseconds(50));
  }
}

// Transfers the same number of bytes with a plain socket.
void exchangePlainBytes(int plainSocket) {
  std::thread reader([&] { read(plainSocket, kFrames * kReceivedFrameLength); });
  writeAllFrames(plainSocket, std::string(kFramesPerWrite * kSentFrameLength, 'x'));
  reader.join();
}

// Times in microseconds in which the game and the baseline have exchanged all frames.
struct Round {
  double game;
  double baseline;
  double ratio() const { return game / baseline; }
};

}  // namespace

int main() {
  const Server server;
  const int plainSocket = socket(AF_INET, SOCK_STREAM, 0);
  disableDelay(plainSocket);
  if (connect(plainSocket, reinterpret_cast<const sockaddr*>(&server.address()), sizeof server.address()) != 0) {
    return 1;
  }
  const int baselineServerSocket = server.accept();
  const int gameServerSocket = connectClient(server);

  // Each round measures the game and the baseline, so that a busy machine slows down both. The round with the median
  // ratio counts.
  std::vector<Round> rounds;
  for (int i = 0; i < 9; ++i) {
    const double baseline = measureExchange(baselineServerSocket, [&] { exchangePlainBytes(plainSocket); });
    const double game = measureExchange(gameServerSocket, exchangeFramesAsGame);
    rounds.push_back({game, baseline});
  }
  const auto middle = rounds.begin() + rounds.size() / 2;
  std::ranges::nth_element(rounds, middle, {}, &Round::ratio);
  const bool isFastEnough = checkRatio(1.5, "100,000 frames each way", middle->game / 1000, middle->baseline / 1000);

  const double plainLatency =
      measureLatency(baselineServerSocket, [&] { write(plainSocket, std::string(kSentFrameLength, 'x')); });
  const double requestLatency = measureLatency(gameServerSocket, sendRequest);
  std::printf("Time until the server has received a request: %.0f us, baseline %.0f us, ratio %.2f\n", requestLatency,
              plainLatency, requestLatency / plainLatency);
  GameNet::uninitializeGameNetwork();
  return isFastEnough ? 0 : 1;
}
