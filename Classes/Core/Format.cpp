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

// A wider directive is taken for damage, not for a wish.
constexpr size_t kWidest = 1000;

struct Directive {
  bool left = false, plus = false, space = false, prefixed = false, zeros = false;
  size_t width = 0;
  std::optional<size_t> precision;
  unsigned integerBits = 32;
  char conversion = '\0';  // none: this is a plain '%'
  size_t length = 1;       // in the format
};

bool isOneOf(char c, std::string_view characters) { return characters.find(c) != std::string_view::npos; }

// The directive at the beginning of `format`, which is a '%'.
Directive readDirective(std::string_view format) {
  const char* next = format.data() + 1;
  const char* const end = format.data() + format.size();
  const auto skip = [&](char expected) {
    const bool found = next != end && *next == expected;
    next += found;
    return found;
  };
  const auto number = [&] {
    size_t value = 0;
    const auto [behind, error] = std::from_chars(next, end, value);
    next = behind;
    return error == std::errc::result_out_of_range ? kWidest + 1 : value;
  };

  Directive d;
  for (; next != end && isOneOf(*next, "-+ #0"); ++next) {
    d.left |= *next == '-';
    d.plus |= *next == '+';
    d.space |= *next == ' ';
    d.prefixed |= *next == '#';
    d.zeros |= *next == '0';
  }
  d.width = number();
  if (skip('.')) d.precision = number();
  if (skip('h')) {
    d.integerBits = skip('h') ? 8 : 16;
  } else if (skip('l') || skip('z')) {
    d.integerBits = 64;
    skip('l');
  }

  const bool known = next != end && isOneOf(*next, "diuxXocsfFeEgG");
  if (!known || d.width > kWidest || d.precision.value_or(0) > kWidest) return {};
  d.conversion = *next;
  d.length = next + 1 - format.data();
  return d;
}

std::string padded(const Directive& d, const std::string& sign, const std::string& text, bool withZeros = false) {
  const size_t length = sign.size() + text.size();
  const size_t gap = d.width > length ? d.width - length : 0;
  if (d.left) return sign + text + std::string(gap, ' ');
  if (withZeros) return sign + std::string(gap, '0') + text;
  return std::string(gap, ' ') + sign + text;
}

std::string signOf(const Directive& d, bool negative) { return negative ? "-" : d.plus ? "+" : d.space ? " " : ""; }

std::string upperCase(std::string text) {
  for (char& c : text) {
    c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
  }
  return text;
}

// Shows one value the way a directive asks for it; none when the directive is for another kind of value.
struct Shown {
  const Directive& d;

  std::optional<std::string> operator()(int64_t value) const {
    uint64_t bits = static_cast<uint64_t>(value);
    std::string sign;
    int base = 10;
    switch (d.conversion) {
      case 'c':
        return padded(d, "", std::string(1, static_cast<char>(value)));
      case 'd':
      case 'i':
        sign = signOf(d, value < 0);
        if (value < 0) bits = -bits;
        break;
      case 'u':
      case 'o':
      case 'x':
      case 'X':
        // The value remembers only its 64 bits; a negative one shows as many as the directive speaks of.
        if (value < 0) bits &= ~uint64_t{0} >> (64 - d.integerBits);
        if (d.conversion == 'o') base = 8;
        if (d.conversion == 'x' || d.conversion == 'X') {
          base = 16;
          if (d.prefixed && bits) sign = "0x";
        }
        break;
      default:
        return std::nullopt;
    }

    std::array<char, 24> buffer;
    std::string digits(buffer.data(), std::to_chars(buffer.begin(), buffer.end(), bits, base).ptr);
    if (d.precision) {
      if (bits == 0) digits.clear();
      digits.insert(0, std::max(*d.precision, digits.size()) - digits.size(), '0');
    }
    std::string text = padded(d, sign, digits, d.zeros && !d.precision);
    return d.conversion == 'X' ? upperCase(std::move(text)) : text;
  }

  std::optional<std::string> operator()(double value) const {
    std::chars_format form;
    switch (std::tolower(d.conversion)) {
      case 'f':
        form = std::chars_format::fixed;
        break;
      case 'e':
        form = std::chars_format::scientific;
        break;
      case 'g':
        form = std::chars_format::general;
        break;
      default:
        return std::nullopt;
    }
    std::array<char, 320 + kWidest> buffer;  // the largest number has 309 digits before its point
    const int precision = static_cast<int>(d.precision.value_or(6));
    char* const end = std::to_chars(buffer.begin(), buffer.end(), std::abs(value), form, precision).ptr;
    std::string text =
        padded(d, signOf(d, std::signbit(value)), std::string(buffer.data(), end), d.zeros && std::isfinite(value));
    return std::isupper(d.conversion) ? upperCase(std::move(text)) : text;
  }

  std::optional<std::string> operator()(std::string_view value) const {
    if (d.conversion != 's') return std::nullopt;
    return padded(d, "", std::string(d.precision ? engine::utf8::cut(value, *d.precision) : value));
  }
};

}  // namespace

std::string formatValues(std::string_view format, std::initializer_list<FormatValue> values) {
  std::string result;
  auto value = values.begin();
  while (!format.empty()) {
    const size_t plain = std::min(format.find('%'), format.size());
    result += format.substr(0, plain);
    format.remove_prefix(plain);

    if (format.starts_with("%%")) {
      result += '%';
      format.remove_prefix(2);
    } else if (!format.empty()) {
      const Directive directive = readDirective(format);
      std::optional<std::string> shown;
      if (directive.conversion && value != values.end()) shown = std::visit(Shown{directive}, (value++)->value());
      result += shown ? *shown : format.substr(0, directive.length);
      format.remove_prefix(directive.length);
    }
  }
  return result;
}

const char* rotatingCopy(const std::string& text) {
  static char buffers[16][1024];
  static unsigned calls = 0;
  char(&buffer)[1024] = buffers[calls++ % std::size(buffers)];
  appStrcpy(buffer, text.c_str());
  return buffer;
}

}  // namespace Halvorn
