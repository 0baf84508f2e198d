#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <string_view>
#include <type_traits>

#include "Classes/NetWork/Packet.h"

namespace Halvorn::GameNet {

// How the player waits for the reply to a request. A refusal ends the wait, too, and so do twelve seconds without a
// reply.
enum class Wait {
  // The player goes on playing. For reports, and for requests in the background.
  None,
  // Touches are blocked until the reply arrives. After a second, a spinner appears.
  SpinnerAfterSecond,
  // Touches are blocked until the reply arrives, and the spinner appears at once.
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

  // Appends a text field of `width` bytes. A text that is too long is cut at a character boundary. Zeros fill the rest
  // of the field, which is at least its last byte.
  Request& Text(std::string_view text, size_t width);

  // Appends a struct that has the same layout as in the message.
  template <class T>
  Request& Record(const T& record) {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) == 1, "wire records are packed");
    return Bytes(&record, sizeof record);
  }

  // Sets a function that is called if the request was sent, but gets no reply: the server refuses it or replies to a
  // later request, or the connection is lost.
  Request& IfNoReply(std::function<void()> callback);

  // Sends the request. Returns false, and doesn't make the player wait, if
  // - the fields don't fill the body exactly,
  // - there is no packet for the request, because its body is too long or too many packets are queued, or
  // - the reply to the same request is being handled at the moment. So a screen can request its data whenever it opens,
  //   even if a reply with this data has opened it.
  //
  // Without a connection, Send returns true. If a connection is being made, it will transmit the request. Otherwise the
  // request is lost.
  //
  // The context is a value that the reply's handler needs, but that the reply doesn't repeat. The handler gets it from
  // findRequestContext(). It is kept until the reply, a refusal or the loss of the connection.
  bool Send(Wait wait = Wait::None, std::any context = {});

 private:
  Net::_SNetPacket* packet_;  // null if none was available
  std::function<void()> onNoReply_;
};

// Request context of a screen that updates its own data. The reply then opens no screen, because the player may have
// closed this one in the meantime.
struct ScreenRefresh {};

}  // namespace Halvorn::GameNet
