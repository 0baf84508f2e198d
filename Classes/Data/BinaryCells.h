#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>

#include "engine/Files.h"

namespace Halvorn {

// Reads the values of a binary table one after the other. tools/Content.cpp creates the binary tables from the text
// tables. A file has these parts, without gaps between them:
//
//   version
//   number of rows
//   number of extra values, which the client skips
//   the extra values
//   the cells of all rows
//
// A number has 32 bits, or 16 in a column of the kind Int32Short. The lowest byte comes first. A text consists of its
// length in bytes and the bytes.
class BinaryCells {
 public:
  // The reader and the texts that it returns refer to `bytes`, so they can't be used longer than `bytes` exists.
  explicit BinaryCells(const engine::Bytes& bytes) : bytes_(bytes) {}

  // Returns whether a read has gone beyond the end of the file. That read and all later ones return 0 or an empty text.
  bool isTruncated() const { return isTruncated_; }
  size_t bytesLeft() const { return bytes_.size() - position_; }

  int64_t readNumber() { return readValue<int32_t>(); }
  int64_t readShortNumber() { return readValue<int16_t>(); }
  double readDecimal() { return static_cast<double>(readNumber()); }  // binary files have only whole numbers

  std::string_view readText() {
    const int64_t length = readNumber();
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
    if (size > bytesLeft()) isTruncated_ = true;
    if (isTruncated_) return nullptr;

    const uint8_t* bytes = bytes_.data() + position_;
    position_ += size;
    return bytes;
  }

  const engine::Bytes& bytes_;
  size_t position_ = 0;
  bool isTruncated_ = false;
};

}  // namespace Halvorn
