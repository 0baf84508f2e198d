#include "Classes/Core/Format.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cmath>
#include <optional>

#include "Classes/Core/Memory.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

// --- Directives

// Highest width and precision. A directive with a higher one is invalid: only a damaged format contains such numbers.
constexpr size_t kMaxWidth = 1000;
constexpr size_t kTooWide = kMaxWidth + 1;

// A directive such as "%-8.2f" or "%+05ld". Its parts have the same order as these fields.
struct Directive {
  // Flags
  bool alignsLeft = false;     // "-"
  bool showsPlus = false;      // "+"
  bool showsSpace = false;     // " ": a space before positive numbers
  bool showsPrefix = false;    // "#": "0x" before hexadecimal numbers
  bool padsWithZeros = false;  // "0"

  size_t width = 0;
  std::optional<size_t> precision;
  unsigned integerBits = 32;  // 64 for "%ld"
  char conversion = '\0';     // such as 'd'; '\0' if the directive is invalid

  // Length of the directive in the format. An invalid directive consists only of the '%': the rest is ordinary text.
  size_t length = 1;

  bool isValid() const { return conversion != '\0'; }
};

bool contains(std::string_view characters, char c) { return characters.find(c) != std::string_view::npos; }

// Removes the expected character from the beginning of the text. Returns false if the text begins with another one.
bool skip(std::string_view& text, char expected) {
  if (!text.starts_with(expected)) return false;
  text.remove_prefix(1);
  return true;
}

// Removes a number from the beginning of the text and returns it. Returns 0 if there is none, and kTooWide if the
// number has too many digits for a size_t.
size_t readNumber(std::string_view& text) {
  size_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  text.remove_prefix(static_cast<size_t>(end - text.data()));

  const bool hasTooManyDigits = error == std::errc::result_out_of_range;
  return hasTooManyDigits ? kTooWide : number;
}

void readFlags(std::string_view& text, Directive& directive) {
  while (!text.empty() && contains("-+ #0", text.front())) {
    const char flag = text.front();
    text.remove_prefix(1);
    if (flag == '-') directive.alignsLeft = true;
    if (flag == '+') directive.showsPlus = true;
    if (flag == ' ') directive.showsSpace = true;
    if (flag == '#') directive.showsPrefix = true;
    if (flag == '0') directive.padsWithZeros = true;
  }
}

// Reads the size of an integer ("h", "hh", "l", "ll" or "z") and returns its number of bits.
unsigned readIntegerBits(std::string_view& text) {
  if (skip(text, 'h')) {
    const bool isByte = skip(text, 'h');
    return isByte ? 8 : 16;
  }
  if (skip(text, 'l') || skip(text, 'z')) {
    skip(text, 'l');  // second letter of "ll"
    return 64;
  }
  return 32;
}

// Reads the directive at the beginning of a format, which starts with '%'.
Directive readDirective(std::string_view format) {
  std::string_view rest = format.substr(1);
  Directive directive;
  readFlags(rest, directive);
  directive.width = readNumber(rest);
  if (skip(rest, '.')) directive.precision = readNumber(rest);
  directive.integerBits = readIntegerBits(rest);

  const bool hasConversion = !rest.empty() && contains("diuxXocsfFeEgG", rest.front());
  const bool isTooWide = directive.width > kMaxWidth || directive.precision.value_or(0) > kMaxWidth;
  if (!hasConversion || isTooWide) return {};

  directive.conversion = rest.front();
  rest.remove_prefix(1);
  directive.length = format.size() - rest.size();
  return directive;
}

// --- Values

// Returns the sign and the text, padded to the directive's width with spaces or zeros.
std::string pad(const Directive& directive, const std::string& sign, const std::string& text, bool withZeros = false) {
  const size_t length = sign.size() + text.size();
  const size_t missing = directive.width > length ? directive.width - length : 0;
  if (directive.alignsLeft) return sign + text + std::string(missing, ' ');
  if (withZeros) return sign + std::string(missing, '0') + text;
  return std::string(missing, ' ') + sign + text;
}

std::string signOf(const Directive& directive, bool isNegative) {
  if (isNegative) return "-";
  if (directive.showsPlus) return "+";
  return directive.showsSpace ? " " : "";
}

std::string upperCase(std::string text) {
  for (char& c : text) {
    c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
  }
  return text;
}

std::string formatDigits(const Directive& directive, const std::string& sign, uint64_t number, int base) {
  std::array<char, 24> buffer;  // an octal number of 64 bits has 22 digits
  char* const end = std::to_chars(buffer.begin(), buffer.end(), number, base).ptr;
  std::string digits(buffer.data(), end);

  if (directive.precision) {
    // For an integer, the precision is the minimal number of digits. With precision 0, the number 0 has no digits.
    if (number == 0) digits.clear();
    const size_t minDigits = *directive.precision;
    const size_t missing = minDigits > digits.size() ? minDigits - digits.size() : 0;
    digits.insert(0, missing, '0');
  }
  const bool withZeros = directive.padsWithZeros && !directive.precision;
  return pad(directive, sign, digits, withZeros);
}

