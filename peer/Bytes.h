#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace peer {

static_assert(std::endian::native == std::endian::little,
              "the protocol's numbers are little-endian, and this file copies them without conversion");

// Returns the bytes of a number, in the order of packets.
template <typename Number>
std::string_view bytesOf(const Number& number) {
  return {reinterpret_cast<const char*>(&number), sizeof number};
}

// The body of a packet, written field by field. Each function appends a field and returns the body, so that calls can
// be chained.
class Body {
 public:
  Body& u8(uint8_t value) { return raw(bytesOf(value)); }
  Body& u16(uint16_t value) { return raw(bytesOf(value)); }
  Body& u32(uint32_t value) { return raw(bytesOf(value)); }
  Body& u64(uint64_t value) { return raw(bytesOf(value)); }
  Body& i16(int16_t value) { return raw(bytesOf(value)); }
  Body& i32(int32_t value) { return raw(bytesOf(value)); }
  Body& f32(float value) { return raw(bytesOf(value)); }

  // Appends a text in a field of `size` bytes, and fills the rest of the field with zeros. Cuts off the end of a longer
  // text, so that at least one zero always follows the text.
  Body& text(std::string_view value, size_t size) {
    const std::string_view stored = value.substr(0, size - 1);
    raw(stored);
    return zeros(size - stored.size());
  }
  // Appends zeros, for fields that are empty or that clients ignore.
  Body& zeros(size_t count) {
    bytes_.append(count, '\0');
    return *this;
  }
  Body& raw(std::string_view bytes) {
    bytes_ += bytes;
    return *this;
  }

  // Appends zeros up to the offset of the next field. Throws if the body already reaches beyond this offset.
  Body& padTo(size_t offset) {
    if (offset < bytes_.size()) throw std::logic_error("a field overlaps the one before it");
    return zeros(offset - bytes_.size());
  }

  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
};

// A packet body of a fixed size, or a part of one. Its fields can be written in any order, because each call gives the
// field's offset. All other bytes are 0.
class Record {
 public:
  explicit Record(size_t size) : bytes_(size, '\0'), isWritten_(size) {}

  // The functions below throw if a field doesn't lie completely inside the record, or overlaps one that was written
  // before.

  // Writes a number. Callers must name its type, because the type determines the size of the field:
  // `record.set<uint16_t>(54, points)`.
  template <typename Number>
  Record& set(size_t offset, std::type_identity_t<Number> value) {
    return put(offset, Body().raw(bytesOf(value)));
  }
  Record& text(size_t offset, std::string_view value, size_t size) { return put(offset, Body().text(value, size)); }
  // Writes successive fields. The first one begins at this offset.
  Record& put(size_t offset, const Body& fields) {
    for (const char byte : fields.bytes()) {
      const bool isWritten = isWritten_.at(offset);  // at() throws outside the record
      if (isWritten) throw std::logic_error("byte " + std::to_string(offset) + " is written twice");
      isWritten_[offset] = true;
      bytes_[offset] = byte;
      ++offset;
    }
    return *this;
  }

  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
  std::vector<bool> isWritten_;  // whether each byte is written
};

// Reads the body of a packet field by field. Each function returns the next field. After the end of the body, all
// numbers are 0 and all texts are empty, so handlers needn't check the length of a request.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  uint8_t u8() { return number<uint8_t>(); }
  uint16_t u16() { return number<uint16_t>(); }
  uint32_t u32() { return number<uint32_t>(); }
  uint64_t u64() { return number<uint64_t>(); }
  int16_t i16() { return number<int16_t>(); }
  int32_t i32() { return number<int32_t>(); }

  // Reads a field of `size` bytes, and returns the text before its first zero.
  std::string text(size_t size) {
    const std::string_view field = raw(size);
    return std::string(field.substr(0, field.find('\0')));
  }
  // Reads `size` bytes, or all remaining ones if there are fewer.
  std::string_view raw(size_t size) {
    const std::string_view field = rest_.substr(0, size);
    rest_.remove_prefix(field.size());
    return field;
  }
  bool atEnd() const { return rest_.empty(); }

 private:
  template <typename T>
  T number() {
    T value{};
    const std::string_view field = raw(sizeof value);
    if (field.size() == sizeof value) std::memcpy(&value, field.data(), sizeof value);
    return value;
  }

  std::string_view rest_;  // unread bytes
};

}  // namespace peer
