#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>

#include "engine/Files.h"

namespace VM::ZipUtils {

// Decompresses a zlib or gzip stream. Returns null if the stream is damaged or incomplete, or if the result would have
// more than `maxSize` bytes. `expectedSize` can be wrong, but the function is faster if it is right.
std::optional<engine::Bytes> inflateMemoryWithHint(std::span<const uint8_t> packed, size_t expectedSize,
                                                   size_t maxSize = std::numeric_limits<size_t>::max());
std::optional<engine::Bytes> inflateMemory(std::span<const uint8_t> packed);

}  // namespace VM::ZipUtils
