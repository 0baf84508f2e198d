#pragma once

#include <cstdint>

namespace Halvorn::Net {

// The CNetMemoryPool that a packet belongs to.
enum PoolType : uint16_t { ReceivePool = 1, SendPool = 2 };

// Header of a message in the client's memory. The message's body follows the header directly. Both lie in a
// CNetMemoryPool.
struct _SNetPacket {
  uint8_t subId;
  uint8_t mainId;
  uint16_t bodyLength;
  uint16_t poolType;       // a PoolType
  int16_t usedRef;         // number of users; 0 if released
  uint32_t slotSize;       // bytes, with header and body
  uint32_t writePosition;  // offset of the next field
  uint32_t reserved;       // not used

  uint8_t* body() { return reinterpret_cast<uint8_t*>(this + 1); }
  const uint8_t* body() const { return reinterpret_cast<const uint8_t*>(this + 1); }
};
static_assert(sizeof(_SNetPacket) == 20);

}  // namespace Halvorn::Net
