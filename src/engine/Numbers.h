#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <utility>

// Use only these functions to convert real numbers to integers. They return the nearest possible integer if
// the number is out of range, which is undefined for a plain cast, and 0 if it isn't a number.
namespace Skelder {

template <class Int = int32_t, class Real>
Int Saturate(Real whole) {
  static_assert(std::is_integral_v<Int> && std::is_floating_point_v<Real>);
  constexpr Int lowest = std::numeric_limits<Int>::min();
  constexpr Int highest = std::numeric_limits<Int>::max();
  if (std::isnan(whole)) return 0;
  if (whole <= static_cast<Real>(lowest)) return lowest;
  if (whole >= static_cast<Real>(highest)) return highest;
  return static_cast<Int>(whole);
}

template <class Int = int32_t, class Real>
Int Truncate(Real value) {
  return Saturate<Int>(std::trunc(value));
}

template <class Int = int32_t, class Real>
Int RoundUp(Real value) {
  return Saturate<Int>(std::ceil(value));
}

template <class Int = int32_t, class Real>
Int RoundDown(Real value) {
  return Saturate<Int>(std::floor(value));
}

// Returns the nearest integer, and the even one if two are equally near: 0.5 gives 0, and both 1.5 and 2.5
// give 2.
template <class Int = int32_t, class Real>
Int RoundHalfEven(Real value) {
  return Saturate<Int>(std::nearbyint(value));
}

template <class Int, class From>
Int ClampTo(From value) {
  static_assert(std::is_integral_v<Int> && std::is_integral_v<From>);
  if (std::cmp_less(value, std::numeric_limits<Int>::min())) return std::numeric_limits<Int>::min();
  if (std::cmp_greater(value, std::numeric_limits<Int>::max())) return std::numeric_limits<Int>::max();
  return static_cast<Int>(value);
}

}  // namespace Skelder
