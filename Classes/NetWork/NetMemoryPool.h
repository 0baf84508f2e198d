#pragma once

#include <cstdint>
#include <memory>

#include "Classes/NetWork/Locks.h"
#include "Classes/NetWork/Packet.h"

namespace Halvorn::Net {

inline constexpr uint16_t NM_MaxPackDataLen = 4096;  // the body of a sent message is shorter than this

// A ring of memory that packets live in, so that no message allocates any. Packets may come back in any order, but
// the ring passes the oldest one only after its return: whoever keeps a packet for long stops the traffic.
class CNetMemoryPool {
 public:
  CNetMemoryPool(uint16_t type, uint32_t size);

  // None when the ring is full. The last 8 KB stay free.
  _SNetPacket* ExtractFreePacket(uint16_t length);
  void ReleasUsedPacket(_SNetPacket* packet);

  uint32_t usedBytes() const;
  uint32_t usedPackets() const;

 private:
  _SNetPacket* at(uint32_t offset) const { return reinterpret_cast<_SNetPacket*>(base_.get() + offset); }

  const uint16_t type_;
  const uint32_t size_;
  const std::unique_ptr<uint8_t[]> base_;
  uint32_t oldest_ = 0;  // offset of the oldest packet that has not come back
  uint32_t next_ = 0;    // where the next one starts
  uint32_t lapEnd_ = 0;  // where the packets before `next_`'s lap ended, while `oldest_` is still among them
  uint32_t usedBytes_ = 0, usedPackets_ = 0;
  mutable CLightLock lock_;
};

}  // namespace Halvorn::Net
