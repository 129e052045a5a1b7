#include "characters/PlayerObject.h"

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "characters/PlayerController.h"
#include "core/CharactersConfigObject.h"
#include "engine/Template.h"
#include "skills/inventory/GameInventoryController.h"
#include "skills/items/GameplayAttributesFactory.h"

namespace Skelder {

SceneObject& CreatePlayerObject(World& world, const CharacterObject& character, Vec3 position) {
  return world.Service<TemplateLibrary>().Create(
      character.ControllerPrefab, nullptr, [&](SceneObject& player) {
        player.SetPosition(position);
        if (auto* health = player.Get<HealthController>())
          health->SetBase(character.MaxHealth, character.MaxShield);
        if (auto* movement = player.Get<MovementController>())
          movement->SetBase(character.Speed, character.LakeSpeed, character.IgnoreKnockBack);
        if (auto* inventory = player.Get<GameInventoryController>()) inventory->SetBase(character);
      });
}

void InjectGameplayAttributes(SceneObject& player) {
  if (auto factory = GameCore::Of(player.GetWorld()).Match.GameplayAttributesFactory)
    factory->Inject(player.Get<PlayerController>()->PlayerProfile().Items, player);
}

}  // namespace Skelder
