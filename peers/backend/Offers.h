#pragma once

#include "PlayerCaches.h"

namespace Skelder {

// Today's offers for this player, until midnight UTC. Their ids are new each day: devices remember those that
// were looked at.
protos::DataOfferBundle MakeOffers(const PlayerCaches& player, int64_t now, Random& draws);
// Makes new ones when there are none or their day is over.
void RenewOffers(protos::DataOfferBundle& offers, const PlayerCaches& player, int64_t now, Random& draws);

}  // namespace Skelder
