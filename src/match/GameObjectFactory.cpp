#include "match/GameObjectFactory.h"

#include <array>

#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "characters/Shield.h"
#include "core/GameConfig.h"

namespace Skelder {

std::string_view GameObjectFactory::GetNetworkPrefabFromType(GameNetworkPrefabType type) {
  static constexpr std::array<std::string_view, GameNetworkPrefabTypeCount> names{
      "MatchNetworkReferee",
      "MatchNetworkRefereeLocal",
      "PlayerController",
      "ProjectileController",
      "TimeBombInflictDamageController",
      "TimeBombMolotovController",
      "RedZoneController",
      "DroppableController",
      "PlayerSpectatorController",
      "LandingController",
      "BoomerangController",
      "TrapController",
      "DestructibleBoxController",
      "FireAreaDamageController",
      "BombProjectileController",
      "EggLandmineController",
      "MovementSyncController",
      "GrassBiteController",
      "BarrelController",
  };
  auto index = static_cast<size_t>(type);
  return index < names.size() ? names[index] : "";
}

SceneObject& GameObjectFactory::CreateNetworkObject(GameNetworkPrefabType type, Vec3 position,
                                                    Quat rotation) {
  return _world.Service<TemplateLibrary>().Create(std::string(GetNetworkPrefabFromType(type)), position,
                                                  rotation);
}

SceneObject& GameObjectFactory::Create(const std::string& name, SceneObject* parent) {
  return _world.Service<TemplateLibrary>().Create(name, parent);
}

std::vector<Vec3> GameObjectFactory::TakeMarkers(const std::string& name) {
  SceneObject& markers = Create(name);
  std::vector<Vec3> places;
  std::function<void(const SceneObject&)> collect = [&](const SceneObject& object) {
    for (const SceneObject* child : object.Children()) {
      places.push_back(child->Position());
      collect(*child);
    }
  };
  collect(markers);
  _world.Destroy(&markers);
  return places;
}

SceneObject& GameObjectFactory::CreateLobbyPlayer(PlayerProfile profile, Vec3 position) {
  const CharacterObject* character = _config.CharactersConfig.GetCharacterByKey(profile.CharacterKey);
  if (!character) {
    character = &_config.CharactersConfig.GetRandomCharacter(_world.Simulation);
    LogWarning("there is no character \"" + profile.CharacterKey + "\": " + profile.PlayerId + " plays the " +
               character->Key);
    profile.CharacterKey = character->Key;
  }
  SceneObject& player = CreatePlayerObject(_world, *character, position);
  player.Get<PlayerController>()->Setup(std::move(profile), false);
  if (_isTutorialBotMatch) player.Add<Shield>().DamageMultiplier = 0.5f;
  return player;
}

}  // namespace Skelder
