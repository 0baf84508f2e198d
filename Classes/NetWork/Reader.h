#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

#include "Classes/NetWork/Packet.h"

namespace Halvorn::Net {

// Returns the text in a field of `width` bytes. The text ends at the first zero or at the end of the field. If its last
// character is incomplete, because the sender has cut the text to fit the field, this character is left out.
std::string textOf(const char* field, size_t width);

// Reads the body of a received message from front to back:
//
//   Reader in(packet);
//   const uint16_t count = in.U16();
//   const auto servers = in.Records<_SGameServerInfo>(count);
//
// Reading never leaves the body, whatever the message claims to contain: beyond the end, there are only zeros. A copy
// of a reader has its own position.
class Reader {
 public:
  Reader(const void* body, size_t size) : body_(static_cast<const uint8_t*>(body)), size_(size) {}
  explicit Reader(const _SNetPacket& packet) : Reader(packet.body(), packet.bodyLength) {}

  // Each of these functions reads a number. It is 0 if the body ends before or within the number.
  uint8_t U8() { return ReadNumber<uint8_t>(); }
  uint16_t U16() { return ReadNumber<uint16_t>(); }
  uint32_t U32() { return ReadNumber<uint32_t>(); }
  uint64_t U64() { return ReadNumber<uint64_t>(); }
  int8_t I8() { return ReadNumber<int8_t>(); }
  int16_t I16() { return ReadNumber<int16_t>(); }
  int32_t I32() { return ReadNumber<int32_t>(); }
  float F32() { return ReadNumber<float>(); }

  // Reads a text field of `width` bytes. Its last byte is only a terminator and never belongs to the text.
  std::string Text(size_t width);
  // Reads a text field of `width` bytes without a terminator: the text can fill the field completely.
  std::string UnterminatedText(size_t width);

  // Reads a struct that has the same layout as in the message. If the body ends within the struct, the rest is zeros.
  template <class Record>
  Record Read() {
    static_assert(std::is_trivially_copyable_v<Record> && alignof(Record) == 1, "wire records are packed");
    Record record{};
    CopyBytes(&record, sizeof(Record));
    return record;
  }

  // Reads a list of structs. `announcedCount` is the length of the list, as the message gives it. The result has fewer
  // elements if the body ends earlier, and never more than `maxCount`.
  template <class Record>
  std::vector<Record> Records(size_t announcedCount, size_t maxCount = SIZE_MAX) {
    const size_t completeRecords = BytesLeft() / sizeof(Record);
    std::vector<Record> records(std::min({announcedCount, maxCount, completeRecords}));
    for (Record& record : records) {
      record = Read<Record>();
    }
    return records;
  }

  // Continues reading at this position of the body, or at its end if the body is shorter.
  Reader& Seek(size_t position) {
    position_ = std::min(position, size_);
    return *this;
  }
  // Skips this number of bytes, or all remaining ones if there are fewer.
  Reader& Skip(size_t bytes) { return Seek(position_ + std::min(bytes, BytesLeft())); }

  size_t Position() const { return position_; }
  size_t Size() const { return size_; }

  // Returns the number of bytes that haven't been read yet.
  size_t BytesLeft() const { return size_ - position_; }
  // Returns the bytes that haven't been read yet. The pointer is valid while the message is being handled.
  const uint8_t* UnreadData() const { return body_ + position_; }

 private:
  template <class T>
  T ReadNumber() {
    T value{};
    const bool isComplete = BytesLeft() >= sizeof(T);
    if (isComplete) std::memcpy(&value, UnreadData(), sizeof(T));
    Skip(sizeof(T));
    return value;
  }

  // Copies `size` bytes, or all remaining ones if there are fewer.
  void CopyBytes(void* target, size_t size) {
    const size_t available = std::min(size, BytesLeft());
    if (available > 0) std::memcpy(target, UnreadData(), available);
    Skip(available);
  }

  const uint8_t* body_;
  size_t size_;
  size_t position_ = 0;
};

}  // namespace Halvorn::Net
