#pragma once

#include <cstdint>

#include "Classes/Core/Exception.h"

namespace Halvorn::Net {

// Reasons why a connection ended or couldn't be made. The numbers appear in the log.
enum ENetError : int {
  NE_PeerClosed = 3,
  NE_FrameTooLong = 4,
  NE_NoSocket = 5,
  NE_SocketOption = 6,
  NE_SendFailed = 7,
  NE_ConnectFailed = 8,   // one attempt to connect
  NE_ConnectGivenUp = 9,  // all attempts to connect
  NE_NoKey = 10,          // the server sent no complete key block
  NE_BodyTooLong = 11,    // of a packet to be sent
  NE_ReceiveFailed = 14,
};

// Returns whether the error has ended a connection that was in use. A failing server can cause any of these errors.
constexpr bool isConnectionLoss(uint32_t code) {
  return code == NE_PeerClosed || code == NE_FrameTooLong || code == NE_SendFailed || code == NE_ReceiveFailed;
}

// Ends the current step of the network thread. Its code is an ENetError. NetTcpUnit catches it, so it never leaves the
// transport.
class NetException : public ExceptionOf<NetException, IOException> {
 public:
  using ExceptionOf::ExceptionOf;
  static constexpr const char* kName = "Net Exception";
};

}  // namespace Halvorn::Net
