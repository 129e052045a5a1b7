#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "input/GameInput.h"
#include "input/GameInputSystem.h"
#include "skills/SkillTypes.h"

namespace Skelder {

// Says which system carries out an input. Some inputs also depend on the skill in the slot: a shot on the
// weapon's style; specials, consumables and cancellations on the kind of skill.
struct InputSystemRow {
  InputType Type;
  std::unique_ptr<GameInputSystem> (*Create)(SceneObject& player, const GameInput& input);
  SkillSubCategory Skill = SkillSubCategory::None;
  SkillCategory Style = SkillCategory::None;
  // The component in the player's template that carries out the skill, if there is one. The build checks that
  // animals have it.
  std::string_view Component;
  bool (*HasComponent)(const SceneObject& player) = nullptr;
};

// The `Create` function of a row whose system takes the player and the input.
template <class System, class Input>
std::unique_ptr<GameInputSystem> CreateInputSystem(SceneObject& player, const GameInput& input) {
  return std::make_unique<System>(player, static_cast<const Input&>(input));
}

// Each folder has a function with the rows of its own systems, in its Register.cpp.
std::span<const InputSystemRow> PlayerInputs();
std::span<const InputSystemRow> InventoryInputs();
std::span<const InputSystemRow> ProjectileInputs();
std::span<const InputSystemRow> BombInputs();
std::span<const InputSystemRow> PlacedInputs();
std::span<const InputSystemRow> SpecialInputs();

namespace GameInputSystemFactory {

// Returns a system that refuses the input if no row fits, for example because the player doesn't have the
// item.
std::unique_ptr<GameInputSystem> CreateSystem(SceneObject& player, const GameInput& input,
                                              InputPhases phases);

}  // namespace GameInputSystemFactory

}  // namespace Skelder
