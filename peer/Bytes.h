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
              "all numbers of the protocol are little-endian, and are copied without conversion");

// Writes the body of a packet field by field. All functions append to the body, and return it for the next call.
class Body {
 public:
  Body& u8(uint8_t value) { return number(value); }
  Body& u16(uint16_t value) { return number(value); }
  Body& u32(uint32_t value) { return number(value); }
  Body& u64(uint64_t value) { return number(value); }
  Body& i16(int16_t value) { return number(value); }
  Body& i32(int32_t value) { return number(value); }
  Body& f32(float value) { return number(value); }

  // Appends a text in a field of `size` bytes. The text is truncated so that at least one zero follows it, and zeros
  // fill the rest of the field.
  Body& text(std::string_view value, size_t size) {
    const std::string_view stored = value.substr(0, size - 1);
    raw(stored);
    return zeros(size - stored.size());
  }
  // Appends bytes that clients ignore, or that mean 0 or nothing.
  Body& zeros(size_t count) {
    bytes_.append(count, '\0');
    return *this;
  }
  Body& raw(std::string_view bytes) {
    bytes_ += bytes;
    return *this;
  }

  // Appends zeros until the body has `size` bytes, so that the next field has this offset. Throws if the body is longer
  // already.
  Body& to(size_t size) {
    if (size < bytes_.size()) throw std::logic_error("a field overlaps the one before it");
    return zeros(size - bytes_.size());
  }

  const std::string& bytes() const { return bytes_; }

 private:
  template <typename T>
  Body& number(T value) {
    bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
    return *this;
  }

  std::string bytes_;
};

// A packet body, or a part of one, with a fixed size. Its fields are written in any order, by their offsets:
// `record.set<uint16_t>(54, points)`. All other bytes are 0.
class Record {
 public:
  explicit Record(size_t size) : bytes_(size, '\0'), isWritten_(size) {}

  // These functions write one field. They throw if it isn't completely inside the record, or overlaps a field that was
  // written before.
  template <typename Number>
  Record& set(size_t offset, std::type_identity_t<Number> value) {
    return put(offset, Body().raw({reinterpret_cast<const char*>(&value), sizeof value}));
  }
  Record& text(size_t offset, std::string_view value, size_t size) { return put(offset, Body().text(value, size)); }
  Record& put(size_t offset, const Body& field) {
    for (const char byte : field.bytes()) {
      if (isWritten_.at(offset)) throw std::logic_error("byte " + std::to_string(offset) + " is written twice");
      isWritten_[offset] = true;
      bytes_[offset] = byte;
      ++offset;
    }
    return *this;
  }

  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
  std::vector<bool> isWritten_;  // by offset
};

// Reads the body of a packet field by field. Each function returns the next field. Behind the end of the body, all
// numbers are 0 and all texts are empty. So a request that is too short doesn't need to be checked separately.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  uint8_t u8() { return number<uint8_t>(); }
  uint16_t u16() { return number<uint16_t>(); }
  uint32_t u32() { return number<uint32_t>(); }
  uint64_t u64() { return number<uint64_t>(); }
  int16_t i16() { return number<int16_t>(); }
  int32_t i32() { return number<int32_t>(); }

  // Reads a text from a field of `size` bytes. A zero ends the text, and the bytes after the zero are skipped.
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
