/*
 * Checks and carries out moves, landing points and stickers. PreValidate looks at the state on
 * arrival, and the work happens in the phase that a system overrides, by handing the payload to
 * components of the player.
 */
#include "input/PlayerInputSystems.h"

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "match/BiomeManager.h"
#include "match/LandingPositionPlayerController.h"
#include "match/LandingSticker.h"
#include "match/MatchRefereeHolder.h"

namespace Skelder {

// The client may have sent this move before it knew that the player was locked.
bool MoveGameInputSystem::PreValidate(NetworkErrorType&) {
  const auto& movement = *Get<MovementController>();
  if (Get<HealthController>()->IsDead()) return Refuse("the player is dead");
  // For a locked player with movement at tick 100, a move for tick 98 still passes, and one for
  // 100 is refused.
  if (movement.IsLocked() && _input.InputTick >= movement.Tick()) return Refuse("the player is locked");
  return true;
}

void MoveGameInputSystem::ExecuteLogic() {
  Get<MovementController>()->Move(_input);
}

bool LandingPositionInputSystem::PreValidate(NetworkErrorType&) {
  constexpr Ticks LastChange(60);
  const MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  if (!referee || referee->State() != MatchState::Lobby)
    return Refuse("nobody lands in this part of the match");
  // With exactly 60 ticks left the change is already refused; with 61 it passes.
  if (referee->TicksToStartMatch() <= LastChange) return Refuse("the match is about to start");
  // Refuse returns false, so it adds the reason without changing the result.
  return Core().BiomeManager->Contains(_input.Point) || Refuse("the place is outside the map");
}

void LandingPositionInputSystem::ExecuteLogic() {
  if (auto* landing = Get<LandingPositionPlayerController>()) landing->UpdatePosition(_input.Position());
}

// The server then shows the sticker on all players' landing maps.
void LandingStickerGameInputSystem::ExecuteLogic() {
  // The component is created with the first sticker and used again for later ones.
  if (Core().IsServer()) Player().GetOrAdd<LandingSticker>().AddSticker(_input.Type);
}

void StickerGameInputSystem::ExecutePosNotify() {
  Player().Each<ISticker>([&](ISticker& observer) { observer.ShowSticker(_input.Type); });
}

}  // namespace Skelder
