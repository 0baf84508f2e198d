#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace peer {

static_assert(std::endian::native == std::endian::little, "numbers are copied as they lie in memory");

// The body of a packet, written field by field.
class Body {
 public:
  Body& u8(uint8_t value) { return number(value); }
  Body& u16(uint16_t value) { return number(value); }
  Body& u32(uint32_t value) { return number(value); }
  Body& u64(uint64_t value) { return number(value); }
  Body& i16(int16_t value) { return number(value); }
  Body& i32(int32_t value) { return number(value); }
  Body& f32(float value) { return number(value); }

  // A text in a field of `size` bytes: cut to leave room for the zero at its end, the rest filled with zeros.
  Body& text(std::string_view value, size_t size) {
    bytes_ += value.substr(0, size - 1);
    return zeros(size - std::min(value.size(), size - 1));
  }
  Body& zeros(size_t count) { return bytes_.append(count, '\0'), *this; }
  Body& raw(std::string_view bytes) { return bytes_ += bytes, *this; }

  // Fills with zeros up to the offset of the next field that matters. Throws when that offset already lies behind.
  Body& to(size_t offset) {
    if (offset < bytes_.size()) throw std::logic_error("a field overlaps the one before it");
    return zeros(offset - bytes_.size());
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

// A body of a fixed size, whose fields are written in any order: record.set<uint16_t>(54, points). The rest is zeros.
class Record {
 public:
  explicit Record(size_t size) : bytes_(size, '\0'), written_(size) {}

  template <typename Number>
  Record& set(size_t offset, std::type_identity_t<Number> value) {
    return put(offset, Body().raw({reinterpret_cast<const char*>(&value), sizeof value}));
  }
  Record& text(size_t offset, std::string_view value, size_t size) { return put(offset, Body().text(value, size)); }
  // Throws when a field is written twice, or does not lie within the record.
  Record& put(size_t offset, const Body& field) {
    for (const char byte : field.bytes()) {
      if (written_.at(offset)) throw std::logic_error("byte " + std::to_string(offset) + " is written twice");
      written_[offset] = true;
      bytes_[offset++] = byte;
    }
    return *this;
  }

  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
  std::vector<bool> written_;
};

// Reads a body field by field. Past its end every number is 0 and every text empty.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  uint8_t u8() { return number<uint8_t>(); }
  uint16_t u16() { return number<uint16_t>(); }
  uint32_t u32() { return number<uint32_t>(); }
  uint64_t u64() { return number<uint64_t>(); }
  int16_t i16() { return number<int16_t>(); }
  int32_t i32() { return number<int32_t>(); }

  std::string text(size_t size) {
    const std::string_view field = raw(size);
    return std::string(field.substr(0, field.find('\0')));
  }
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

  std::string_view rest_;
};

}  // namespace peer
