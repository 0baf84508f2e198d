#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <limits>
#include <stop_token>
#include <string>
#include <thread>

// The line between the client and a server of this machine, which a test cuts where it likes. Passes on one connection
// at a time, in a thread of its own. It has its port before it knows the server.
class Proxy {
 public:
  Proxy() : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address = local(0);
    bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(listener_, 8);
    socklen_t size = sizeof address;
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
    thread_ = std::jthread([this](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        if (readable(listener_)) serve(stop);
      }
    });
  }
  ~Proxy() {
    thread_ = {};
    close(listener_);
  }

  uint16_t port() const { return port_; }
  void leadTo(int serverPort) { serverPort_ = serverPort; }
  int cuts() const { return cuts_; }
  int passed() const { return passed_; }  // what has come from the server on the last connection, in the same measure

  // Ends the next connection, or the one there is, after so much from the server: 0 is nothing at all, 1 the key block,
  // and each frame is one more.
  void cutAfter(int pieces) { cutAfter_ = pieces; }
  // The next request reaches the server, but its answer is lost with the connection.
  void loseNextAnswer() { losesAnswer_ = true; }

 private:
  static constexpr int kNever = std::numeric_limits<int>::max();

  static sockaddr_in local(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
  }
  static bool readable(int handle) {
    pollfd watched{handle, POLLIN, 0};
    return poll(&watched, 1, 5) == 1;
  }
  static std::string receive(int handle) {
    char buffer[65536];
    const ssize_t received = recv(handle, buffer, sizeof buffer, 0);
    return {buffer, static_cast<size_t>(std::max<ssize_t>(received, 0))};
  }

  void serve(const std::stop_token& stop) {
    const int client = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = local(serverPort_);
    if (connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) {
      passed_ = 0;
      rest_.clear();
      while (!stop.stop_requested() && !isCut() && passRequests(client, server) && passAnswers(server, client)) {
      }
    }
    close(server);
    close(client);
  }

  bool isCut() {
    if (passed_ < cutAfter_) return false;
    cutAfter_ = kNever;
    ++cuts_;
    return true;
  }

  bool passRequests(int client, int server) {
    if (!readable(client)) return true;
    const std::string bytes = receive(client);
    send(server, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (bytes.empty() || !losesAnswer_.exchange(false)) return !bytes.empty();
    // The server reads what has come before it notices the end.
    shutdown(server, SHUT_WR);
    while (!receive(server).empty()) {
    }
    ++cuts_;
    return false;
  }

  // Whole pieces only, so that a cut falls between two of them.
  bool passAnswers(int server, int client) {
    if (!readable(server)) return true;
    const std::string bytes = receive(server);
    for (rest_ += bytes; !isCut();) {
      constexpr size_t kKeyBlock = 32;
      const auto byte = [this](size_t at) { return static_cast<size_t>(static_cast<uint8_t>(rest_[at])); };
      const size_t length = passed_ == 0 ? kKeyBlock : rest_.size() < 2 ? 2 : 2 + (byte(0) | byte(1) << 8);
      if (rest_.size() < length) return !bytes.empty();
      send(client, rest_.data(), length, MSG_NOSIGNAL);
      rest_.erase(0, length);
      ++passed_;
    }
    return false;
  }

  const int listener_;
  uint16_t port_ = 0;
  std::atomic<int> serverPort_ = 0, cuts_ = 0, passed_ = 0, cutAfter_ = kNever;
  std::atomic<bool> losesAnswer_ = false;
  std::string rest_;  // of the server's bytes
  std::jthread thread_;
};
