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

// A proxy between the client and a server on this machine. The test can make it close a connection at a certain point.
// The proxy forwards one connection at a time, in its own thread. Call `leadTo` before the client connects.
class Proxy {
 public:
  Proxy() : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    constexpr int kAnyFreePort = 0;
    sockaddr_in address = local(kAnyFreePort);
    bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(listener_, 8);
    socklen_t size = sizeof address;
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
    thread_ = std::jthread([this](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        if (waitForData(listener_)) forwardConnection(stop);
      }
    });
  }
  ~Proxy() {
    thread_ = {};  // waits for the end of the thread, which uses the listener
    close(listener_);
  }

  uint16_t port() const { return port_; }
  void leadTo(int serverPort) { serverPort_ = serverPort; }

  // The server sends its data in *pieces*: first the key block, then frames.

  // Returns the number of pieces that the client has received on the last connection.
  int passed() const { return passed_; }
  // Closes the connection once the client has received this number of pieces. Without a connection, this applies to the
  // next one.
  void cutAfter(int pieces) { cutAfter_ = pieces; }
  void cutNow() { cutAfter(0); }
  // Closes the connection after the next request. The server receives the request, but the client gets no reply.
  void loseNextReply() { losesReply_ = true; }
  // Returns how often the proxy has closed a connection because of cutAfter or loseNextReply.
  int cuts() const { return cuts_; }

 private:
  static constexpr int kNever = std::numeric_limits<int>::max();

  static sockaddr_in local(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
  }
  // Waits a few milliseconds. Returns whether there is something to receive or accept, or the connection has ended.
  static bool waitForData(int handle) {
    constexpr int kMilliseconds = 5;
    pollfd watched{handle, POLLIN, 0};
    return poll(&watched, 1, kMilliseconds) == 1;
  }
  // Returns the next bytes, or "" if the connection has ended.
  static std::string receive(int handle) {
    char buffer[65536];
    const ssize_t received = recv(handle, buffer, sizeof buffer, 0);
    return {buffer, static_cast<size_t>(std::max<ssize_t>(received, 0))};
  }

  // Accepts a connection, and forwards its data until one side closes the connection or a cut is due.
  void forwardConnection(const std::stop_token& stop) {
    const int client = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = local(serverPort_);
    if (connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) {
      passed_ = 0;
      unsentBytes_.clear();
      while (!stop.stop_requested() && !takeDueCut() && forwardRequests(client, server) &&
             forwardReplies(server, client)) {
      }
    }
    close(server);
    close(client);
  }

  // Returns whether cutAfter demands the end of the connection now. If so, counts the cut, and forgets the demand, so
  // that the next connection stays open.
  bool takeDueCut() {
    if (passed_ < cutAfter_) return false;
    cutAfter_ = kNever;
    ++cuts_;
    return true;
  }

  // Forwards the requests that have arrived. Returns false if the connection must end.
  bool forwardRequests(int client, int server) {
    if (!waitForData(client)) return true;
    const std::string bytes = receive(client);
    send(server, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (bytes.empty()) return false;
    const bool losesReply = losesReply_.exchange(false);
    if (!losesReply) return true;

    // The server reads all requests before it notices the end of the connection, and then closes its side.
    shutdown(server, SHUT_WR);
    while (!receive(server).empty()) {
    }
    ++cuts_;
    return false;
  }

  // Forwards the complete pieces that have arrived. The client never receives a part of a piece. Returns false if the
  // connection must end.
  bool forwardReplies(int server, int client) {
    if (!waitForData(server)) return true;
    const std::string bytes = receive(server);
    const bool hasServerClosed = bytes.empty();
    unsentBytes_ += bytes;
    while (!takeDueCut()) {
      const size_t length = nextPieceLength();
      const bool isPieceIncomplete = unsentBytes_.size() < length;
      if (isPieceIncomplete) return !hasServerClosed;
      send(client, unsentBytes_.data(), length, MSG_NOSIGNAL);
      unsentBytes_.erase(0, length);
      ++passed_;
    }
    return false;
  }

  // Returns the length of the first piece in `unsentBytes_`: the key block, or a frame. A frame begins with two bytes,
  // which contain the length of its other bytes. If these two haven't arrived, returns 2, so that the proxy waits.
  size_t nextPieceLength() const {
    constexpr size_t kKeyBlockSize = 32, kLengthSize = 2;
    if (passed_ == 0) return kKeyBlockSize;
    if (unsentBytes_.size() < kLengthSize) return kLengthSize;
    const auto low = static_cast<uint8_t>(unsentBytes_[0]), high = static_cast<uint8_t>(unsentBytes_[1]);
    return kLengthSize + (size_t{low} | size_t{high} << 8);
  }

  const int listener_;
  uint16_t port_ = 0;
  std::atomic<int> serverPort_ = 0, cuts_ = 0, passed_ = 0, cutAfter_ = kNever;
  std::atomic<bool> losesReply_ = false;
  std::string unsentBytes_;  // bytes from the server that the client hasn't received yet
  std::jthread thread_;
};
