#pragma once

#include <any>
#include <cstdint>
#include <cstring>
#include <functional>
#include <string_view>
#include <type_traits>

#include "Classes/NetWork/Packet.h"

namespace Halvorn::GameNet {

// What the player sees between the request and its reply.
enum class Wait {
  None,                // nothing: a report, or a request in the background
  SpinnerAfterSecond,  // touches are blocked; the spinner shows after a second
  SpinnerAtOnce,       // the spinner shows at once
};

// What a request is about with which a screen renews what it shows. Its answer opens nothing: the player may have
// closed the screen since.
struct ScreenRefresh {};

// One request, in one statement:
//
//   bool Send_NET_GS_BATTLE_FLAG(uint8_t flags) { return Request(8, 12, 1).U8(flags).Send(Wait::SpinnerAfterSecond); }
//
// The body length is that of the protocol, and the fields must fill it exactly. When no packet can be had (the body is
// too long, or the pool is full) every step does nothing and Send answers false; the wait state is then left alone. So
// it is with what is being answered in this moment: screens that open with an answer need not know it when they ask.
// Without a connection Send answers true: the request goes with the one that is being made, and else it is lost.
class Request {
 public:
  Request(uint8_t mainId, uint8_t subId, uint16_t bodyLength = 0);
  ~Request();  // gives back a packet that was not sent
  Request(const Request&) = delete;
  Request& operator=(const Request&) = delete;

  Request& U8(uint8_t value) { return Bytes(&value, sizeof value); }
  Request& U16(uint16_t value) { return Bytes(&value, sizeof value); }
  Request& U32(uint32_t value) { return Bytes(&value, sizeof value); }
  Request& U64(uint64_t value) { return Bytes(&value, sizeof value); }
  Request& I32(int32_t value) { return Bytes(&value, sizeof value); }

  // A fixed char array of `width` bytes: cut at a character boundary, padded with zeros, the last byte always zero.
  Request& Text(std::string_view text, size_t width);

  // A packed wire record.
  template <class T>
  Request& Record(const T& record) {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) == 1, "wire records are packed");
    return Bytes(&record, sizeof record);
  }
  Request& Bytes(const void* data, size_t size);

  // What happens when no answer will come: the servers refuse it, or answer a later one, or the connection is lost.
  Request& IfNoReply(std::function<void()> then);

  // The answer's handler can get `about` by findRequestContext(), since answers seldom repeat what they are about. It
  // is gone with the answer, with a refusal, and with the connection.
  bool Send(Wait wait = Wait::None, std::any about = {});

 private:
  Net::_SNetPacket* packet_;
  std::function<void()> unanswered_;
};

}  // namespace Halvorn::GameNet
