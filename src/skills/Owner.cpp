/*
 * Stores a player's network id and team once, so that later comparisons need only the other
 * object's current team. TeamOf gives 0 while there is no referee.
 */
#include "skills/Owner.h"

#include "characters/PlayerController.h"
#include "match/MatchRefereeHolder.h"

namespace Skelder {

namespace {
uint8_t TeamOf(const PlayerController& player) {
  const MatchReferee* referee = player.Core().Match.RefereeHolder->MatchReferee();
  return referee ? referee->TeamManager.GetTeamId(player.NetId()) : 0;
}
}  // namespace

Owner Owner::Of(const SceneObject& player) {
  const auto* controller = player.Get<PlayerController>();
  return {controller->NetId(), TeamOf(*controller)};
}

bool Owner::IsFriend(const SceneObject& other) const {
  // An object without a PlayerController gives null and is no friend.
  const auto* player = other.Get<PlayerController>();
  return player && (player->NetId() == PlayerNetId || TeamOf(*player) == TeamId);
}

}  // namespace Skelder
