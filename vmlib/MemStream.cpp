/*
 * Turns bytes in memory into numbers and texts. The StreamOp readers take their bytes through
 * MemStream::Read, which advances the position and remembers any shortage, so a caller can read
 * several values and check IsTruncated once afterwards.
 */
#include "vmlib/MemStream.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace VM {

// data_ is declared before position_, so its size is already known here. The limit keeps BytesLeft
// from wrapping below zero.
MemStream::MemStream(engine::Bytes data, size_t position)
    : data_(std::move(data)), position_(std::min(position, data_.size())) {}

size_t MemStream::Read(void* destination, size_t offset, size_t count) {
  if (!destination) return 0;

  const size_t available = std::min(count, BytesLeft());
  if (available < count) isTruncated_ = true;
  if (available > 0) {
    uint8_t* target = static_cast<uint8_t*>(destination) + offset;
    std::memcpy(target, data_.data() + position_, available);
  }
  position_ += available;
  return available;
}

void MemStream::DiscardRest() {
  isTruncated_ = true;
  position_ = data_.size();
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
  // Checked before the text is allocated, so that a corrupt length can't request gigabytes.
  const bool isValid = length >= 0 && static_cast<size_t>(length) <= stream.BytesLeft();
  if (!isValid) {
    stream.DiscardRest();
    return {};
  }

  std::string text(static_cast<size_t>(length), '\0');
  stream.Read(text.data(), 0, text.size());
  return text;
}

int16_t StreamOp::bytes2Int16(const uint8_t* bytes, int length) {
  if (!bytes || length < 2) return -1;
  // The bytes FF FF give 65535, which the cast turns into -1, the same result as for a short
  // array.
  return static_cast<int16_t>(bytes[0] | (bytes[1] << 8));
}

int32_t StreamOp::bytes2Int32(const uint8_t* bytes, int length) {
  if (!bytes || length < 4) return -1;
  // Unsigned, because the last byte reaches the sign bit. The bytes 2C 01 00 00 give 44 + 256 =
  // 300.
  uint32_t value = 0;
  for (int i = 0; i < 4; ++i) {
    value |= static_cast<uint32_t>(bytes[i]) << (8 * i);
  }
  return static_cast<int32_t>(value);
}

}  // namespace VM
