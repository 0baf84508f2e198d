#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "Classes/Core/Charset.h"

namespace Halvorn {

// === Formatting
//
// Texts of the string table and of the configuration are formats that a download can replace. They are never handed to
// printf: each directive is checked against the value it gets. A directive without a value, or with one of another
// kind, stands in the result as it was written.

class FormatValue {
 public:
  template <std::integral T>
  FormatValue(T value) : value_(static_cast<int64_t>(value)) {}
  template <std::floating_point T>
  FormatValue(T value) : value_(static_cast<double>(value)) {}
  template <class T>
  requires std::is_enum_v<T> FormatValue(T value) : value_(static_cast<int64_t>(value)) {}
  FormatValue(const char* text) : value_(text ? std::string_view(text) : std::string_view()) {}
  FormatValue(const std::string& text) : value_(std::string_view(text)) {}
  FormatValue(std::string_view text) : value_(text) {}

  const std::variant<int64_t, double, std::string_view>& value() const { return value_; }

 private:
  std::variant<int64_t, double, std::string_view> value_;
};

std::string formatValues(std::string_view format, std::initializer_list<FormatValue> values);

template <class... Values>
std::string formatText(std::string_view format, const Values&... values) {
  return formatValues(format, {FormatValue(values)...});
}

// The same into one of 16 rotating buffers of 1,024 bytes: good for the next 15 calls. Main thread.
const char* rotatingCopy(const std::string& text);
template <class... Values>
const char* sprintf_sp(std::string_view format, const Values&... values) {
  return rotatingCopy(formatText(format, values...));
}

// === The string table

// The player-visible text of that number; never null, and valid for the whole run.
const char* GameString(uint32_t id);

// The text of that number with values put in.
template <class... Values>
std::string gameText(uint32_t id, const Values&... values) {
  return formatText(GameString(id), values...);
}

void initializeGameString();  // (re)reads the table

// === The string arena

// Texts that are read once and kept for the whole run: what it hands out stays valid until clearBuffer.
class CCharBuffer {
 public:
  void initialize();
  const char* copyContent(std::string_view text);  // null for an empty text
  const char* copyContent(const char* text) { return text ? copyContent(std::string_view(text)) : nullptr; }
  char* newContent(int32_t size);  // zeroed area, null for a size below 1
  void clearBuffer();

 private:
  struct CMemoryPool {
    std::unique_ptr<char[]> buffer;
    size_t size, used = 0;
  };
  char* take(size_t length);  // a zeroed area with two zeros behind it

  std::vector<CMemoryPool> pools_;  // in the order of their creation
  bool initialized_ = false;
};
extern CCharBuffer g_CharBufer;

}  // namespace Halvorn
