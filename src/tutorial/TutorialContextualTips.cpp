/*
 * Reads the contextual tips from the game's configuration and holds the conditions under which
 * each kind fits the match. The conditions look at the player's inventory, health and biome, at
 * what the player sees nearby, and at the state of the match. They change nothing, so they can be
 * checked again and again. Starting a tip creates a sheet for it, and ending the tip destroys that
 * sheet with what was put on it.
 */
#include "tutorial/TutorialContextualTips.h"

#include <algorithm>

#include "bots/brains/SpeciesBots.h"
#include "characters/HealthController.h"
#include "characters/VisibilityController.h"
#include "core/GameConfig.h"
#include "core/Layers.h"
#include "engine/Numbers.h"
#include "match/BiomeController.h"
#include "match/BiomeManager.h"
#include "match/GameplayHelper.h"
#include "skills/drops/DroppableController.h"
#include "tutorial/ReadOneOf.h"

namespace Skelder {

TutorialContextualTips TutorialContextualTips::Read(const GameConfig& config) {
  if (!config.TutorialContextualTips) throw ContentError("config/TutorialContextualTips.json is missing");
  const JsonValue json = config.TutorialContextualTips->Root();
  TutorialContextualTips read;
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "HideDialogDelay") {
      ReadJson(value, read.HideDialogDelay);
    } else if (key != "Tips") {
      JsonDetail::FailUnknownKey(json, key, "HideDialogDelay, Tips");
    }
  });
  // Tips is required, while HideDialogDelay keeps its default if it is absent.
  const JsonValue list = json.Need("Tips");
  for (size_t i = 0; i < list.Size(); i++)
    read.Tips.push_back(
        ReadOneOf<BaseTutorialContextualTip, InitialTutorialContextualTip, SearchWeaponsTutorialContextualTip,
                  CollectWeaponsTutorialContextualTip, LowHealthTutorialContextualTip,
                  KeepAwayRedzoneTutorialContextualTip, GuardsCloserTutorialContextualTip,
                  OnBiomeTutorialContextualTip, PlayersLeftTutorialContextualTip>(list.At(i)));
  return read;
}

void BaseTutorialContextualTip::StartTip() {
  // Counted at the start, not at the end. A tip with a maximum of 1 is therefore no longer ready
  // while it is showing, and the ruler replaces or ends it after its hide delay.
  _showedTips++;
  _sheet = &_screen->MakeSheet("Tip");
}

void BaseTutorialContextualTip::EndTip() {
  if (_sheet) _screen->GetWorld().Destroy(_sheet.Get());
}

// Weapons

bool SearchWeaponsTutorialContextualTip::IsAvailable() const {
  return Player<GameInventoryController>().GetWeaponsCount() < static_cast<int>(WeaponSlots.size());
}

bool CollectWeaponsTutorialContextualTip::IsAvailable() const {
  return Player<GameInventoryController>().GetWeaponsCount() < static_cast<int>(WeaponSlots.size()) &&
         !UsableWeapons().empty();
}

// Decides both which weapons get an arrow and which arrows may stay. A held weapon of the same
// category rules the item out unless the item is rarer: against a held rarity of 2, an item of
// rarity 2 fails and one of rarity 3 passes. An item without a VisibilityController counts as
// visible.
bool CollectWeaponsTutorialContextualTip::IsValid(const DroppableController& item) const {
  const auto& inventory = Player<GameInventoryController>();
  if (!item.SkillProfile()) return false;
  const SkillCategory category = item.SkillProfile()->Category();
  if (!std::ranges::count(inventory.GetAvailableWeaponList(), category)) return false;
  for (InventorySlotType slot : WeaponSlots)
    if (const SkillProfile* held = inventory.GetSkillInSlot(slot);
        held && held->Category() == category && held->Rarity() >= item.SkillProfile()->Rarity())
      return false;
  const auto* visibility = item.Get<VisibilityController>();
  return Distance(item.GetObject().Position(), Screen().Player().Position()) <= _distance &&
         (!visibility ||
          visibility->IsVisibleBy(&Player<VisibilityController>()) != VisibilityStatus::Invisibile);
}

std::vector<SceneObject*> CollectWeaponsTutorialContextualTip::UsableWeapons() const {
  auto found = GameplayHelper::GetVisibleObjectsInRange(Player<VisibilityController>(), _distance,
                                                        static_cast<int32_t>(MaskOf(Layer::Droppable)));
  // The search finds anything on the Droppable layer, so objects that aren't usable weapons are
  // removed here.
  std::erase_if(found, [this](const SceneObject* object) {
    const auto* item = object->Get<DroppableController>();
    return !item || !IsValid(*item);
  });
  return found;
}

void CollectWeaponsTutorialContextualTip::OnFixedUpdate() {
  // Old pairs go first. A pair whose arrow ended with an earlier sheet is dropped here, so the
  // loop below can give the same weapon a new arrow on the current sheet. The predicate may
  // destroy arrows because erase_if calls it once for each pair.
  std::erase_if(_pointers, [this](const auto& pair) {
    const auto& [weapon, pointer] = pair;
    if (weapon && pointer && IsValid(*weapon->template Get<DroppableController>())) return false;
    if (pointer) Screen().GetWorld().Destroy(&pointer->GetObject());
    return true;
  });
  for (SceneObject* weapon : UsableWeapons())
    if (std::ranges::none_of(_pointers, [&](const auto& pair) { return pair.first == weapon; }))
      _pointers.emplace_back(weapon, &Screen().PointAt(Sheet(), *weapon));
}

// Dangers

bool LowHealthTutorialContextualTip::IsAvailable() const {
  const auto& health = Player<HealthController>();
  // The limit is cut to a whole number and is itself excluded. With 0.45 and a maximum of 101 it
  // is 45, so the tip fits at 44 but not at 45.
  return !health.IsDead() &&
         health.CurrentHealth() < Truncate(_healthPercent * static_cast<float>(health.MaxHealth()));
}

bool KeepAwayRedzoneTutorialContextualTip::IsAvailable() const {
  const RedZoneHolder& zone = Screen().Match.RedZoneHolder;
  // Also true outside the zone. With a safe radius of 50 and a distance of 3, the tip fits from 47
  // units off the centre.
  return Distance(Screen().Player().Position(), zone.GetSafePosition()) + _distance >= zone.GetSafeRadius();
}

bool GuardsCloserTutorialContextualTip::IsAvailable() const {
  return std::ranges::any_of(
      GameplayHelper::GetVisibleObjectsInRange(Player<VisibilityController>(), _distance,
                                               static_cast<int32_t>(MaskOf(Layer::Player))),
      [](const SceneObject* seen) { return seen->Get<GuardBotController>() != nullptr; });
}

// The match

bool OnBiomeTutorialContextualTip::IsAvailable() const {
  const BiomeType biome = Player<BiomeController>().CurrentBiome();
  // Without the bush flag, an empty list matches no biome.
  return _isBush ? IsBush(biome) : std::ranges::count(_biomes, biome) > 0;
}

bool PlayersLeftTutorialContextualTip::IsAvailable() const {
  const MatchReferee& referee = Screen().Referee();
  // Guards count like players: with a limit of 5, three players and two guards fit, but a third
  // guard is too many.
  return referee.InGamePlayers().size() + referee.InGameGuards().size() <= static_cast<size_t>(_playersLeft);
}

}  // namespace Skelder
