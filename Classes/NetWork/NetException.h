#pragma once

#include <cstdint>

#include "Classes/Core/Exception.h"

namespace Halvorn::Net {

// Reasons why a connection ended or couldn't be made. The numbers appear in the log.
enum ENetError : int {
  NE_PeerClosed = 3,
  NE_FrameTooLong = 4,  // a received frame is too long
  NE_NoSocket = 5,
  NE_SocketOption = 6,
  NE_SendFailed = 7,
  NE_ConnectFailed = 8,   // one failed attempt
  NE_ConnectGivenUp = 9,  // all attempts have failed
  NE_NoKey = 10,          // no complete key block arrived
  NE_BodyTooLong = 11,    // the body of a sent packet is too long
  NE_ReceiveFailed = 14,
};

// Returns whether the error means that an established connection was lost. When a server breaks down, any of these four
// errors can be the first one that the client notices.
constexpr bool isConnectionLoss(uint32_t code) {
  return code == NE_PeerClosed || code == NE_FrameTooLong || code == NE_SendFailed || code == NE_ReceiveFailed;
}

// Exception for a connection that fails. Its code is an ENetError. NetTcpUnit::Dispatch catches it, so it never reaches
// the main thread.
class NetException : public ExceptionOf<NetException, IOException> {
 public:
  using ExceptionOf::ExceptionOf;
  static constexpr const char* kName = "Net Exception";
};

}  // namespace Halvorn::Net
