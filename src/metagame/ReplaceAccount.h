#pragma once

#include "metagame/Player.h"

namespace Skelder {

// Stores another account in place of the device's present one, and forgets the first animals of the present
// one. The trophy road would otherwise give them to the other account.
void ReplaceAccount(Player& player, const std::string& accessToken, const std::string& publicId);

}  // namespace Skelder
