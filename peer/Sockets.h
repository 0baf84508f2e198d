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
  // Handles received bytes, and returns how many of them it has handled. The next call gets the others again, together
  // with new bytes.
  virtual size_t received(std::string_view bytes) = 0;

  // Queues bytes as a piece that is sent separately, so that the client can receive it alone. `pause` is the time
  // between the previous piece in the queue and this one, or between now and this one if the queue is empty.
  void write(std::string piece, std::chrono::milliseconds pause = {});
  // Appends bytes to the last queued piece, so that the client receives both together. If there is no such piece, or a
  // part of it was sent already, queues a new piece.
  void appendToLastPiece(std::string_view bytes);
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
  // Time at which the connection ends even if the client hasn't closed its side. Set when the connection is closing and
  // has sent all pieces.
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
  static bool receive(OpenConnection& client);
  static bool sendDuePieces(OpenConnection& client);
  static void finishClosing(OpenConnection& client);

  std::vector<Listener> listeners_;
  std::vector<OpenConnection> connections_;
};

}  // namespace peer
