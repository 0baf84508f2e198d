#pragma once

#include <cstdint>
#include <string>

#include "engine/Files.h"

namespace VM {

// Bytes in memory, read from front to back.
class MemStream {
 public:
  explicit MemStream(engine::Bytes data, size_t position = 0);

  // Copies up to `count` bytes to destination + offset; returns how many there were.
  size_t Read(void* destination, size_t offset, size_t count);
  size_t Write(const void*, size_t, size_t) { return 0; }  // these streams are for reading only

  size_t Left() const { return data_.size() - position_; }
  // Whether a read has asked for more than there was.
  bool Cut() const { return cut_; }

 private:
  friend struct StreamOp;
  engine::Bytes data_;
  size_t position_;
  bool cut_ = false;
};

// Values in little-endian order. Bytes missing at the end of the data read as 0.
struct StreamOp {
  static uint8_t ReadInt8(MemStream& stream);
  static bool ReadBool(MemStream& stream);
  static int16_t ReadInt16(MemStream& stream);
  static int32_t ReadInt(MemStream& stream);
  static float ReadFloat(MemStream& stream);
  // An int32 length and as many bytes. With an impossible length the data counts as cut, and nothing is left of it.
  static std::string ReadString(MemStream& stream);

  // -1 when there are too few bytes.
  static int16_t bytes2Int16(const uint8_t* bytes, int length);
  static int32_t bytes2Int32(const uint8_t* bytes, int length);
};

}  // namespace VM