std::string formatSigned(const Directive& directive, int64_t value) {
  const bool isNegative = value < 0;
  const uint64_t bits = static_cast<uint64_t>(value);
  const uint64_t absoluteValue = isNegative ? -bits : bits;  // the negation also works for INT64_MIN
  return formatDigits(directive, signOf(directive, isNegative), absoluteValue, 10);
}

std::string formatUnsigned(const Directive& directive, int64_t value, int base) {
  uint64_t bits = static_cast<uint64_t>(value);
  if (value < 0) {
    // FormatValue has extended the negative number to 64 bits, so the upper bits are set. The result must only show the
    // bits that the directive asks for.
    const uint64_t shownBits = UINT64_MAX >> (64 - directive.integerBits);
    bits &= shownBits;
  }

  const bool hasPrefix = base == 16 && directive.showsPrefix && bits != 0;
  const std::string prefix = hasPrefix ? "0x" : "";
  return formatDigits(directive, prefix, bits, base);
}

// Returns the notation of a fraction for conversions such as 'f', or null if the conversion isn't for fractions.
std::optional<std::chars_format> notationOf(char conversion) {
  switch (std::tolower(conversion)) {
    case 'f':
      return std::chars_format::fixed;
    case 'e':
      return std::chars_format::scientific;
    case 'g':
      return std::chars_format::general;
    default:
      return std::nullopt;
  }
}

// Formats a value for a directive. Returns null if the directive is for another type of value.
struct ValueFormatter {
  const Directive& directive;

  std::optional<std::string> operator()(int64_t value) const {
    switch (directive.conversion) {
      case 'c':
        return pad(directive, "", std::string(1, static_cast<char>(value)));
      case 'd':
      case 'i':
        return formatSigned(directive, value);
      case 'u':
        return formatUnsigned(directive, value, 10);
      case 'o':
        return formatUnsigned(directive, value, 8);
      case 'x':
        return formatUnsigned(directive, value, 16);
      case 'X':
        return upperCase(formatUnsigned(directive, value, 16));
      default:
        return std::nullopt;
    }
  }

  std::optional<std::string> operator()(double value) const {
    const std::optional<std::chars_format> notation = notationOf(directive.conversion);
    if (!notation) return std::nullopt;

    constexpr size_t kDefaultPrecision = 6;
    std::array<char, 320 + kMaxWidth> buffer;  // the largest number has 309 digits before its point
    const int precision = static_cast<int>(directive.precision.value_or(kDefaultPrecision));
    char* const end = std::to_chars(buffer.begin(), buffer.end(), std::abs(value), *notation, precision).ptr;
    const std::string digits(buffer.data(), end);

    const std::string sign = signOf(directive, std::signbit(value));
    const bool withZeros = directive.padsWithZeros && std::isfinite(value);  // no zeros before "inf" and "nan"
    const std::string text = pad(directive, sign, digits, withZeros);
    return std::isupper(directive.conversion) ? upperCase(text) : text;
  }

  std::optional<std::string> operator()(std::string_view value) const {
    if (directive.conversion != 's') return std::nullopt;
    // For a text, the precision is the maximal number of bytes.
    if (directive.precision) value = engine::utf8::truncated(value, *directive.precision);
    return pad(directive, "", std::string(value));
  }
};

}  // namespace

std::string formatValues(std::string_view format, std::initializer_list<FormatValue> values) {
  std::string result;
  const FormatValue* nextValue = values.begin();
  while (!format.empty()) {
    const size_t plainLength = std::min(format.find('%'), format.size());  // length of the text before the '%'
    result += format.substr(0, plainLength);
    format.remove_prefix(plainLength);
    if (format.empty()) break;

    if (format.starts_with("%%")) {
      result += '%';
      format.remove_prefix(2);
      continue;
    }

    const Directive directive = readDirective(format);
    std::optional<std::string> formattedValue;
    if (directive.isValid() && nextValue != values.end()) {
      formattedValue = std::visit(ValueFormatter{directive}, nextValue->value());
      ++nextValue;
    }
    // A directive without a suitable value stays as it was written.
    result += formattedValue ? *formattedValue : format.substr(0, directive.length);
    format.remove_prefix(directive.length);
  }
  return result;
}

const char* rotatingCopy(const std::string& text) {
  static char buffers[16][1024];
  static size_t nextBuffer = 0;

  auto& buffer = buffers[nextBuffer];
  nextBuffer = (nextBuffer + 1) % std::size(buffers);
  appStrcpy(buffer, text.c_str());
  return buffer;
}

}  // namespace Halvorn
