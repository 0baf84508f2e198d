#include "Classes/Core/CharBuffer.h"

#include <algorithm>

#include "Classes/Core/Logger.h"

namespace Halvorn {

CCharBuffer g_CharBufer;

namespace {

constexpr size_t kPoolSize = 1 << 20;

}  // namespace

void CCharBuffer::initialize() {
  if (initialized_) {
    Logger::LogError("CharBuffer initialize multi-time");
    return;
  }
  initialized_ = true;
  addPool(kPoolSize);
  Logger::LogTrace("CharBuffer initialize successful!");
}

CCharBuffer::CMemoryPool& CCharBuffer::addPool(size_t size) {
  pools_.push_back({.buffer = std::make_unique<char[]>(size), .size = size});
  return pools_.back();
}

// Returns `length` bytes of zeros, followed by two further zeros.
char* CCharBuffer::allocate(size_t length) {
  const size_t needed = length + 2;
  const bool isTooLarge = needed > kPoolSize;
  if (isTooLarge) Logger::LogWarn("CharBuffer: String too large: %zu", length);

  const auto hasRoom = [needed](const CMemoryPool& pool) { return pool.size - pool.used > needed; };
  const auto found = std::ranges::find_if(pools_, hasRoom);
  const size_t newPoolSize = isTooLarge ? length + 4 : kPoolSize;
  CMemoryPool& pool = found != pools_.end() ? *found : addPool(newPoolSize);

  char* area = pool.buffer.get() + pool.used;
  pool.used += needed;
  return area;
}

const char* CCharBuffer::copyContent(std::string_view text) {
  if (text.empty()) return nullptr;

  char* copy = allocate(text.size());
  text.copy(copy, text.size());
  return copy;
}

char* CCharBuffer::newContent(int32_t size) {
  if (size < 1) return nullptr;
  return allocate(static_cast<size_t>(size));
}

void CCharBuffer::clearBuffer() { pools_.clear(); }

}  // namespace Halvorn
