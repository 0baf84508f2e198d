#include "peer/Sockets.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <span>
#include <stdexcept>
#include <system_error>

namespace peer {
namespace {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

// Returns whether the last socket call has failed for a temporary reason, so that it can be repeated later.
bool isTemporaryError() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

void enableOption(const Descriptor& socket, int level, int option) {
  const int isEnabled = 1;
  setsockopt(socket.number(), level, option, &isEnabled, sizeof isEnabled);
}

}  // namespace

// --- Descriptor ---

Descriptor::~Descriptor() {
  if (number_ != kNone) ::close(number_);
}

// --- Connection ---

void Connection::write(std::string piece, milliseconds pause) {
  if (isClosing_) return;
  const auto previousDue = pieces_.empty() ? Clock::now() : pieces_.back().due;
  pieces_.push_back({.bytes = std::move(piece), .sentBytes = 0, .due = previousDue + pause});
}

void Connection::appendToLastPiece(std::string_view bytes) {
  const bool canAppend = !pieces_.empty() && pieces_.back().sentBytes == 0;
  if (!canAppend) return write(std::string(bytes));
  if (!isClosing_) pieces_.back().bytes += bytes;
}

// --- Loop ---

void Loop::listen(int port, MakeConnection make) {
  const std::string name = "port " + std::to_string(port);
  if (port < 1 || port > 65535) throw std::runtime_error(name + " does not exist");

  Descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  enableOption(socket, SOL_SOCKET, SO_REUSEADDR);

  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  const bool isListening = bind(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
                           ::listen(socket.number(), SOMAXCONN) == 0;
  if (!isListening) {
    if (errno == EADDRINUSE) throw std::runtime_error(name + " is taken by another program");
    throw std::system_error(errno, std::generic_category(), "cannot listen on " + name);
  }
  listeners_.push_back({std::move(socket), std::move(make)});
}

void Loop::run(const std::function<bool()>& tick) {
  for (;;) {
    const std::vector<pollfd> events = waitForEvents();
    const std::span listenerEvents = std::span(events).first(listeners_.size());
    const std::span connectionEvents = std::span(events).subspan(listeners_.size());

    // If the machine has slept during the wait, `tick` closes all connections. It is called before received bytes are
    // handled, so that requests from the time before the sleep have no effect.
    if (!tick()) return;

    for (size_t i = 0; i < connections_.size(); ++i) {
      const bool hasEvent = connectionEvents[i].revents != 0;
      if (hasEvent) connections_[i].hasEnded = !receive(connections_[i]);
    }

    // New connections have no entries in `connectionEvents`, so they are accepted after the loop above.
    for (size_t i = 0; i < listeners_.size(); ++i) {
      const bool hasEvent = listenerEvents[i].revents != 0;
      if (hasEvent) accept(listeners_[i]);
    }

    for (OpenConnection& client : connections_) {
      if (client.hasEnded) continue;
      client.hasEnded = !sendDuePieces(client);
      finishClosing(client);
    }
    std::erase_if(connections_, [](const OpenConnection& client) { return client.hasEnded; });
  }
}

// Waits until a socket is ready, the next piece is due, or a quarter of a second has passed. Returns the events of all
// listeners and then of all connections.
std::vector<pollfd> Loop::waitForEvents() const {
  constexpr milliseconds kLongestWait = 250ms;

  std::vector<pollfd> polled;
  for (const Listener& listener : listeners_) {
    polled.push_back({.fd = listener.socket.number(), .events = POLLIN, .revents = 0});
  }

  milliseconds wait = kLongestWait;
  const auto now = Connection::Clock::now();
  for (const OpenConnection& client : connections_) {
    const auto& pieces = client.connection->pieces_;
    const milliseconds timeUntilNextPiece =
        pieces.empty() ? kLongestWait : std::chrono::ceil<milliseconds>(pieces.front().due - now);
    const bool isPieceDue = timeUntilNextPiece <= 0ms;
    if (!isPieceDue) wait = std::min(wait, timeUntilNextPiece);

    // Most sockets can send at any time. So with POLLOUT, poll() would return at once even if there is nothing to send.
    const short events = isPieceDue ? POLLIN | POLLOUT : POLLIN;
    polled.push_back({.fd = client.socket.number(), .events = events, .revents = 0});
  }

  const bool hasFailed = poll(polled.data(), polled.size(), static_cast<int>(wait.count())) < 0;
  if (hasFailed && errno != EINTR) throw std::system_error(errno, std::generic_category(), "poll");
  return polled;
}

void Loop::accept(Listener& listener) {
  Descriptor socket(accept4(listener.socket.number(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
  if (socket.number() < 0) return;
  enableOption(socket, IPPROTO_TCP, TCP_NODELAY);  // small pieces are sent immediately
  connections_.push_back({std::move(socket), listener.make()});
  connections_.back().connection->opened();
}

// Passes newly received bytes to the connection. Returns false if the client has ended the connection.
bool Loop::receive(OpenConnection& client) {
  char buffer[65536];
  const ssize_t count = recv(client.socket.number(), buffer, sizeof buffer, 0);
  if (count < 0) return isTemporaryError();
  if (count == 0) return false;

  Connection& connection = *client.connection;
  if (connection.isClosing_) return true;
  connection.unhandledBytes_.append(buffer, static_cast<size_t>(count));
  const size_t handledBytes = connection.received(connection.unhandledBytes_);
  connection.unhandledBytes_.erase(0, handledBytes);
  return true;
}

// Sends all pieces that are due. Returns false if the client has ended the connection.
bool Loop::sendDuePieces(OpenConnection& client) {
  Connection& connection = *client.connection;
  const auto now = Connection::Clock::now();
  while (!connection.pieces_.empty() && connection.pieces_.front().due <= now) {
    Connection::Piece& piece = connection.pieces_.front();
    const std::string_view unsentBytes = std::string_view(piece.bytes).substr(piece.sentBytes);
    const ssize_t count = send(client.socket.number(), unsentBytes.data(), unsentBytes.size(), MSG_NOSIGNAL);
    if (count < 0) return isTemporaryError();
    piece.sentBytes += static_cast<size_t>(count);
    if (piece.sentBytes == piece.bytes.size()) connection.pieces_.pop_front();
  }
  return true;
}

// Ends a connection that is closing, as soon as all pieces are sent and the client has had some seconds to receive
// them.
void Loop::finishClosing(OpenConnection& client) {
  constexpr auto kTimeForClient = 5s;
  Connection& connection = *client.connection;
  const bool isEverythingSent = connection.isClosing_ && connection.pieces_.empty();
  if (!isEverythingSent) return;

  if (!connection.endTime_) {
    // Only closes the sending direction. Closing the whole socket while received bytes are unread would reset the
    // connection, and the client could lose the last pieces.
    shutdown(client.socket.number(), SHUT_WR);
    connection.endTime_ = Connection::Clock::now() + kTimeForClient;
  }
  if (Connection::Clock::now() >= *connection.endTime_) client.hasEnded = true;
}

}  // namespace peer
