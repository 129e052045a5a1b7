#include "Fighter.h"

#include <iostream>

#include "characters/HealthController.h"
#include "characters/VisibilityController.h"
#include "engine/navigation/Navigation.h"
#include "skills/Owner.h"
#include "skills/drops/DroppableController.h"
#include "skills/inventory/GameInventoryController.h"

namespace Skelder {

namespace {

void Say(const std::string& line) {
  std::cout << line << std::endl;
}

template <class T, class Filter>
SceneObject* Nearest(World& world, Vec3 place, Filter&& isWanted) {
  SceneObject* nearest = nullptr;
  for (T* found : world.FindAll<T>()) {
    SceneObject& object = found->GetObject();
    if (isWanted(*found) &&
        (!nearest || Distance(place, object.Position()) < Distance(place, nearest->Position())))
      nearest = &object;
  }
  return nearest;
}

}  // namespace

Fighter::Fighter(MatchPlayer& player)
    : _player(player),
      _refusals(player.MainPlayer.InputHolder.OnSlotError.Connect(
          [](InventorySlotType slot, const std::string& text) {
            Say("Refused: " + std::string(NameOf(slot)) + " " + text);
          })) {}

SceneObject* Fighter::NearestEnemy() const {
  const SceneObject& self = _player.MainPlayer.Behaviour()->GetObject();
  const auto* eyes = self.Get<VisibilityController>();
  return Nearest<PlayerController>(_player.TheWorld, self.Position(),
                                   [&, own = Owner::Of(self)](const PlayerController& other) {
                                     const auto* health = other.Get<HealthController>();
                                     const auto* seen = other.Get<VisibilityController>();
                                     return !own.IsFriend(other.GetObject()) && health && !health->IsDead() &&
                                            seen && seen->IsVisibleBy(eyes) != VisibilityStatus::Invisibile;
                                   });
}

SceneObject* Fighter::NearestItem() const {
  const SceneObject& self = _player.MainPlayer.Behaviour()->GetObject();
  const auto& inventory = *self.Get<GameInventoryController>();
  return Nearest<DroppableController>(
      _player.TheWorld, self.Position(), [&](const DroppableController& item) {
        return item.SkillProfile() && inventory.HasFreeSlotOfCategory(item.SkillProfile()->Category());
      });
}

void Fighter::GoTo(Vec3 place) {
  constexpr int lookAgain = 30;
  constexpr float reached = 0.5f;
  const Vec3 self = _player.MainPlayer.Behaviour()->GetObject().Position();
  if (_steps % lookAgain == 0 || _way.empty())
    if (!Navigation::Of(_player.TheWorld).FindPath(self, place, _way)) _way = {place};
  while (_way.size() > 1 && Distance(ToVector2(_way.front()), ToVector2(self)) < reached)
    _way.erase(_way.begin());
  const Vec2 direction = ToVector2(_way.front() - self);
  if (direction.Length() > 0.1f) _player.MainPlayer.InputHolder.MoveInput(direction);
}

void Fighter::TellWhatItHolds() {
  const GameInventoryHolder& inventory = _player.MainPlayer.InventoryHolder;
  std::string held;
  for (int slot = 1; slot <= 8; slot++)
    if (const SkillProfile* skill = inventory.GetSkillProfileInSlot(static_cast<InventorySlotType>(slot)))
      held += " " + std::string(NameOf(skill->Category())) + "/" + std::string(NameOf(skill->Rarity()));
  if (std::exchange(_held, held) != held) Say("Holds" + held);
}

void Fighter::Play() {
  constexpr float tooFar = 0.7f;  // as a share of the weapon's range
  MainPlayerHolder& own = _player.MainPlayer;
  if (!own.IsLocal() || own.Behaviour()->Get<HealthController>()->IsDead()) return;
  _steps++;
  TellWhatItHolds();
  const auto& health = *own.Behaviour()->Get<HealthController>();
  const GameInventoryHolder& inventory = own.InventoryHolder;
  if (health.CurrentHealth() < health.MaxHealth() * 2 / 3 && _steps % 60 == 0 &&
      inventory.HasSkillInSlot(InventorySlotType::FirstPotion)) {
    Say("Drinks at " + std::to_string(health.CurrentHealth()));
    own.InputHolder.UsePotionInput();
  }
  const Vec3 self = own.Behaviour()->GetObject().Position();
  SceneObject *enemy = NearestEnemy(), *item = NearestItem();
  for (InventorySlotType slot : GameInventoryController::WeaponsSlots) {
    const SkillProfile* weapon = inventory.GetSkillProfileInSlot(slot);
    if (!enemy || !weapon) continue;
    const float range = weapon->Get<NetworkDataType::Range, float>();
    if (Distance(enemy->Position(), self) > range * tooFar || !inventory.CanUseSkillInSlot(slot)) continue;
    if (_uses[slot]++ % 5 == 0)
      Say("Uses " + std::string(NameOf(weapon->Category())) + " for the " + std::to_string(_uses[slot]) +
          ". time");
    own.InputHolder.AutoAimInput(slot);
    break;
  }
  const bool isArmed = inventory.Behaviour()->GetWeaponsCount() > 0;
  if (item && (!isArmed || !enemy || Distance(item->Position(), self) < 6)) return GoTo(item->Position());
  // Players can't shoot in water.
  GoTo(enemy && isArmed && !inventory.Behaviour()->IsHelpless() ? enemy->Position() : Vec3{});
}

}  // namespace Skelder
