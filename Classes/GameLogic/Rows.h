#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"

// Helpers of the model's own sources.
namespace Halvorn::Data {

// A column of an object's configuration row, for getters that must stand an object without one: they then answer 0 or
// an empty text, and the assertion is logged. `As` narrows the column.
template <class As = void, class Row, class T>
auto column(const Row* row, T Row::* member, const char* assertion) {
  const bool known = HALVORN_CHECK(row, assertion);
  if constexpr (std::is_array_v<T> || std::is_pointer_v<T>) {
    return known ? static_cast<const char*>(row->*member) : "";
  } else {
    using Result = std::conditional_t<std::is_void_v<As>, T, As>;
    return known ? static_cast<Result>(row->*member) : Result{};
  }
}

// The whole part of a number that the server may have sent, which can be anything.
inline int32_t toInt(double value) {
  using Limits = std::numeric_limits<int32_t>;
  if (std::isnan(value)) return 0;
  if (value >= Limits::max()) return Limits::max();
  if (value <= Limits::min()) return Limits::min();
  return static_cast<int32_t>(value);
}

}  // namespace Halvorn::Data
