#pragma once

#include <cstdint>
#include <memory>

#include "Classes/NetWork/Locks.h"
#include "Classes/NetWork/Packet.h"

namespace Halvorn::Net {

// Length of the longest received body, in bytes. Sent bodies must be shorter than this.
inline constexpr uint16_t NM_MaxPackDataLen = 4096;

// Memory for packets. It is allocated once, so that messages need no allocations of their own. Any thread can use it.
//
// The packets lie one after another in a ring buffer. They can be released in any order, but the memory of a packet is
// only used again once all older packets are released, too. So each packet must be released soon: otherwise the pool
// fills up, and no more messages can be sent or received.
class CNetMemoryPool {
 public:
  // The type is a PoolType. The size is in bytes.
  CNetMemoryPool(uint16_t type, uint32_t size);

  // Returns a packet for a body of this length, or null if the pool is full. A pool counts as full if at most 8 KB are
  // free.
  _SNetPacket* ExtractFreePacket(uint16_t length);
  void ReleasUsedPacket(_SNetPacket* packet);

  uint32_t usedBytes() const;
  uint32_t usedPackets() const;

 private:
  _SNetPacket* packetAt(uint32_t offset) const { return reinterpret_cast<_SNetPacket*>(buffer_.get() + offset); }
  bool isWrapped() const { return wrapOffset_ != 0; }
  bool isEmpty() const { return !isWrapped() && oldestOffset_ == nextOffset_; }
  void freeOldestPackets();

  const uint16_t type_;
  const uint32_t size_;
  const std::unique_ptr<uint8_t[]> buffer_;

  // Offsets into the buffer. All packets in use lie between `oldestOffset_` and `nextOffset_`, where the next packet
  // will begin.
  //
  // If the next packet doesn't fit before the end of the buffer, it begins at offset 0. From then on, the older packets
  // lie between `oldestOffset_` and `wrapOffset_`, and the newer ones between 0 and `nextOffset_`. Once the older ones
  // are released, `wrapOffset_` is 0 again.
  uint32_t oldestOffset_ = 0;
  uint32_t nextOffset_ = 0;
  uint32_t wrapOffset_ = 0;

  uint32_t usedBytes_ = 0;
  uint32_t usedPackets_ = 0;
  mutable CLightLock lock_;
};

}  // namespace Halvorn::Net
