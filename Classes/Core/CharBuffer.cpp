#include "Classes/Core/CharBuffer.h"

#include <algorithm>

#include "Classes/Core/Logger.h"

namespace Halvorn {

CCharBuffer g_CharBufer;

namespace {
constexpr size_t kPoolSize = 1 << 20;
}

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
  pools_.push_back({std::make_unique<char[]>(size), size});
  return pools_.back();
}

char* CCharBuffer::take(size_t length) {
  const size_t needed = length + 2;
  const bool tooLarge = needed > kPoolSize;
  if (tooLarge) Logger::LogWarn("CharBuffer: String too large: %zu", length);

  const auto found =
      std::find_if(pools_.begin(), pools_.end(), [&](const auto& p) { return p.size - p.used > needed; });
  CMemoryPool& pool = found != pools_.end() ? *found : addPool(tooLarge ? length + 4 : kPoolSize);
  char* area = pool.buffer.get() + pool.used;
  pool.used += needed;
  return area;
}

const char* CCharBuffer::copyContent(std::string_view text) {
  if (text.empty()) return nullptr;
  char* copy = take(text.size());
  text.copy(copy, text.size());
  return copy;
}

char* CCharBuffer::newContent(int32_t size) { return size < 1 ? nullptr : take(static_cast<size_t>(size)); }

void CCharBuffer::clearBuffer() { pools_.clear(); }

}  // namespace Halvorn
