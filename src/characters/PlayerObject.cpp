#include "characters/PlayerObject.h"

#include "characters/HealthController.h"
#include "characters/MovementController.h"
#include "core/CharactersConfigObject.h"
#include "engine/Template.h"

namespace Skelder {

SceneObject& CreatePlayerObject(World& world, const CharacterObject& character, Vec3 position) {
  return world.Service<TemplateLibrary>().Create(
      character.ControllerPrefab, nullptr, [&](SceneObject& player) {
        player.SetPosition(position);
        if (auto* health = player.Get<HealthController>())
          health->SetBase(character.MaxHealth, character.MaxShield);
        if (auto* movement = player.Get<MovementController>())
          movement->SetBase(character.Speed, character.LakeSpeed, character.IgnoreKnockBack);
      });
}

}  // namespace Skelder
