#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

// Texts of the string table and of the configuration are formats that a download can replace. They are never handed to
// printf: each directive is checked against the value it gets. A directive without a value, or with one of another
// kind, stands in the result as it was written; the others look as printf would write them.
namespace Halvorn {

class FormatValue {
 public:
  template <std::integral T>
  FormatValue(T value) : value_(static_cast<int64_t>(value)) {}
  template <std::floating_point T>
  FormatValue(T value) : value_(static_cast<double>(value)) {}
  template <class T>
    requires std::is_enum_v<T>
  FormatValue(T value) : value_(static_cast<int64_t>(value)) {}
  FormatValue(const char* text) : value_(text ? std::string_view(text) : std::string_view()) {}
  FormatValue(const std::string& text) : value_(std::string_view(text)) {}
  FormatValue(std::string_view text) : value_(text) {}

  const std::variant<int64_t, double, std::string_view>& value() const { return value_; }

 private:
  std::variant<int64_t, double, std::string_view> value_;
};

std::string formatValues(std::string_view format, std::initializer_list<FormatValue> values);

// By value: a number of a packed record must not be bound to a reference.
template <class... Values>
std::string formatText(std::string_view format, Values... values) {
  return formatValues(format, {FormatValue(values)...});
}

// The same into one of 16 rotating buffers of 1,024 bytes: good for the next 15 calls. Main thread.
const char* rotatingCopy(const std::string& text);
template <class... Values>
const char* sprintf_sp(std::string_view format, Values... values) {
  return rotatingCopy(formatText(format, values...));
}

}  // namespace Halvorn
