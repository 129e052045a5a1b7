#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/Bytes.h"

// Encrypts a player's access token on its way to the match server. The server sends each connection a new
// challenge. The client encrypts challenge and token with the servers' public key, so an intercepted message
// is useless on another connection.
namespace Skelder::TokenSeal {

using Key = std::array<uint8_t, 32>;
using Challenge = std::array<uint8_t, 32>;

Challenge MakeChallenge();
Key PublicKeyOf(const Key& secret);
// Reads a key from the 64 hexadecimal digits in a key file. Throws std::invalid_argument.
Key ReadKey(std::string_view text);

// The match server stores only this hash, to recognise the token later.
using Hash = std::array<uint8_t, 32>;
Hash HashOf(std::string_view token);

std::string Seal(const Key& serverKey, const Challenge& challenge, const std::string& token);
// Returns nothing if the token was encrypted with another key or for another challenge.
std::optional<std::string> Open(const Key& secret, const Challenge& challenge, const std::string& sealed);

}  // namespace Skelder::TokenSeal
