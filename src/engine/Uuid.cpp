#include "engine/Uuid.h"

#include <cstdint>
#include <stdexcept>
#include <sys/random.h>

namespace Skelder {

std::string UnguessableBytes(size_t count) {
  std::string bytes(count, '\0');
  for (size_t filled = 0; filled < count;) {
    const ssize_t got = getrandom(bytes.data() + filled, count - filled, 0);
    if (got < 0) throw std::runtime_error("The system gives no random bytes");
    filled += static_cast<size_t>(got);
  }
  return bytes;
}

std::string NewUuid() {
  std::string bytes = UnguessableBytes(16);
  bytes[6] = static_cast<char>((bytes[6] & 0x0F) | 0x40);  // version 4
  bytes[8] = static_cast<char>((bytes[8] & 0x3F) | 0x80);  // and its variant
  std::string text;
  for (size_t i = 0; i < bytes.size(); i++) {
    constexpr char digits[] = "0123456789abcdef";
    if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
    text += digits[static_cast<uint8_t>(bytes[i]) >> 4];
    text += digits[bytes[i] & 15];
  }
  return text;
}

}  // namespace Skelder
