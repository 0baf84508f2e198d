#pragma once

#include <cstdint>

#include "Classes/Core/Exception.h"

namespace Halvorn::Net {

enum ENetError : int {
  NE_PeerClosed = 3,
  NE_FrameTooLong = 4,
  NE_NoSocket = 5,
  NE_SocketOption = 6,
  NE_SendFailed = 7,
  NE_ConnectFailed = 8,
  NE_ConnectGivenUp = 9,
  NE_NoKey = 10,
  NE_BodyTooLong = 11,
  NE_ReceiveFailed = 14,
};

// Whether a connection that ran has ended by itself. Any of these may come first when the server falls over.
constexpr bool isLoss(uint32_t code) {
  return code == NE_PeerClosed || code == NE_FrameTooLong || code == NE_SendFailed || code == NE_ReceiveFailed;
}

// Ends what the network thread is doing; never leaves the transport. The code is one of the above.
class NetException : public ExceptionOf<NetException, IOException> {
 public:
  using ExceptionOf::ExceptionOf;
  static constexpr const char* kName = "Net Exception";
};

}  // namespace Halvorn::Net
