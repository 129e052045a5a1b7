#pragma once

#include <memory>
#include <span>

#include "input/GameInput.h"
#include "input/GameInputSystem.h"
#include "skills/SkillTypes.h"

namespace Skelder {

// Says which system carries out an input. For some inputs the skill in the slot decides too: for a shot the
// style of the weapon, for a special, a consumable or a cancellation the kind of the skill.
struct InputSystemRow {
  InputType Type;
  std::unique_ptr<GameInputSystem> (*Create)(SceneObject& player, const GameInput& input);
  SkillSubCategory Skill = SkillSubCategory::None;
  SkillCategory Style = SkillCategory::None;
};

// A row's Create for systems that take the player and the input.
template <class System, class Input>
std::unique_ptr<GameInputSystem> CreateInputSystem(SceneObject& player, const GameInput& input) {
  return std::make_unique<System>(player, static_cast<const Input&>(input));
}

// Each family has the rows of its own systems, in the Register.cpp beside them.
std::span<const InputSystemRow> PlayerInputs();
std::span<const InputSystemRow> InventoryInputs();
std::span<const InputSystemRow> ProjectileInputs();
std::span<const InputSystemRow> BombInputs();
std::span<const InputSystemRow> PlacedInputs();
std::span<const InputSystemRow> SpecialInputs();

namespace GameInputSystemFactory {

// An input for which there is nothing, perhaps because the player doesn't carry what it takes, gets a system
// that refuses it.
std::unique_ptr<GameInputSystem> CreateSystem(SceneObject& player, const GameInput& input,
                                              InputPhases phases);

}  // namespace GameInputSystemFactory

}  // namespace Skelder
