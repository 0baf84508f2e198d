#include "Classes/Core/CharBuffer.h"

#include <algorithm>

#include "Classes/Core/Logger.h"

namespace Halvorn {

CCharBuffer g_CharBufer;

namespace {

constexpr size_t kPoolSize = 1 << 20;  // bytes
constexpr size_t kFinalZeros = 2;      // zero bytes after each text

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

// Returns memory for a text of `length` bytes and its final zeros. All of these bytes are 0.
char* CCharBuffer::allocateText(size_t length) {
  const size_t needed = length + kFinalZeros;
  if (needed > kPoolSize) Logger::LogWarn("CharBuffer: String too large: %zu", length);

  // At least one byte of each pool always stays free.
  const auto hasRoom = [needed](const CMemoryPool& pool) { return pool.size - pool.used > needed; };
  const auto found = std::ranges::find_if(pools_, hasRoom);
  // A text that is too large for an ordinary pool gets a larger one.
  const size_t newPoolSize = std::max(needed + 1, kPoolSize);
  CMemoryPool& pool = found != pools_.end() ? *found : addPool(newPoolSize);

  char* text = pool.buffer.get() + pool.used;
  pool.used += needed;
  return text;
}

const char* CCharBuffer::copyContent(std::string_view text) {
  if (text.empty()) return nullptr;

  char* copy = allocateText(text.size());
  text.copy(copy, text.size());
  return copy;
}

char* CCharBuffer::newContent(int32_t size) {
  if (size < 1) return nullptr;
  return allocateText(static_cast<size_t>(size));
}

void CCharBuffer::clearBuffer() { pools_.clear(); }

}  // namespace Halvorn
