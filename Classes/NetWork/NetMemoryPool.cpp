#include "Classes/NetWork/NetMemoryPool.h"

#include <new>

#include "Classes/Core/Assert.h"

namespace Halvorn::Net {
namespace {

// A pool counts as full if at most this number of bytes is free.
constexpr uint32_t kReservedBytes = 8192;

// Returns the size of a packet with its header and body, rounded up to a multiple of four bytes.
uint32_t slotSizeFor(uint16_t bodyLength) { return (sizeof(_SNetPacket) + bodyLength + 3) & ~3u; }

}  // namespace

CNetMemoryPool::CNetMemoryPool(uint16_t type, uint32_t size)
    : type_(type), size_(size), buffer_(std::make_unique<uint8_t[]>(size)) {
  HALVORN_CHECK(size > NM_MaxPackDataLen, "PoolSize > NM_MaxPackDataLen");
}

_SNetPacket* CNetMemoryPool::ExtractFreePacket(uint16_t length) {
  // A failed check is only logged: received bodies can have the maximal length, and need a packet, too.
  HALVORN_CHECK(length < NM_MaxPackDataLen, "PacketSize<NM_MaxPackDataLen");
  const uint32_t slotSize = slotSizeFor(length);

  const CAutoLock guard(lock_);
  if (size_ - usedBytes_ <= kReservedBytes) return nullptr;

  const uint32_t bytesBeforeEnd = size_ - nextOffset_;
  const bool mustWrap = !isWrapped() && bytesBeforeEnd < slotSize;
  if (mustWrap) {
    // The packet will begin at offset 0.
    if (isEmpty()) {
      oldestOffset_ = 0;
    } else {
      wrapOffset_ = nextOffset_;
    }
    nextOffset_ = 0;
  }
  const bool wouldOverlapOldest = isWrapped() && oldestOffset_ - nextOffset_ < slotSize;
  if (wouldOverlapOldest) return nullptr;

  auto* packet = new (packetAt(nextOffset_)) _SNetPacket{};
  packet->bodyLength = length;
  packet->poolType = type_;
  packet->usedRef = 1;
  packet->slotSize = slotSize;

  nextOffset_ += slotSize;
  usedBytes_ += slotSize;
  ++usedPackets_;
  return packet;
}

void CNetMemoryPool::ReleasUsedPacket(_SNetPacket* packet) {
  const CAutoLock guard(lock_);
  if (!HALVORN_CHECK(packet->usedRef > 0, "Packet->UsedRef > 0")) return;
  if (!HALVORN_CHECK(packet->poolType == type_, "Packet->Type == _NetType")) return;

  --packet->usedRef;
  if (packet->usedRef > 0) return;
  usedBytes_ -= packet->slotSize;
  --usedPackets_;

  freeOldestPackets();
}

// Frees the memory of the oldest packets, up to the first one that is still in use. The caller must have the lock.
void CNetMemoryPool::freeOldestPackets() {
  while (!isEmpty()) {
    const _SNetPacket* oldestPacket = packetAt(oldestOffset_);
    if (oldestPacket->usedRef > 0) return;
    oldestOffset_ += oldestPacket->slotSize;

    const bool isWrapReached = isWrapped() && oldestOffset_ == wrapOffset_;
    if (isWrapReached) {
      // The next packets begin at offset 0.
      oldestOffset_ = 0;
      wrapOffset_ = 0;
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
