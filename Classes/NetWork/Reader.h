#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

#include "Classes/NetWork/Packet.h"

namespace Halvorn::Net {

// A text that may fill its field to the last byte. The sender may have cut its last character in two: that one is left
// out.
std::string textOf(const char* field, size_t width);

// Reads a message body from front to back and never leaves it: what lies past the end reads as zeros, and the reader
// then stays at the end. Copies are cheap, and a copy reads on by itself.
//
//   Reader in(packet);
//   const auto servers = in.Records<_SGameServerInfo>(in.U16());
class Reader {
 public:
  Reader(const void* body, size_t size) : body_(static_cast<const uint8_t*>(body)), size_(size) {}
  explicit Reader(const _SNetPacket& packet) : Reader(packet.body(), packet.bodyLength) {}

  uint8_t U8() { return Value<uint8_t>(); }
  uint16_t U16() { return Value<uint16_t>(); }
  uint32_t U32() { return Value<uint32_t>(); }
  uint64_t U64() { return Value<uint64_t>(); }
  int8_t I8() { return Value<int8_t>(); }
  int16_t I16() { return Value<int16_t>(); }
  int32_t I32() { return Value<int32_t>(); }
  float F32() { return Value<float>(); }

  // A fixed char array of `width` bytes: at most width - 1 of them, up to the first zero, whole characters only.
  std::string Text(size_t width);
  // One that may fill its field to the last byte.
  std::string FullText(size_t width);

  // A packed wire record, copied out of the body; zeros where the body ends before it does.
  template <class Record>
  Record Read() {
    static_assert(std::is_trivially_copyable_v<Record> && alignof(Record) == 1, "wire records are packed");
    Record record{};
    Take(&record, sizeof(Record));
    return record;
  }

  // The next records, as many as the sender claims, the body holds whole, and the caller has room for.
  template <class Record>
  std::vector<Record> Records(size_t claimed, size_t room = SIZE_MAX) {
    std::vector<Record> records(std::min({claimed, room, Left() / sizeof(Record)}));
    for (Record& record : records) {
      record = Read<Record>();
    }
    return records;
  }

  Reader& Seek(size_t offset) {
    position_ = std::min(offset, size_);
    return *this;
  }
  Reader& Skip(size_t bytes) { return Seek(bytes > Left() ? size_ : position_ + bytes); }

  size_t Position() const { return position_; }
  size_t Size() const { return size_; }
  size_t Left() const { return size_ - position_; }
  const uint8_t* Rest() const { return body_ + position_; }  // Left() bytes, valid while the packet is being handled

 private:
  template <class T>
  T Value() {
    T value{};
    if (Left() < sizeof(T)) {
      position_ = size_;
    } else {
      std::memcpy(&value, body_ + position_, sizeof(T));
      position_ += sizeof(T);
    }
    return value;
  }
  void Take(void* target, size_t size) {
    const size_t taken = std::min(size, Left());
    if (taken) std::memcpy(target, body_ + position_, taken);
    position_ += taken;
  }

  const uint8_t* body_;
  size_t size_;
  size_t position_ = 0;
};

}  // namespace Halvorn::Net
