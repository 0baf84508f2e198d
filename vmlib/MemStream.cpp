#include "vmlib/MemStream.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace VM {

MemStream::MemStream(engine::Bytes data, size_t position)
    : data_(std::move(data)), position_(std::min(position, data_.size())) {}

size_t MemStream::Read(void* destination, size_t offset, size_t count) {
  if (!destination) return 0;
  const size_t taken = std::min(count, Left());
  cut_ = cut_ || taken < count;
  if (taken > 0) std::memcpy(static_cast<uint8_t*>(destination) + offset, data_.data() + position_, taken);
  position_ += taken;
  return taken;
}

uint8_t StreamOp::ReadInt8(MemStream& stream) {
  uint8_t value = 0;
  stream.Read(&value, 0, 1);
  return value;
}

bool StreamOp::ReadBool(MemStream& stream) { return ReadInt8(stream) != 0; }

int16_t StreamOp::ReadInt16(MemStream& stream) {
  uint8_t bytes[2] = {};
  stream.Read(bytes, 0, sizeof bytes);
  return bytes2Int16(bytes, sizeof bytes);
}

int32_t StreamOp::ReadInt(MemStream& stream) {
  uint8_t bytes[4] = {};
  stream.Read(bytes, 0, sizeof bytes);
  return bytes2Int32(bytes, sizeof bytes);
}

float StreamOp::ReadFloat(MemStream& stream) { return std::bit_cast<float>(ReadInt(stream)); }

std::string StreamOp::ReadString(MemStream& stream) {
  const int32_t length = ReadInt(stream);
  if (length < 0 || static_cast<size_t>(length) > stream.Left()) {
    stream.cut_ = true;
    stream.position_ = stream.data_.size();
    return {};
  }
  std::string text(static_cast<size_t>(length), '\0');
  stream.Read(text.data(), 0, text.size());
  return text;
}

int16_t StreamOp::bytes2Int16(const uint8_t* bytes, int length) {
  if (!bytes || length < 2) return -1;
  return static_cast<int16_t>(bytes[0] | bytes[1] << 8);
}

int32_t StreamOp::bytes2Int32(const uint8_t* bytes, int length) {
  if (!bytes || length < 4) return -1;
  return static_cast<int32_t>(static_cast<uint32_t>(bytes[0]) | static_cast<uint32_t>(bytes[1]) << 8 |
                              static_cast<uint32_t>(bytes[2]) << 16 | static_cast<uint32_t>(bytes[3]) << 24);
}

}  // namespace VM
