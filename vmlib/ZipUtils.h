#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>

#include "engine/Files.h"

namespace VM::ZipUtils {

// Decompresses a zlib or gzip stream. Returns null if the stream is damaged or incomplete, or if the result would have
// more than `maxSize` bytes. `expectedSize` is the expected size of the result. If it is right, the function is faster.
std::optional<engine::Bytes> inflateMemoryWithHint(std::span<const uint8_t> packed, size_t expectedSize,
                                                   size_t maxSize = std::numeric_limits<size_t>::max());
// Decompresses a zlib or gzip stream of any size. Returns null if the stream is damaged or incomplete.
std::optional<engine::Bytes> inflateMemory(std::span<const uint8_t> packed);

}  // namespace VM::ZipUtils
