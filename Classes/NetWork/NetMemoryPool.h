#pragma once

#include <cstdint>
#include <memory>

#include "Classes/NetWork/Locks.h"
#include "Classes/NetWork/Packet.h"

namespace Halvorn::Net {

// The body of a sent message is shorter than this, the body of a received one is at most as long.
inline constexpr uint16_t NM_MaxPackDataLen = 4096;

// Memory for packets, so that messages need no allocations. Any thread can use it.
//
// The packets lie one after another in a ring buffer. They can be released in any order, but the memory of a packet is
// only used again once all older packets are released, too. So a packet that isn't released soon stops the traffic.
class CNetMemoryPool {
 public:
  // The type is a PoolType. The size is in bytes.
  CNetMemoryPool(uint16_t type, uint32_t size);

  // Returns a packet whose body has the given length, or null if the pool is full. The last 8 KB always stay free.
  _SNetPacket* ExtractFreePacket(uint16_t length);
  void ReleasUsedPacket(_SNetPacket* packet);

  uint32_t usedBytes() const;
  uint32_t usedPackets() const;

 private:
  _SNetPacket* packetAt(uint32_t offset) const { return reinterpret_cast<_SNetPacket*>(buffer_.get() + offset); }
  bool isWrapped() const { return wrapOffset_ != 0; }

  const uint16_t type_;
  const uint32_t size_;
  const std::unique_ptr<uint8_t[]> buffer_;

  // Offsets into the buffer. The packets in use lie from `oldest_` to `next_`. If the newest ones begin at the start of
  // the buffer again, they lie from `oldest_` to `wrapOffset_` and from 0 to `next_`; otherwise `wrapOffset_` is 0.
  uint32_t oldest_ = 0;
  uint32_t next_ = 0;
  uint32_t wrapOffset_ = 0;

  uint32_t usedBytes_ = 0;
  uint32_t usedPackets_ = 0;
  mutable CLightLock lock_;
};

}  // namespace Halvorn::Net
