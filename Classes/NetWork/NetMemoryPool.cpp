#include "Classes/NetWork/NetMemoryPool.h"

#include <new>

#include "Classes/Core/Assert.h"

namespace Halvorn::Net {
namespace {
constexpr uint32_t kReserve = 8192;
}

CNetMemoryPool::CNetMemoryPool(uint16_t type, uint32_t size)
    : type_(type), size_(size), base_(std::make_unique<uint8_t[]>(size)) {
  HALVORN_CHECK(size > NM_MaxPackDataLen, "PoolSize > NM_MaxPackDataLen");
}

_SNetPacket* CNetMemoryPool::ExtractFreePacket(uint16_t length) {
  HALVORN_CHECK(length < NM_MaxPackDataLen, "PacketSize<NM_MaxPackDataLen");
  const uint32_t slot = (length + sizeof(_SNetPacket) + 3) & ~3u;

  const CAutoLock guard(lock_);
  if (size_ - usedBytes_ <= kReserve) return nullptr;
  if (lapEnd_ == 0 && size_ - next_ < slot) {
    if (oldest_ == next_) {
      oldest_ = 0;  // nothing is in use
    } else {
      lapEnd_ = next_;
    }
    next_ = 0;
  }
  if (lapEnd_ != 0 && oldest_ - next_ < slot) return nullptr;

  auto* packet = new (at(next_)) _SNetPacket{};
  packet->bodyLength = length;
  packet->poolType = type_;
  packet->usedRef = 1;
  packet->slotSize = slot;
  next_ += slot;
  usedBytes_ += slot;
  ++usedPackets_;
  return packet;
}

void CNetMemoryPool::ReleasUsedPacket(_SNetPacket* packet) {
  const CAutoLock guard(lock_);
  if (!HALVORN_CHECK(packet->usedRef > 0, "Packet->UsedRef > 0")) return;
  if (!HALVORN_CHECK(packet->poolType == type_, "Packet->Type == _NetType")) return;
  if (--packet->usedRef > 0) return;
  usedBytes_ -= packet->slotSize;
  --usedPackets_;

  while (lapEnd_ != 0 || oldest_ != next_) {
    if (lapEnd_ != 0 && oldest_ == lapEnd_) {
      oldest_ = lapEnd_ = 0;
    } else if (at(oldest_)->usedRef > 0) {
      break;
    } else {
      oldest_ += at(oldest_)->slotSize;
    }
  }
}

uint32_t CNetMemoryPool::usedBytes() const {
  const CAutoLock guard(lock_);
  return usedBytes_;
}

uint32_t CNetMemoryPool::usedPackets() const {
  const CAutoLock guard(lock_);
  return usedPackets_;
}

}  // namespace Halvorn::Net
