/*
 * Turns bytes into Base64 text and back, three bytes to four digits of 6 bits each.
 */
#include "engine/Base64.h"

#include <cstdint>
#include <cstring>

namespace Skelder {

namespace {
constexpr char Digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}

std::string ToBase64(const std::string& bytes) {
  std::string text;
  for (size_t i = 0; i < bytes.size(); i += 3) {
    uint32_t three = 0;
    for (size_t k = 0; k < 3; k++) three = three << 8 | (i + k < bytes.size() ? uint8_t(bytes[i + k]) : 0);
    // A last group of n bytes gives n + 1 digits, and '=' fills the rest: the single byte "A"
    // becomes "QQ==".
    for (size_t k = 0; k < 4; k++) text += i + k <= bytes.size() ? Digits[three >> (18 - 6 * k) & 63] : '=';
  }
  return text;
}

std::string FromBase64(const std::string& text) {
  std::string bytes;
  uint32_t bits = 0;
  int count = 0;
  for (char letter : text) {
    // strchr would also find the zero that ends Digits, so a zero letter is sorted out first.
    const char* digit = letter ? std::strchr(Digits, letter) : nullptr;
    if (!digit) break;
    bits = bits << 6 | static_cast<uint32_t>(digit - Digits);
    count += 6;
    // Bits that don't fill a byte wait for the next digit. At the end they are dropped, such as
    // the last 4 of the 12 bits in "QQ".
    if (count >= 8) bytes += static_cast<char>(bits >> (count -= 8) & 255);
  }
  return bytes;
}

}  // namespace Skelder
