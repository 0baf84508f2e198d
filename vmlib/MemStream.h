#pragma once

#include <cstdint>
#include <string>

#include "engine/Files.h"

namespace VM {

// Bytes in memory that are read from the beginning to the end.
class MemStream {
 public:
  // `position` is the index of the first byte to read.
  explicit MemStream(engine::Bytes data, size_t position = 0);

  // Copies the next `count` bytes to `destination + offset`, or all remaining bytes if there are fewer. Returns the
  // number of copied bytes.
  size_t Read(void* destination, size_t offset, size_t count);
  // Does nothing and returns 0, because the stream is read-only.
  size_t Write(const void*, size_t, size_t) { return 0; }

  size_t BytesLeft() const { return data_.size() - position_; }
  // Returns whether the stream had too few bytes for one of the reads.
  bool IsTruncated() const { return isTruncated_; }

 private:
  friend struct StreamOp;
  void DiscardRest();

  engine::Bytes data_;
  size_t position_;
  bool isTruncated_ = false;
};

// Functions that read little-endian values from a stream. Missing bytes at the end of the data count as 0.
struct StreamOp {
  static uint8_t ReadInt8(MemStream& stream);
  static bool ReadBool(MemStream& stream);
  static int16_t ReadInt16(MemStream& stream);
  static int32_t ReadInt(MemStream& stream);
  static float ReadFloat(MemStream& stream);

  // Reads the length of a text (four bytes), and then the text. If the stream contains fewer bytes than this length, or
  // if the length is negative, returns "" and discards the rest of the stream, which then counts as truncated.
  static std::string ReadString(MemStream& stream);

  // These functions return the little-endian number at the beginning of an array. `length` is the size of the array. If
  // the array is too short for the number, they return -1.
  static int16_t bytes2Int16(const uint8_t* bytes, int length);
  static int32_t bytes2Int32(const uint8_t* bytes, int length);
};

}  // namespace VM
