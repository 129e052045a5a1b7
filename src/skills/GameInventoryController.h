#pragma once

#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// What a player carries.
class GameInventoryController final : public GameNetworkBehaviour {};

}  // namespace Skelder
