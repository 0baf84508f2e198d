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

// Logs and throws the error of a failed attempt to connect. `error` is the system's error number.
[[noreturn]] void throwConnectFailed(const char* address, uint16_t port, int error) {
  Logger::LogError("[BSDSocket]Connect socket failed!{Ip=%s, Port=%d}[ret=-1],ErrorCode = %d", address, port, error);
  throw NetException("Connect Socket handle failed!", NE_ConnectFailed);
}

}  // namespace

void BSDSocket::Connect(const char* address, uint16_t port) {
  Close();
  sockaddr_in peer{};
  peer.sin_family = AF_INET;
  peer.sin_port = htons(port);
  const bool isValidAddress = inet_pton(AF_INET, address, &peer.sin_addr) == 1;
  if (!isValidAddress) throwConnectFailed(address, port, EINVAL);

  handle_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (!Valid()) {
    Logger::LogError("BSDSocket::Create failed!");
    throw NetException("[BSDSocket]. Create socket failed!", NE_NoSocket);
  }
  Logger::LogInfo("BSDSocket::Create Success!");
  InitializeOpt();

  const int result = connect(handle_, reinterpret_cast<const sockaddr*>(&peer), sizeof peer);
  const bool hasFailed = result != 0 && errno != EINPROGRESS;  // EINPROGRESS means that the attempt has begun
  if (hasFailed) throwConnectFailed(address, port, errno);
}

void BSDSocket::RequireConnected(const char* address, uint16_t port) {
  int error = 0;
  socklen_t errorSize = sizeof error;
  if (getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &errorSize) != 0) error = errno;
  if (error) throwConnectFailed(address, port, error);

  // If the attempt hasn't ended yet, there is no error, but the socket has no peer either.
  sockaddr_in peer;
  socklen_t peerSize = sizeof peer;
  const bool hasPeer = getpeername(handle_, reinterpret_cast<sockaddr*>(&peer), &peerSize) == 0;
  if (!hasPeer) throwConnectFailed(address, port, ETIMEDOUT);
  Logger::LogInfo("[BSDSocket]Connect successfully{Ip=%s,Port=%d}", address, port);
}

// Makes the system send each request at once, instead of collecting small ones. Doesn't set the sizes of the socket's
// buffers: with fixed sizes, both sides often have to wait when they exchange much data.
void BSDSocket::InitializeOpt() {
  const int isEnabled = 1;
  if (setsockopt(handle_, IPPROTO_TCP, TCP_NODELAY, &isEnabled, sizeof isEnabled) == 0) return;
  Logger::LogError("BSDSocket::InitializeOpt failed!");
  throw NetException("setsockopt error", NE_SocketOption);
}

size_t BSDSocket::Send(const uint8_t* data, size_t length) {
  for (;;) {
    const ssize_t sent = send(handle_, data, length, MSG_NOSIGNAL);
    if (sent > 0) return sent;

    const int error = sent < 0 ? errno : 0;
    if (error == EINTR) continue;
    if (error == EAGAIN || error == EWOULDBLOCK) return 0;
    Logger::LogError("[BSDSocket]Send data failed![Bytes= %zd][Len= %zu][Count= 0]", sent, length);
    throw NetException("[BSDSocket]. Send data failed!", NE_SendFailed);
  }
}

ssize_t BSDSocket::Recv(uint8_t* buffer, size_t size) {
  for (;;) {
    const ssize_t received = recv(handle_, buffer, size, 0);
    const bool wasInterrupted = received < 0 && errno == EINTR;
    if (!wasInterrupted) return received;
  }
}

void BSDSocket::Close() {
  if (Valid()) close(handle_);
  handle_ = -1;
}

}  // namespace Halvorn::Net
