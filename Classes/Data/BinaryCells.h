#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>

#include "engine/Files.h"

namespace Halvorn {

// Reads the values of a binary table one after the other. The build creates these files from the text tables. They
// contain, without gaps:
//
//   version
//   number of rows
//   number of further header values, followed by these values
//   the cells of all rows
//
// Numbers are little-endian and have 32 bits, except in columns of the kind Int32Short. A text consists of its length
// and its bytes.
class BinaryCells {
 public:
  // The bytes of the file must exist as long as this object and the texts that it returns.
  explicit BinaryCells(const engine::Bytes& bytes) : bytes_(bytes) {}

  // Returns false once a read has gone beyond the end of the file. That read and all later ones return 0 or an empty
  // text.
  bool isComplete() const { return isComplete_; }
  size_t bytesLeft() const { return bytes_.size() - position_; }

  int64_t number() { return readValue<int32_t>(); }
  int64_t readShortNumber() { return readValue<int16_t>(); }
  double readDecimal() { return static_cast<double>(number()); }

  std::string_view text() {
    const int64_t length = number();
    if (length <= 0) return "";

    const auto size = static_cast<size_t>(length);
    const uint8_t* bytes = readBytes(size);
    return bytes ? std::string_view(reinterpret_cast<const char*>(bytes), size) : "";
  }

  void skipBytes(size_t size) { readBytes(size); }

 private:
  template <class T>
  T readValue() {
    T value{};
    const uint8_t* bytes = readBytes(sizeof value);
    if (bytes) std::memcpy(&value, bytes, sizeof value);
    return value;
  }

  // Returns the next bytes, or null if the file has fewer.
  const uint8_t* readBytes(size_t size) {
    if (size > bytesLeft()) isComplete_ = false;
    if (!isComplete_) return nullptr;

    const uint8_t* bytes = bytes_.data() + position_;
    position_ += size;
    return bytes;
  }

  const engine::Bytes& bytes_;
  size_t position_ = 0;
  bool isComplete_ = true;
};

}  // namespace Halvorn
