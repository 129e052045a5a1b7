#pragma once

#include <functional>
#include <vector>

#include "engine/Fields.h"
#include "engine/Math.h"
#include "skills/SkillTypes.h"

namespace Skelder {

class DroppableController;
class GameInventoryController;
class SceneObject;
class SkillProfile;

// Whether there is a free slot for it, or it is a better weapon than the one that it would replace.
bool IsImprovement(const GameInventoryController& inventory, const SkillProfile& item);

// What an animal's passive fetches for it from the ground.
struct ItemWish {
  float Radius = 0;                       // so far around the player
  float IgnoreRadius = 0;                 // what lies nearer is left to the player
  std::vector<SkillCategory> Categories;  // besides consumables
  bool DoesHealHasPriority = false;       // potions come first
  static constexpr auto Fields =
      FieldList(Field("Radius", &ItemWish::Radius), Field("IgnoreRadius", &ItemWish::IgnoreRadius),
                Field("Categories", &ItemWish::Categories),
                Field("DoesHealHasPriority", &ItemWish::DoesHealHasPriority));
};

// The rarest item that the player sees and can use, and the nearest of equals. `mayFetch` gets each item and
// the way to it. Null when there is none.
DroppableController* ChooseItem(const SceneObject& player, const ItemWish& wish,
                                const std::function<bool(const DroppableController&, Vec3 way)>& mayFetch);

}  // namespace Skelder
