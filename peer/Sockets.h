#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace peer {

// An open descriptor, closed with its owner.
class Descriptor {
 public:
  explicit Descriptor(int number) : number_(number) {}
  Descriptor(Descriptor&& other) noexcept : number_(other.number_) { other.number_ = -1; }
  Descriptor& operator=(Descriptor&& other) noexcept { return std::swap(number_, other.number_), *this; }
  ~Descriptor();

  int number() const { return number_; }

 private:
  int number_;
};

// One connection as a stream of bytes. What the bytes mean is the business of the derived class.
class Connection {
 public:
  virtual ~Connection() = default;

  virtual void opened() {}
  // Uses up what it can of the bytes that have come and not been used yet; returns how many it used.
  virtual size_t received(std::string_view bytes) = 0;

  // Every piece goes out in a write of its own, `pause` after the one before it.
  void write(std::string piece, std::chrono::milliseconds pause = {});
  // Adds to the last piece, if that has not begun to go out.
  void writeWithLast(std::string_view bytes);
  // Ends the connection once all pieces are out. What comes in meanwhile is ignored.
  void close() { closing_ = true; }
  bool isClosing() const { return closing_; }

 private:
  friend class Loop;
  using Clock = std::chrono::steady_clock;
  struct Piece {
    std::string bytes;
    size_t written;
    Clock::time_point due;
  };

  std::string unused_;
  std::deque<Piece> pieces_;
  bool closing_ = false;
  Clock::time_point gone_ =
      Clock::time_point::max();  // when a closing connection is dropped, whatever the other end does
};

// Serves all connections of the program from one thread.
class Loop {
 public:
  using MakeConnection = std::function<std::unique_ptr<Connection>()>;

  // Listens on 127.0.0.1. Throws with a text for the user when the port cannot be had.
  void listen(int port, MakeConnection make);
  // Asks `goOn` ahead of all that comes, and returns soon after it has become false.
  void run(const std::function<bool()>& goOn);

 private:
  struct Listener {
    Descriptor socket;
    MakeConnection make;
  };
  struct Open {
    Descriptor socket;
    std::unique_ptr<Connection> connection;
    bool over = false;
  };

  void accept(Listener& listener);
  // Both tell whether the connection lives on.
  static bool read(Open& open);
  static bool write(Open& open);

  std::vector<Listener> listeners_;
  std::vector<Open> open_;
};

}  // namespace peer
