#pragma once

#include <cmath>
#include <cstdint>
#include <string>

namespace Skelder {

// Comparisons of numbers that were measured.
namespace MathExtensions {
constexpr float Epsilon = 0.000001f;
inline bool IsZero(float a, float epsilon = Epsilon) {
  return std::abs(a) < epsilon;
}
inline bool EqualsTo(float a, float b = 0, float epsilon = Epsilon) {
  return std::abs(a - b) < epsilon;
}
inline bool GreaterThan(float a, float b = 0, float epsilon = Epsilon) {
  return a > b + epsilon;
}
inline bool GreaterEqualThan(float a, float b = 0, float epsilon = Epsilon) {
  return a > b - epsilon;
}
inline bool LessThan(float a, float b = 0, float epsilon = Epsilon) {
  return a < b - epsilon;
}
}  // namespace MathExtensions

namespace Utils {
// Returns "1st", "2nd", "3rd", "4th", "11th", "21st", "112th".
std::string ConvertToOrdinaryString(int32_t number);
}  // namespace Utils

}  // namespace Skelder
