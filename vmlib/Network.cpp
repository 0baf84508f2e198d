#include "vmlib/Network.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <vector>

#include "vmlib/Util.h"

namespace VM {
namespace {

std::unique_ptr<Network>& instance() {
  static std::unique_ptr<Network> network;
  return network;
}

// Converts an address such as "127.0.0.1". Returns an empty list if the text isn't a valid address.
std::vector<in_addr> parseAddress(const std::string& text) {
  in_addr address{};
  if (inet_aton(text.c_str(), &address) == 0) return {};
  return {address};
}

// Asks the name server for the addresses of a host. Returns an empty list if that fails.
std::vector<in_addr> lookUpAddresses(const std::string& host) {
  addrinfo criteria{};
  criteria.ai_family = AF_INET;
  criteria.ai_socktype = SOCK_STREAM;
  addrinfo* entries = nullptr;
  if (getaddrinfo(host.c_str(), nullptr, &criteria, &entries) != 0) return {};

  std::vector<in_addr> addresses;
  for (const addrinfo* entry = entries; entry; entry = entry->ai_next) {
    addresses.push_back(reinterpret_cast<const sockaddr_in*>(entry->ai_addr)->sin_addr);
  }
  freeaddrinfo(entries);
  return addresses;
}

}  // namespace

// A socket that several threads share. The last thread that uses the socket closes it. Otherwise, a thread could use
// the descriptor of a closed socket after the system has given this descriptor to another file.
class Network::Socket {
 public:
  Socket() : descriptor(socket(AF_INET, SOCK_STREAM, IPPROTO_TCP)) {}
  Socket(const Socket&) = delete;
  Socket& operator=(const Socket&) = delete;
  ~Socket() {
    if (descriptor >= 0) close(descriptor);
  }
  const int descriptor;
};

Network* Network::Inst() {
  if (!instance()) instance() = std::make_unique<Network>();
  return instance().get();
}

void Network::release() { instance().reset(); }

Network::~Network() {
  thread_.request_stop();
  disconnect();
}

// --- Public functions ---

void Network::connectServer(const char* host, int port) {
  if (!host) {
    Util::log("Network::connectServer  address empty");
    return;
  }
  if (port < 1 || port > 65535) {
    Util::log("Network::connectServer  port error %d", port);
    return;
  }

  const std::scoped_lock lock(mutex_);
  if (connectRequested_ || isConnected()) {
    Util::log("Network::connectServer  running or connected");
    return;
  }
  host_ = host;
  port_ = port;
  connectRequested_ = true;
  wakeThread_.notify_one();
  if (!thread_.joinable()) {
    thread_ = std::jthread([this](const std::stop_token& stop) { recvData(stop); });
  }
}

void Network::sendData(const uint8_t* data, int length) {
  const auto socket = socket_.get();
  if (!socket || !data) return;

  int sentBytes = 0;
  while (sentBytes < length) {
    const auto remainingBytes = static_cast<size_t>(length - sentBytes);
    const ssize_t count = send(socket->descriptor, data + sentBytes, remainingBytes, MSG_NOSIGNAL);
    Util::log("Network::sendData   ret=%zd, errno=%d", count, count < 0 ? errno : 0);
    const bool wasInterrupted = count < 0 && errno == EINTR;
    if (wasInterrupted) continue;
    if (count <= 0) return;
    sentBytes += static_cast<int>(count);
  }
}

void Network::disconnect() {
  // If the client's thread is connecting or receiving, the shutdown ends its wait.
  if (const auto socket = socket_.get()) shutdown(socket->descriptor, SHUT_RDWR);
  socket_.set(nullptr);
  Util::log("Network::disconnect()");
}

bool Network::isIp(const char* text) {
  if (!text) return false;
  const size_t addressLength = std::strspn(text, "0123456789.");
  return text[addressLength] == '\0';
}

// --- Called on the client's thread ---

// Main function of the client's thread. For each request of connectServer, connects to the server, and receives data
// until the connection ends.
void Network::recvData(const std::stop_token& stop) {
  while (waitForRequest(stop)) {
    const char* failure = connect();
    if (!failure) {
      listener_->onConnected();
      receiveUntilConnectionEnds(stop);
    }
    disconnect();  // also closes the socket after a failed attempt
    {
      const std::scoped_lock lock(mutex_);
      connectRequested_ = false;
    }
    if (stop.stop_requested()) break;

    // The listener is called after the request has ended, so that it can call connectServer again.
    if (failure) {
      constexpr int kUnusedCode = 0;
      listener_->onConnectFailed(kUnusedCode, failure);
    } else {
      listener_->onDisconnected();
    }
  }
  Util::log("Network::recvData  exit");
}

// Waits until a connection is requested. Returns false if the thread must end instead.
bool Network::waitForRequest(const std::stop_token& stop) {
  std::unique_lock lock(mutex_);
  return wakeThread_.wait(lock, stop, [this] { return connectRequested_; });
}

// Connects to the requested host. Returns null if that succeeds, otherwise a text that says which step has failed.
const char* Network::connect() {
  const auto socket = std::make_shared<Socket>();
  if (socket->descriptor < 0) {
    Util::log("Network::recvData: socket failed  errno=%d", errno);
    return "socket failed";
  }
  socket_.set(socket);  // from now on, disconnect() can end the attempt

  const bool isAddress = isIp(host_.c_str());
  const std::vector<in_addr> addresses = isAddress ? parseAddress(host_) : lookUpAddresses(host_);
  const bool isUnknownHost = !isAddress && addresses.empty();
  if (isUnknownHost) {
    Util::log("Network::recvData: gethostbyname failed, addr=%s", host_.c_str());
    return "gethostbyname failed";
  }

  for (const in_addr& address : addresses) {
    // isConnected() is true during the attempt, unless another thread has called disconnect().
    const bool wasDisconnected = !isConnected();
    if (wasDisconnected) break;

    sockaddr_in server{};
    server.sin_family = AF_INET;
    server.sin_port = htons(static_cast<uint16_t>(port_));
    server.sin_addr = address;
    if (::connect(socket->descriptor, reinterpret_cast<const sockaddr*>(&server), sizeof server) == 0) {
      Util::log("Network::recvData: connect success");
      return nullptr;
    }
  }
  Util::log("Network::recvData: connect failed, addr=%s, port=%d, errno=%d", host_.c_str(), port_, errno);
  return "connect failed";
}

void Network::receiveUntilConnectionEnds(const std::stop_token& stop) {
  constexpr size_t kBufferSize = 102400;
  constexpr timeval kOneSecond{1, 0};

  const auto socket = socket_.get();
  if (!socket) return;
  // If no data arrives, recv() returns after a second, so that this function can check the idle time-out.
  setsockopt(socket->descriptor, SOL_SOCKET, SO_RCVTIMEO, &kOneSecond, sizeof kOneSecond);

  lastReceived_ = std::chrono::steady_clock::now();
  std::vector<uint8_t> buffer(kBufferSize);
  while (!stop.stop_requested()) {
    const ssize_t count = recv(socket->descriptor, buffer.data(), buffer.size(), 0);
    if (count > 0) {
      lastReceived_ = std::chrono::steady_clock::now();
      receiver_(buffer.data(), static_cast<int>(count));
      continue;
    }

    // After these errors, the connection is still open: no data has arrived within a second, or a signal has
    // interrupted recv(). calculateDeltaTime returns false if the server has been silent for too long.
    const bool isStillOpen = count < 0 && (errno == EAGAIN || errno == EINTR);
    const bool shouldContinue = isStillOpen && calculateDeltaTime();
    if (!shouldContinue) {
      Util::log("Network::recvData timeout  errno=%d", errno);
      return;
    }
  }
}

// Called while the server is silent. Calls onIdle after the idle time-out. Returns false if the silence has lasted so
// long that the connection must be closed.
bool Network::calculateDeltaTime() {
  constexpr int kTimeoutsUntilEnd = 3;
  const std::chrono::duration<double> silence = std::chrono::steady_clock::now() - lastReceived_;
  if (silence.count() >= kTimeoutsUntilEnd * idleTimeout_) return false;
  if (silence.count() >= idleTimeout_) listener_->onIdle();
  return true;
}

}  // namespace VM
