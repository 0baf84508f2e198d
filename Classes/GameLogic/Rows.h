#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"

// Helpers for the source files in Classes/GameLogic.
namespace Halvorn::Data {

// Returns the value of a column in a row of the configuration tables. If the row is null, logs the assertion and
// returns 0 or an empty text: getters use this function, because an object can lack its row. `As` is the type of the
// result. Without it, the result has the type of the column. The "m_pBase" in many assertions means the row.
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

// Returns the whole part of a number, limited to the range of int32_t. Returns 0 for NaN. The server can send any
// number, and a plain conversion of these values would be undefined.
inline int32_t toInt(double value) {
  using Limits = std::numeric_limits<int32_t>;
  if (std::isnan(value)) return 0;
  if (value >= Limits::max()) return Limits::max();
  if (value <= Limits::min()) return Limits::min();
  return static_cast<int32_t>(value);
}

}  // namespace Halvorn::Data
