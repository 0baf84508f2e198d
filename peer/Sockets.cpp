#include "peer/Sockets.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <stdexcept>
#include <system_error>

namespace peer {
namespace {

using namespace std::chrono_literals;

constexpr auto kLongestWait = 250ms;
constexpr auto kPatienceAfterClosing = 5s;

bool wouldBlock() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

}  // namespace

Descriptor::~Descriptor() {
  if (number_ >= 0) ::close(number_);
}

void Connection::write(std::string piece, std::chrono::milliseconds pause) {
  if (closing_) return;
  const auto before = pieces_.empty() ? Clock::now() : pieces_.back().due;
  pieces_.push_back({std::move(piece), 0, before + pause});
}

void Connection::writeWithLast(std::string_view bytes) {
  if (pieces_.empty() || pieces_.back().written > 0) return write(std::string(bytes));
  if (!closing_) pieces_.back().bytes += bytes;
}

void Loop::listen(int port, MakeConnection make) {
  const std::string what = "port " + std::to_string(port);
  if (port < 1 || port > 65535) throw std::runtime_error(what + " does not exist");
  Descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  const int on = 1;
  setsockopt(socket.number(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  if (bind(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
      ::listen(socket.number(), SOMAXCONN) != 0) {
    if (errno == EADDRINUSE) throw std::runtime_error(what + " is taken by another program");
    throw std::system_error(errno, std::generic_category(), "cannot listen on " + what);
  }
  listeners_.push_back({std::move(socket), std::move(make)});
}

void Loop::run(const std::function<bool()>& goOn) {
  std::vector<pollfd> polled;
  for (;;) {
    auto wait = std::chrono::duration_cast<std::chrono::milliseconds>(kLongestWait);
    polled.clear();
    for (const Listener& listener : listeners_) {
      polled.push_back({listener.socket.number(), POLLIN, 0});
    }
    const auto now = Connection::Clock::now();
    for (const Open& open : open_) {
      short events = POLLIN;
      if (const auto& pieces = open.connection->pieces_; !pieces.empty()) {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(pieces.front().due - now);
        if (left > 0ms) {
          wait = std::min(wait, left);
        } else {
          events |= POLLOUT;
        }
      }
      polled.push_back({open.socket.number(), events, 0});
    }
    if (poll(polled.data(), polled.size(), static_cast<int>(wait.count())) < 0 && errno != EINTR) {
      throw std::system_error(errno, std::generic_category(), "poll");
    }
    // Before what has come is read: the machine may have slept meanwhile.
    if (!goOn()) return;

    for (size_t i = 0; i < open_.size(); ++i) {
      if (polled[listeners_.size() + i].revents) open_[i].over = !read(open_[i]);
    }
    for (size_t i = 0; i < listeners_.size(); ++i) {
      if (polled[i].revents) accept(listeners_[i]);
    }
    for (Open& open : open_) {
      open.over = open.over || !write(open);
    }
    std::erase_if(open_, [](const Open& open) { return open.over; });
  }
}

void Loop::accept(Listener& listener) {
  Descriptor socket(accept4(listener.socket.number(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
  if (socket.number() < 0) return;
  const int on = 1;
  setsockopt(socket.number(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  open_.push_back({std::move(socket), listener.make()});
  open_.back().connection->opened();
}

bool Loop::read(Open& open) {
  char buffer[65536];
  const ssize_t count = recv(open.socket.number(), buffer, sizeof buffer, 0);
  if (count < 0) return wouldBlock();
  if (count == 0) return false;
  Connection& connection = *open.connection;
  if (connection.closing_) return true;
  connection.unused_.append(buffer, count);
  connection.unused_.erase(0, connection.received(connection.unused_));
  return true;
}

bool Loop::write(Open& open) {
  Connection& connection = *open.connection;
  const auto now = Connection::Clock::now();
  while (!connection.pieces_.empty() && connection.pieces_.front().due <= now) {
    auto& piece = connection.pieces_.front();
    const ssize_t count = send(open.socket.number(), piece.bytes.data() + piece.written,
                               piece.bytes.size() - piece.written, MSG_NOSIGNAL);
    if (count < 0) return wouldBlock();
    piece.written += count;
    if (piece.written == piece.bytes.size()) connection.pieces_.pop_front();
  }
  if (connection.closing_ && connection.pieces_.empty() && connection.gone_ == Connection::Clock::time_point::max()) {
    // Only our half: closing it all with something unread would throw away what is still on its way to the other end.
    shutdown(open.socket.number(), SHUT_WR);
    connection.gone_ = now + kPatienceAfterClosing;
  }
  return now < connection.gone_;
}

}  // namespace peer
