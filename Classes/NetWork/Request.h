#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <string_view>
#include <type_traits>

#include "Classes/NetWork/Packet.h"

namespace Halvorn::GameNet {

// Kind of the player's wait for the reply to a request. The wait also ends if the server refuses the request, and after
// twelve seconds without a reply.
enum class Wait {
  // The player doesn't wait, but can continue to play. For messages without a reply, and for requests in the
  // background.
  None,
  // Touches are blocked. After a second, a spinner appears.
  SpinnerAfterSecond,
  // Touches are blocked, and the spinner appears at once.
  SpinnerAtOnce,
};

// A message to the server. One statement builds and sends it:
//
//   Request(8, 12, 1).U8(flags).Send(Wait::SpinnerAfterSecond);
//
// The arguments are the main id, the sub id and the length of the body in bytes. The fields that follow must fill the
// body exactly.
class Request {
 public:
  Request(uint8_t mainId, uint8_t subId, uint16_t bodyLength = 0);
  ~Request();
  Request(const Request&) = delete;
  Request& operator=(const Request&) = delete;

  // Each of these functions appends a field to the body.
  Request& U8(uint8_t value) { return Bytes(&value, sizeof value); }
  Request& U16(uint16_t value) { return Bytes(&value, sizeof value); }
  Request& U32(uint32_t value) { return Bytes(&value, sizeof value); }
  Request& U64(uint64_t value) { return Bytes(&value, sizeof value); }
  Request& I32(int32_t value) { return Bytes(&value, sizeof value); }
  Request& Bytes(const void* data, size_t size);

  // Appends a text field of `width` bytes. The text is followed by at least one zero. If it is too long, it is cut at a
  // character boundary.
  Request& Text(std::string_view text, size_t width);

  // Appends a struct that has the same layout as in the message.
  template <class T>
  Request& Record(const T& record) {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) == 1, "wire records are packed");
    return Bytes(&record, sizeof record);
  }

  // Sets a function that is called once it is certain that the sent request gets no reply, because
  // - the server has refused it,
  // - the server has replied to a later request, or
  // - the connection was closed or lost.
  Request& IfNoReply(std::function<void()> callback);

  // Queues the request for sending, and begins this kind of wait. Returns false, and does neither, if
  // - the fields don't fill the body exactly,
  // - the body is too long, or too many packets are queued, or
  // - the handler of the reply to the same request is running. For example, a screen requests its data when it opens.
  //   If the handler of this data opens the screen, the second request is unnecessary.
  //
  // Send also returns true if there is no connection. If the client is already connecting, the request is sent once the
  // connection is made. Otherwise the request is lost.
  //
  // The context is a value that the reply's handler needs, but that the reply doesn't repeat. The handler gets it from
  // findRequestContext(). The context is lost if the server refuses the request, or if the connection is lost.
  bool Send(Wait wait = Wait::None, std::any context = {});

 private:
  Net::_SNetPacket* packet_;  // null if unavailable or sent
  std::function<void()> onNoReply_;
};

// Request context of an open screen that requests new data for itself. The reply to such a request doesn't open the
// screen, because the player may have closed it in the meantime.
struct ScreenRefresh {};

}  // namespace Halvorn::GameNet
