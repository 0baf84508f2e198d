#pragma once

#include <cstdint>

namespace Halvorn::Net {

// The CNetMemoryPool to which a packet belongs.
enum PoolType : uint16_t { ReceivePool = 1, SendPool = 2 };

// A message inside the client. It lies in a slot of a CNetMemoryPool, and its body follows it there.
struct _SNetPacket {
  uint8_t subId;
  uint8_t mainId;
  uint16_t bodyLength;
  uint16_t poolType;  // a PoolType
  int16_t usedRef;    // number of users; the slot is free at 0
  uint32_t slotSize;  // in bytes, with this header
  uint32_t cursor;    // bytes of the body that a Request has written
  uint32_t reserved;

  uint8_t* body() { return reinterpret_cast<uint8_t*>(this + 1); }
  const uint8_t* body() const { return reinterpret_cast<const uint8_t*>(this + 1); }
};
static_assert(sizeof(_SNetPacket) == 20);

}  // namespace Halvorn::Net
