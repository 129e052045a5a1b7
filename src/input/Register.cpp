/*
 * Registers the input controllers as components and gives the factory the table that ties five
 * input types to their systems.
 */
#include "engine/Template.h"
#include "input/GameInputController.h"
#include "input/GameInputSystemFactory.h"
#include "input/NotifyTeamInputSystem.h"
#include "input/PlayerInputSystems.h"
#include "input/TeamInputController.h"
#include "match/MatchComponents.h"

namespace Skelder {

void RegisterInputComponents(ComponentRegistry& registry) {
  registry.Add<GameInputController>();
  registry.Add<TeamInputController>();
}

std::span<const InputSystemRow> PlayerInputs() {
  // Static, because the span and the row pointer from FindRow outlive this call. In each row, the
  // input class must be the one declared with that type, since CreateInputSystem casts without a
  // check.
  static constexpr InputSystemRow Rows[] = {
      {InputType::Move, CreateInputSystem<MoveGameInputSystem, MoveGameInput>},
      {InputType::Sticker, CreateInputSystem<StickerGameInputSystem, StickerGameInput>},
      {InputType::LandingPosition, CreateInputSystem<LandingPositionInputSystem, LandingPositionInput>},
      {InputType::LandingSticker, CreateInputSystem<LandingStickerGameInputSystem, LandingStickerGameInput>},
      {InputType::NotifyTeam, CreateInputSystem<NotifyTeamInputSystem, NotifyTeamInput>},
  };
  return Rows;
}

}  // namespace Skelder
