#pragma once

#include "PlayerCaches.h"

namespace Skelder {

// Creates today's offers for a player, which end at midnight UTC. Their ids change each day, because devices
// remember which offers were seen.
protos::DataOfferBundle MakeOffers(const PlayerCaches& player, int64_t now, Random& draws);
// Creates new offers if there are none or if their day is over, and replaces those that the player can't use
// any more.
void RenewOffers(protos::DataOfferBundle& offers, const PlayerCaches& player, int64_t now, Random& draws);

}  // namespace Skelder
