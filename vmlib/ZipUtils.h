#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>

#include "engine/Files.h"

namespace VM::ZipUtils {

// The plain bytes of a zlib or gzip stream; none when it is damaged, cut short or longer than `largest`. The hint is
// the expected length: a good one spares copying.
std::optional<engine::Bytes> inflateMemoryWithHint(std::span<const uint8_t> packed, size_t hint,
                                                   size_t largest = std::numeric_limits<size_t>::max());
std::optional<engine::Bytes> inflateMemory(std::span<const uint8_t> packed);

}  // namespace VM::ZipUtils
