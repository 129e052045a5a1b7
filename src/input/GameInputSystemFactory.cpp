#include "input/GameInputSystemFactory.h"

#include "input/NotifyTeamInputSystem.h"
#include "input/PlayerInputSystems.h"

namespace Skelder {

namespace {

template <class System, class Input>
std::unique_ptr<GameInputSystem> Make(SceneObject& player, const GameInput& input) {
  return std::make_unique<System>(player, static_cast<const Input&>(input));
}

// An input whose system depends on what the player carries has a function of its own here, which looks into
// the slot and may give none.
struct Creator {
  InputType Type;
  std::unique_ptr<GameInputSystem> (*Create)(SceneObject& player, const GameInput& input);
};
constexpr Creator Creators[] = {
    {InputType::Move, Make<MoveGameInputSystem, MoveGameInput>},
    {InputType::Sticker, Make<StickerGameInputSystem, StickerGameInput>},
    {InputType::LandingPosition, Make<LandingPositionInputSystem, LandingPositionInput>},
    {InputType::LandingSticker, Make<LandingStickerGameInputSystem, LandingStickerGameInput>},
    {InputType::NotifyTeam, Make<NotifyTeamInputSystem, NotifyTeamInput>},
};

}  // namespace

std::unique_ptr<GameInputSystem> GameInputSystemFactory::CreateSystem(SceneObject& player,
                                                                      const GameInput& input,
                                                                      InputPhases phases) {
  std::unique_ptr<GameInputSystem> system;
  for (const Creator& creator : Creators)
    if (creator.Type == input.GetInputType()) system = creator.Create(player, input);
  if (!system) system = std::make_unique<GameNullInputSystem>(player);
  system->Phases = phases;
  return system;
}

}  // namespace Skelder
