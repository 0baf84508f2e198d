#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

// Formats texts with directives like those of printf, such as "%d" and "%s".
//
// Use these functions for formats from the string table and the configuration. An update can replace these formats, so
// they must never reach printf itself, which trusts them. Here, each directive is checked against its value. If the
// value is missing or has another type, the directive appears in the result as it was written.
namespace Halvorn {

// A value for a directive: a whole number, a fraction or a text.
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

// Returns the format with its directives replaced by the values.
std::string formatValues(std::string_view format, std::initializer_list<FormatValue> values);

// Returns the format with its directives replaced by the values: formatText("%s: %d", name, level). Callers normally
// use this function, not formatValues(). It copies the values, because C++ allows no references to the numbers in
// packed structs.
template <class... Values>
std::string formatText(std::string_view format, Values... values) {
  return formatValues(format, {FormatValue(values)...});
}

// --- Nobody calls these yet

// Copies the text into one of 16 buffers of 1,024 bytes, which are used in turn. The result stays valid for the next 15
// calls. Main thread only.
const char* rotatingCopy(const std::string& text);

// Does the same as formatText(), but returns one of the buffers of rotatingCopy().
template <class... Values>
const char* sprintf_sp(std::string_view format, Values... values) {
  return rotatingCopy(formatText(format, values...));
}

}  // namespace Halvorn
