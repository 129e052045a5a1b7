#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/Bytes.h"

// How a player's access token reaches the match server unread. The server sends each connection a challenge
// of its own; the client seals challenge and token to the servers' public key. A sealed token that was
// overheard answers no other challenge.
namespace Skelder::TokenSeal {

using Key = std::array<uint8_t, 32>;
using Challenge = std::array<uint8_t, 32>;

Challenge MakeChallenge();
Key PublicKeyOf(const Key& secret);
// As the key files hold it: 64 hexadecimal digits. Throws std::invalid_argument.
Key ReadKey(std::string_view text);

// A match server keeps only this hash of a token, to know the token again.
using Hash = std::array<uint8_t, 32>;
Hash HashOf(std::string_view token);

std::string Seal(const Key& serverKey, const Challenge& challenge, const std::string& token);
// None when it was sealed to another key or for another challenge.
std::optional<std::string> Open(const Key& secret, const Challenge& challenge, const std::string& sealed);

}  // namespace Skelder::TokenSeal
