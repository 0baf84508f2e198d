#include "Classes/NetWork/BSDSocket.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

#include "Classes/Core/Logger.h"
#include "Classes/NetWork/NetException.h"

namespace Halvorn::Net {
namespace {

[[noreturn]] void connectFailed(const char* address, uint16_t port, int error) {
  Logger::LogError("[BSDSocket]Connect socket failed!{Ip=%s, Port=%d}[ret=%d],ErrorCode = %d", address, port, -1,
                   error);
  throw NetException("Connect Socket handle failed!", NE_ConnectFailed);
}

}  // namespace

void BSDSocket::Connect(const char* address, uint16_t port) {
  Close();
  sockaddr_in peer{};
  peer.sin_family = AF_INET;
  peer.sin_port = htons(port);
  if (inet_pton(AF_INET, address, &peer.sin_addr) != 1) connectFailed(address, port, EINVAL);

  handle_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (!Valid()) {
    Logger::LogError("BSDSocket::Create failed!");
    throw NetException("[BSDSocket]. Create socket failed!", NE_NoSocket);
  }
  Logger::LogInfo("BSDSocket::Create Success!");
  InitializeOpt();
  if (connect(handle_, reinterpret_cast<const sockaddr*>(&peer), sizeof peer) != 0 && errno != EINPROGRESS) {
    connectFailed(address, port, errno);
  }
}

void BSDSocket::FinishConnect(const char* address, uint16_t port) {
  int error = 0;
  socklen_t size = sizeof error;
  if (getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &size) != 0) error = errno;
  sockaddr_in peer;
  size = sizeof peer;
  if (!error && getpeername(handle_, reinterpret_cast<sockaddr*>(&peer), &size) != 0) error = ETIMEDOUT;
  if (error) connectFailed(address, port, error);
  Logger::LogInfo("[BSDSocket]Connect successfully{Ip=%s,Port=%d}", address, port);
}

void BSDSocket::InitializeOpt() {
  // Requests are small and wait for nothing. The buffers are the system's own: fixed ones make both sides stand still.
  const int on = 1;
  if (setsockopt(handle_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on) == 0) return;
  Logger::LogError("BSDSocket::InitializeOpt failed!");
  throw NetException("setsockopt error", NE_SocketOption);
}

size_t BSDSocket::Send(const uint8_t* data, size_t length) {
  for (;;) {
    const ssize_t sent = send(handle_, data, length, MSG_NOSIGNAL);
    if (sent > 0) return sent;
    if (sent < 0 && errno == EINTR) continue;
    if (sent < 0 && (errno == EAGAIN || errno == EWOULDBLOCK)) return 0;
    Logger::LogError("[BSDSocket]Send data failed![Bytes= %zd][Len= %zu][Count= %d]", sent, length, 0);
    throw NetException("[BSDSocket]. Send data failed!", NE_SendFailed);
  }
}

ssize_t BSDSocket::Recv(uint8_t* buffer, size_t size) {
  for (;;) {
    const ssize_t received = recv(handle_, buffer, size, 0);
    if (received >= 0 || errno != EINTR) return received;
  }
}

void BSDSocket::Close() {
  if (Valid()) close(handle_);
  handle_ = -1;
}

}  // namespace Halvorn::Net
