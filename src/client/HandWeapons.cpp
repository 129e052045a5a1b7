/*
 * Turns keys and the mouse into weapon inputs for GameInputHolder. OnFrame reads the window,
 * remembers the held slot in _slot and lets Point refresh _direction; FixedUpdateLoop then sends
 * that pair as aim on each fixed step. When the held slot changes, LetGo ends the aim of the old
 * slot with a shot or a buffered input. One-off actions such as the potion bypass this state and
 * go straight from a key press to the inputs.
 */
#include "client/HandWeapons.h"

#include "engine/canvas/CanvasSystem.h"
#include "engine/view/Camera.h"
#include "input/GameInputHolder.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

class HandWeapons final : public GameBehaviour, public IFrameObserver, public IGameFixedUpdateObserver {
public:
  GameInputHolder* Inputs = nullptr;

  void OnFrame() override {
    static constexpr std::pair<Key, InventorySlotType> Buttons[] = {
        {Key::D1, InventorySlotType::FirstWeapon},
        {Key::D2, InventorySlotType::SecondWeapon},
        {Key::D3, InventorySlotType::ThirdWeapon}};
    const WindowInput& input = GetWorld().Service<CanvasSystem>().Window().Input();
    // Repeats are skipped, so a key that stays down uses its item once.
    for (const KeyEvent& key : input.Keys)
      if (key.Down && !key.IsRepeat) Use(key.Which);
    auto held = InventorySlotType::None;
    // The last match wins: with 1 and 3 held and both slots filled, the third weapon is aimed.
    // Releasing 3 then shoots it and goes over to the first.
    for (auto [key, slot] : Buttons)
      if (input.IsHeld(key) && Get<GameInventoryController>()->HasSkillInSlot(slot)) held = slot;
    // LetGo reads _slot and _direction, so it has to run before both are overwritten for the new
    // slot.
    if (_slot != InventorySlotType::None && held != _slot) LetGo();
    _slot = held;
    if (_slot != InventorySlotType::None) Point(input.MousePosition);
  }

  void FixedUpdateLoop() override {
    const auto& inventory = *Get<GameInventoryController>();
    if (!inventory.HasSkillInSlot(_slot)) return;
    if (inventory.IsAimShootSkill(_slot)) {
      Inputs->AddAimShootInput(_direction, _slot, false);
    } else if (inventory.IsDynamicAimSkill(_slot)) {
      Inputs->AddDynamicAimInput(_direction, _slot, false);
    } else {
      Inputs->AimInput(_direction, _slot, false, inventory.CanUseSkill(_slot));
    }
  }

private:
  void Use(Key key) {
    if (key == Key::Q) Inputs->UsePotionInput();
    if (key == Key::E) Inputs->UseConsumableInput(InventorySlotType::FirstConsumable);
    if (key == Key::F) UseSpecial();
    if (key == Key::R) Inputs->UseConsumableInput(InventorySlotType::SecondConsumable);
  }

  void UseSpecial() {
    const auto& inventory = *Get<GameInventoryController>();
    const SkillProfile* special = inventory.GetSkillInSlot(InventorySlotType::Special);
    // A special in use is ended by the same key if it can be cancelled; otherwise the press counts
    // as a new use.
    if (special && special->IsCancellable() && inventory.IsDynamicSkillInUse(special->SubCategory())) {
      Inputs->SpecialCanceled();
    } else {
      Inputs->SpecialInputDown({});
    }
  }

  // As long as the way to that point, in ranges of the weapon.
  void Point(Vec2 mouse) {
    auto eyes = GetWorld().FindByTag("MainCamera");
    const SkillProfile* skill = Get<GameInventoryController>()->GetSkillInSlot(_slot);
    // Without a camera or a skill the last direction stays in force, as it does below for a ray
    // that never comes down.
    if (eyes.empty() || !skill) return;
    WorldRay ray = eyes[0]->Get<Camera>()->ScreenToRay(mouse);
    if (ray.Direction.y >= 0) return;
    // Follows the ray to height 0. From a height of 10 with a Direction.y of -0.5, the factor is
    // 20. The check above keeps the divisor from being zero.
    Vec3 ground = ray.Origin + ray.Direction * (-ray.Origin.y / ray.Direction.y);
    float range = skill->Get<NetworkDataType::Range, float>();
    // With a range of 8, a point 4 away gives a length of 0.5; the bound of 1 stands for the full
    // range.
    _direction = Limited(ToVector2(ground - GetObject().Position()) / range, 1);
  }

  void LetGo() {
    constexpr Ticks KeptBefore(30);
    const auto& inventory = *Get<GameInventoryController>();
    // The extra tick puts the buffered shot after the remaining time. With 29 ticks left, wait is
    // 30 and the shot is kept; with 30 left, it is 31 and the shot is lost.
    Ticks wait = inventory.RemainingTimeToUseSkill(_slot) + Ticks(1);
    bool isReady = inventory.CanUseSkill(_slot), isLost = !isReady && wait > KeptBefore;
    if (!isReady && !isLost) return Inputs->BufferInput(wait, _direction, _slot, false);
    if (inventory.IsAimShootSkill(_slot)) return Inputs->AddStopAimShootInput(_slot, _direction, isLost);
    if (inventory.IsDynamicAimSkill(_slot)) {
      Inputs->AddStopAimDynamicInput(_slot, isLost);
    } else {
      Inputs->AddStopAimingInput();
    }
    Inputs->ShootInput(_direction, _slot, isLost);
  }

  InventorySlotType _slot = InventorySlotType::None;
  Vec2 _direction{0, 1};
};

}  // namespace

void AimByHand(SceneObject& player, GameInputHolder& inputs) {
  // The component keeps a bare pointer, so the inputs must outlive it.
  player.Add<HandWeapons>().Inputs = &inputs;
}

}  // namespace Skelder
