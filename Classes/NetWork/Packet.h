#pragma once

#include <cstdint>

namespace Halvorn::Net {

// One message on its way through the client. It lives in a slot of a packet pool; its body follows it there.
struct _SNetPacket {
  uint8_t subId;
  uint8_t mainId;
  uint16_t bodyLength;
  uint16_t poolType;  // 1 receive, 2 send
  int16_t usedRef;    // the slot is in use while this is above 0
  uint32_t slotSize;
  uint32_t cursor;  // bytes of the body written so far
  uint32_t reserved;

  uint8_t* body() { return reinterpret_cast<uint8_t*>(this + 1); }
  const uint8_t* body() const { return reinterpret_cast<const uint8_t*>(this + 1); }
};
static_assert(sizeof(_SNetPacket) == 20);

}  // namespace Halvorn::Net
