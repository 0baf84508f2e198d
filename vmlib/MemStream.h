#pragma once

#include <cstdint>
#include <string>

#include "engine/Files.h"

namespace VM {

// A read-only stream over bytes in memory.
class MemStream {
 public:
  explicit MemStream(engine::Bytes data, size_t position = 0);

  // Copies up to `count` bytes to `destination + offset`. Returns the number of bytes that were copied.
  size_t Read(void* destination, size_t offset, size_t count);
  // Writes nothing, because the stream is read-only. Returns 0.
  size_t Write(const void*, size_t, size_t) { return 0; }

  size_t BytesLeft() const { return data_.size() - position_; }
  // Returns whether a value was read that is missing or incomplete at the end of the data.
  bool IsTruncated() const { return isTruncated_; }

 private:
  friend struct StreamOp;
  void DiscardRest();

  engine::Bytes data_;
  size_t position_;
  bool isTruncated_ = false;
};

// Functions that read little-endian values from a stream. Bytes after the end of the data are read as 0.
struct StreamOp {
  static uint8_t ReadInt8(MemStream& stream);
  static bool ReadBool(MemStream& stream);
  static int16_t ReadInt16(MemStream& stream);
  static int32_t ReadInt(MemStream& stream);
  static float ReadFloat(MemStream& stream);

  // Reads a length of four bytes, and then a text of this length. If the length is negative or exceeds the data,
  // returns "" and discards the rest of the data.
  static std::string ReadString(MemStream& stream);

  // These functions return the number at the beginning of an array, or -1 if `length` is too small.
  static int16_t bytes2Int16(const uint8_t* bytes, int length);
  static int32_t bytes2Int32(const uint8_t* bytes, int length);
};

}  // namespace VM
