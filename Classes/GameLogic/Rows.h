#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"

// Helpers of the model's own source files.
namespace Halvorn::Data {

// Returns a column of an object's row in the configuration, converted to `As`. An object can lack its row (null): then
// this function logs the assertion, and returns 0 or an empty text.
//
//   return column<uint16_t>(base_, &SItemBaseData::icon, "GetIconId() m_pBase");
template <class As = void, class Row, class T>
auto column(const Row* row, T Row::* member, const char* assertion) {
  const bool hasRow = HALVORN_CHECK(row, assertion);
  constexpr bool kIsText = std::is_array_v<T> || std::is_pointer_v<T>;
  if constexpr (kIsText) {
    return hasRow ? static_cast<const char*>(row->*member) : "";
  } else {
    using Result = std::conditional_t<std::is_void_v<As>, T, As>;
    return hasRow ? static_cast<Result>(row->*member) : Result{};
  }
}

// Returns the whole part of a number, limited to the range of int32_t, and 0 for NaN. The server can send any number.
inline int32_t toInt(double value) {
  using Limits = std::numeric_limits<int32_t>;
  if (std::isnan(value)) return 0;
  if (value >= Limits::max()) return Limits::max();
  if (value <= Limits::min()) return Limits::min();
  return static_cast<int32_t>(value);
}

}  // namespace Halvorn::Data
