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

// True if there is a free slot for the item, or if it is better than the one that it would replace.
bool IsImprovement(const GameInventoryController& inventory, const SkillProfile& item);

// Which items an animal's passive ability takes from the ground.
struct ItemWish {
  float Radius = 0;                       // how far around the player
  float IgnoreRadius = 0;                 // items closer than this are left to the player
  std::vector<SkillCategory> Categories;  // in addition to consumables
  bool DoesHealHasPriority = false;       // potions are chosen first
  static constexpr auto Fields =
      FieldList(Field("Radius", &ItemWish::Radius), Field("IgnoreRadius", &ItemWish::IgnoreRadius),
                Field("Categories", &ItemWish::Categories),
                Field("DoesHealHasPriority", &ItemWish::DoesHealHasPriority));
};

// Returns the rarest item that the player sees and can use; of several equal ones, the nearest. `mayFetch`
// receives each item and the vector to it. Returns null if there is none.
DroppableController* ChooseItem(const SceneObject& player, const ItemWish& wish,
                                const std::function<bool(const DroppableController&, Vec3 way)>& mayFetch);

}  // namespace Skelder
