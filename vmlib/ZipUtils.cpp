#include "vmlib/ZipUtils.h"

#include <zlib.h>

#include <algorithm>

namespace VM::ZipUtils {
namespace {

// Argument of inflateInit2 that accepts every zlib or gzip stream. It is the sum of the largest window size and a flag
// that detects the kind of header.
constexpr int kLargestWindow = 15;
constexpr int kDetectHeader = 32;
constexpr int kAnyStream = kLargestWindow + kDetectHeader;

// Doubles the size of the buffer, but not beyond the limit.
void enlarge(engine::Bytes& buffer, size_t maxSize) {
  const bool fitsTwice = buffer.size() <= maxSize / 2;
  buffer.resize(fitsTwice ? buffer.size() * 2 : maxSize);
}

}  // namespace

std::optional<engine::Bytes> inflateMemoryWithHint(std::span<const uint8_t> packed, size_t expectedSize,
                                                   size_t maxSize) {
  z_stream stream{};
  stream.next_in = const_cast<Bytef*>(packed.data());  // zlib doesn't change the input
  stream.avail_in = static_cast<uInt>(packed.size());
  if (inflateInit2(&stream, kAnyStream) != Z_OK) return std::nullopt;

  engine::Bytes plain(std::clamp<size_t>(expectedSize, 1, maxSize));
  int result = Z_OK;
  while (result == Z_OK) {
    const bool isBufferFull = stream.total_out == plain.size();
    if (isBufferFull) {
      if (plain.size() == maxSize) break;
      enlarge(plain, maxSize);
    }

    stream.next_out = plain.data() + stream.total_out;
    stream.avail_out = static_cast<uInt>(plain.size() - stream.total_out);
    result = inflate(&stream, Z_NO_FLUSH);

    // If there is still room in the buffer, zlib has stopped because it needs more input.
    const bool isStreamIncomplete = result == Z_OK && stream.avail_out > 0;
    if (isStreamIncomplete) break;
  }

  plain.resize(stream.total_out);
  inflateEnd(&stream);
  if (result != Z_STREAM_END) return std::nullopt;
  return plain;
}

std::optional<engine::Bytes> inflateMemory(std::span<const uint8_t> packed) {
  constexpr size_t kUsualSize = 256 << 10;
  return inflateMemoryWithHint(packed, kUsualSize);
}

}  // namespace VM::ZipUtils
