#pragma once

#include <atomic>
#include <thread>
#include <utility>

#include "tests/network/Server.h"

// Stands between the client and a server on this machine, and cuts the connection where a test wants it.
class Proxy {
 public:
  explicit Proxy(int server) : server_(server), thread_([this] { run(); }) {}
  ~Proxy() {
    quit_ = true;
    thread_.join();
  }

  uint16_t port() const { return listener_.port(); }
  // Once that many more bytes have come from the server; with 0, its next word is lost.
  void cutAfter(int bytes) { left_ = bytes; }
  bool hasCut() const { return left_ == kNever; }

 private:
  static constexpr int kNever = -1;

  class Listener {
   public:
    Listener() : socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)) {
      sockaddr_in address = local(0);
      EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
      EXPECT_EQ(listen(socket_, 8), 0);
      socklen_t size = sizeof address;
      getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
      port_ = ntohs(address.sin_port);
    }
    ~Listener() { close(socket_); }
    int handle() const { return socket_; }
    uint16_t port() const { return port_; }

   private:
    int socket_;
    uint16_t port_ = 0;
  };

  static sockaddr_in local(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
  }

  void hangUp() {
    for (int& end : ends_) {
      if (end >= 0) close(std::exchange(end, -1));
    }
  }

  void welcome() {
    const int client = accept4(listener_.handle(), nullptr, nullptr, SOCK_CLOEXEC);
    if (client < 0) return;
    hangUp();  // the client has one connection at a time
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address = local(server_);
    if (connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) {
      ends_[0] = client;
      ends_[1] = server;
    } else {
      close(client);
      close(server);
    }
  }

  // False when the connection ends.
  bool pass(int from) {
    char bytes[4096];
    ssize_t count = recv(ends_[from], bytes, sizeof bytes, 0);
    if (count <= 0) return false;
    const int left = left_;
    const bool isCut = from == 1 && left != kNever && count >= left;
    if (isCut) count = left;
    if (send(ends_[1 - from], bytes, static_cast<size_t>(count), MSG_NOSIGNAL) != count) return false;
    if (from == 1 && left != kNever) left_ = isCut ? kNever : left - static_cast<int>(count);
    return !isCut;
  }

  void run() {
    constexpr int kGlance = 20;  // milliseconds
    while (!quit_) {
      pollfd watched[] = {{ends_[0], POLLIN, 0}, {ends_[1], POLLIN, 0}, {listener_.handle(), POLLIN, 0}};
      poll(watched, 3, kGlance);
      if ((watched[0].revents && !pass(0)) || (watched[1].revents && !pass(1))) {
        hangUp();
      } else if (watched[2].revents) {
        welcome();
      }
    }
    hangUp();
  }

  const int server_;
  Listener listener_;
  int ends_[2] = {-1, -1};  // the client's and the server's
  std::atomic<int> left_ = kNever;
  std::atomic<bool> quit_ = false;
  std::thread thread_;  // last: it uses the others
};
