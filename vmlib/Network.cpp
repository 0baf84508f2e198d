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

constexpr size_t receiveBuffer = 102400;

std::unique_ptr<Network>& instance() {
  static std::unique_ptr<Network> instance;
  return instance;
}

std::vector<in_addr> addressesOf(const std::string& name) {
  addrinfo wanted{};
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return {};
  std::vector<in_addr> addresses;
  for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
    addresses.push_back(reinterpret_cast<const sockaddr_in*>(entry->ai_addr)->sin_addr);
  }
  freeaddrinfo(found);
  return addresses;
}

}  // namespace

// Closed when its last user lets go, so that no thread ever works on the number of a closed socket.
class Network::Socket {
 public:
  Socket() : number(socket(AF_INET, SOCK_STREAM, IPPROTO_TCP)) {}
  Socket(const Socket&) = delete;
  Socket& operator=(const Socket&) = delete;
  ~Socket() {
    if (number >= 0) close(number);
  }
  const int number;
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
  requested_.notify_one();
  if (!thread_.joinable()) thread_ = std::jthread([this](const std::stop_token& stop) { recvData(stop); });
}

void Network::sendData(const uint8_t* data, int length) {
  const auto socket = socket_.get();
  if (!socket || !data) return;
  for (int sent = 0; sent < length;) {
    const ssize_t count = send(socket->number, data + sent, static_cast<size_t>(length - sent), MSG_NOSIGNAL);
    Util::log("Network::sendData   ret=%zd, errno=%d", count, count < 0 ? errno : 0);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return;
    sent += static_cast<int>(count);
  }
}

void Network::disconnect() {
  // The thread wakes from whatever it was doing with the socket.
  if (const auto socket = socket_.get()) shutdown(socket->number, SHUT_RDWR);
  socket_.set(nullptr);
  Util::log("Network::disconnect()");
}

bool Network::isIp(const char* text) { return text && text[std::strspn(text, "0123456789.")] == '\0'; }

void Network::recvData(const std::stop_token& stop) {
  for (;;) {
    {
      std::unique_lock lock(mutex_);
      if (!requested_.wait(lock, stop, [this] { return connectRequested_; })) break;
    }
    const char* failure = connect();
    if (!failure) {
      listener_->onConnected();
      receive(stop);
    }
    disconnect();
    {
      const std::scoped_lock lock(mutex_);
      connectRequested_ = false;
    }
    // Told last, so that the listener can connect again at once.
    if (stop.stop_requested()) break;
    if (failure) {
      listener_->onConnectFailed(0, failure);
    } else {
      listener_->onDisconnected();
    }
  }
  Util::log("Network::recvData  exit");
}

const char* Network::connect() {
  const auto socket = std::make_shared<Socket>();
  if (socket->number < 0) {
    Util::log("Network::recvData: socket failed  errno=%d", errno);
    return "socket failed";
  }
  socket_.set(socket);

  std::vector<in_addr> addresses;
  if (isIp(host_.c_str())) {
    if (in_addr address{}; inet_aton(host_.c_str(), &address)) addresses.push_back(address);
  } else {
    addresses = addressesOf(host_);
    if (addresses.empty()) {
      Util::log("Network::recvData: gethostbyname failed, addr=%s", host_.c_str());
      return "gethostbyname failed";
    }
  }
  for (const in_addr& address : addresses) {
    if (!isConnected()) break;  // disconnected while the name was looked up
    sockaddr_in server{};
    server.sin_family = AF_INET;
    server.sin_port = htons(static_cast<uint16_t>(port_));
    server.sin_addr = address;
    if (::connect(socket->number, reinterpret_cast<const sockaddr*>(&server), sizeof server) == 0) {
      Util::log("Network::recvData: connect success");
      return nullptr;
    }
  }
  Util::log("Network::recvData: connect failed, addr=%s, port=%d, errno=%d", host_.c_str(), port_, errno);
  return "connect failed";
}

void Network::receive(const std::stop_token& stop) {
  const auto socket = socket_.get();
  if (!socket) return;
  const timeval pause{1, 0};
  setsockopt(socket->number, SOL_SOCKET, SO_RCVTIMEO, &pause, sizeof pause);
  lastReceived_ = std::chrono::steady_clock::now();
  std::vector<uint8_t> buffer(receiveBuffer);
  while (!stop.stop_requested()) {
    const ssize_t count = recv(socket->number, buffer.data(), buffer.size(), 0);
    if (count > 0) {
      lastReceived_ = std::chrono::steady_clock::now();
      receiver_(buffer.data(), static_cast<int>(count));
    } else if (count == 0 || (errno != EAGAIN && errno != EINTR) || !calculateDeltaTime()) {
      Util::log("Network::recvData timeout  errno=%d", errno);
      return;
    }
  }
}

// False when the silence has lasted too long.
bool Network::calculateDeltaTime() {
  const std::chrono::duration<double> silence = std::chrono::steady_clock::now() - lastReceived_;
  if (silence.count() >= 3 * idleTimeout_) return false;
  if (silence.count() >= idleTimeout_) listener_->onIdle();
  return true;
}

}  // namespace VM
