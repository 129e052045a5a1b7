#include "input/PlayerInputSystems.h"

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "match/BiomeManager.h"
#include "match/LandingPositionPlayerController.h"
#include "match/LandingSticker.h"
#include "match/MatchRefereeHolder.h"

namespace Skelder {

// A move that was made before the player was locked is still on its way.
bool MoveGameInputSystem::PreValidate(NetworkErrorType&) {
  const auto& movement = *Get<MovementController>();
  if (Get<HealthController>()->IsDead()) return false;
  return !movement.IsLocked() || _input.InputTick < movement.Tick();
}

void MoveGameInputSystem::ExecuteLogic() {
  Get<MovementController>()->Move(_input);
}

bool LandingPositionInputSystem::PreValidate(NetworkErrorType&) {
  constexpr Ticks LastChange(60);
  const MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  return referee && referee->State() == MatchState::Lobby && referee->TicksToStartMatch() > LastChange &&
         Core().BiomeManager->Contains(_input.Point);
}

void LandingPositionInputSystem::ExecuteLogic() {
  if (auto* landing = Get<LandingPositionPlayerController>()) landing->UpdatePosition(_input.Position());
}

// The server shows them on everybody's landing map.
void LandingStickerGameInputSystem::ExecuteLogic() {
  if (Core().IsServer()) Player().GetOrAdd<LandingSticker>().AddSticker(_input.Type);
}

void StickerGameInputSystem::ExecutePosNotify() {
  Player().Each<ISticker>([&](ISticker& observer) { observer.ShowSticker(_input.Type); });
}

}  // namespace Skelder
