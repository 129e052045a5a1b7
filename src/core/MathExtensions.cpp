#include "core/MathExtensions.h"

namespace Skelder {

std::string Utils::ConvertToOrdinaryString(int32_t number) {
  int32_t tens = number % 100;
  const char* suffix = "th";
  if (tens < 11 || tens > 13) {
    if (number % 10 == 1) suffix = "st";
    if (number % 10 == 2) suffix = "nd";
    if (number % 10 == 3) suffix = "rd";
  }
  return std::to_string(number) + suffix;
}

}  // namespace Skelder
