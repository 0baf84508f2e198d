#pragma once

#include <poll.h>

#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace peer {

// Owns a file descriptor, and closes it when the object is destroyed.
class Descriptor {
 public:
  explicit Descriptor(int number) : number_(number) {}
  Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, kNone)) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    std::swap(number_, other.number_);
    return *this;
  }
  ~Descriptor();

  int number() const { return number_; }

 private:
  static constexpr int kNone = -1;

  int number_;
};

// A client's connection. It queues the bytes to be sent, and the derived class handles the received ones.
class Connection {
 public:
  virtual ~Connection() = default;

  // Called once, when the client has connected.
  virtual void opened() {}
  // Handles received bytes, and returns how many of them it has handled. The others are passed again as soon as more
  // bytes have arrived.
  virtual size_t received(std::string_view bytes) = 0;

  // Queues bytes as a piece that is sent separately, so that the client receives it by itself. `pause` is the time
  // between the piece before it and this one. If no piece is queued, the time begins now.
  void write(std::string piece, std::chrono::milliseconds pause = {});
  // Appends bytes to the last queued piece. Queues a new piece if there is none, or if a part of it was sent already.
  void writeWithLast(std::string_view bytes);
  // Ends the connection after all queued pieces are sent. From now on, received bytes are ignored.
  void close() { isClosing_ = true; }
  bool isClosing() const { return isClosing_; }

 private:
  friend class Loop;

  using Clock = std::chrono::steady_clock;

  struct Piece {
    std::string bytes;
    size_t sentBytes;
    Clock::time_point due;  // earliest time to send it
  };

  std::string unhandledBytes_;  // received
  std::deque<Piece> pieces_;
  bool isClosing_ = false;
  // Set after close(), once all pieces are sent. The client can close its side until this time. Then the connection
  // ends in any case.
  std::optional<Clock::time_point> endTime_;
};

// Serves all connections of the program in one thread.
class Loop {
 public:
  using MakeConnection = std::function<std::unique_ptr<Connection>()>;

  // Accepts connections on this port of 127.0.0.1. Throws, with a text for the user, if the port isn't available.
  void listen(int port, MakeConnection make);
  // Handles all connections. Calls `tick` several times a second, always before it handles received bytes. Returns as
  // soon as `tick` returns false.
  void run(const std::function<bool()>& tick);

 private:
  struct Listener {
    Descriptor socket;
    MakeConnection make;
  };
  struct OpenConnection {
    Descriptor socket;
    std::unique_ptr<Connection> connection;
    bool hasEnded = false;
  };

  std::vector<pollfd> waitForEvents() const;
  void accept(Listener& listener);
  static bool receive(OpenConnection& open);
  static bool sendDuePieces(OpenConnection& open);
  static void finishClosing(OpenConnection& open);

  std::vector<Listener> listeners_;
  std::vector<OpenConnection> connections_;
};

}  // namespace peer
