#include "vmlib/ZipUtils.h"

#include <zlib.h>

#include <algorithm>

namespace VM::ZipUtils {
namespace {
constexpr int anyHeader = 15 + 32;  // the largest window, zlib or gzip
constexpr size_t usualHint = 256 << 10;
}  // namespace

std::optional<engine::Bytes> inflateMemoryWithHint(std::span<const uint8_t> packed, size_t hint, size_t largest) {
  z_stream stream{};
  stream.next_in = const_cast<Bytef*>(packed.data());
  stream.avail_in = static_cast<uInt>(packed.size());
  if (inflateInit2(&stream, anyHeader) != Z_OK) return std::nullopt;

  engine::Bytes plain(std::clamp<size_t>(hint, 1, largest));
  int result = Z_OK;
  while (result == Z_OK) {
    if (stream.total_out == plain.size()) {
      if (plain.size() == largest) break;
      plain.resize(plain.size() > largest / 2 ? largest : plain.size() * 2);
    }
    stream.next_out = plain.data() + stream.total_out;
    stream.avail_out = static_cast<uInt>(plain.size() - stream.total_out);
    result = inflate(&stream, Z_NO_FLUSH);
    // Space left over without the end in sight: the input is used up.
    if (result == Z_OK && stream.avail_out > 0) break;
  }
  plain.resize(stream.total_out);
  inflateEnd(&stream);
  if (result != Z_STREAM_END) return std::nullopt;
  return plain;
}

std::optional<engine::Bytes> inflateMemory(std::span<const uint8_t> packed) {
  return inflateMemoryWithHint(packed, usualHint);
}

}  // namespace VM::ZipUtils
