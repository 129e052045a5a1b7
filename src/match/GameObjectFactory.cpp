#include "match/GameObjectFactory.h"

#include <array>

#include "characters/MovementSyncController.h"
#include "characters/PlayerController.h"
#include "characters/PlayerObject.h"
#include "characters/Shield.h"
#include "core/GameConfig.h"
#include "engine/CodeNeeds.h"
#include "match/GrassBiteController.h"
#include "match/LandingController.h"
#include "match/MatchRefereeLocal.h"
#include "match/PlayerSpectatorController.h"
#include "match/RedZoneController.h"
#include "skills/bombs/BombProjectileController.h"
#include "skills/bombs/BoomerangController.h"
#include "skills/bombs/FireAreaDamageController.h"
#include "skills/bombs/TimeBombController.h"
#include "skills/drops/DroppableController.h"
#include "skills/placed/BarrelController.h"
#include "skills/placed/DestructibleBoxController.h"
#include "skills/placed/EggLandmineController.h"
#include "skills/placed/TrapController.h"
#include "skills/projectiles/ProjectileController.h"

namespace Skelder {

std::string_view GameObjectFactory::GetNetworkPrefabFromType(GameNetworkPrefabType type) {
  static const std::array<std::string_view, GameNetworkPrefabTypeCount> names{
      TemplateWith<"MatchNetworkReferee", MatchReferee>.Name,
      TemplateWith<"MatchNetworkRefereeLocal", MatchRefereeLocal>.Name,
      "PlayerController",
      TemplateWith<"ProjectileController", ProjectileController>.Name,
      TemplateWith<"TimeBombInflictDamageController", TimeBombInflictDamageController>.Name,
      TemplateWith<"TimeBombMolotovController", TimeBombMolotovController>.Name,
      TemplateWith<"RedZoneController", RedZoneController>.Name,
      TemplateWith<"DroppableController", DroppableController>.Name,
      TemplateWith<"PlayerSpectatorController", PlayerSpectatorController>.Name,
      TemplateWith<"LandingController", LandingController>.Name,
      TemplateWith<"BoomerangController", BoomerangController>.Name,
      TemplateWith<"TrapController", TrapController>.Name,
      TemplateWith<"DestructibleBoxController", DestructibleBoxController>.Name,
      TemplateWith<"FireAreaDamageController", FireAreaDamageController>.Name,
      TemplateWith<"BombProjectileController", BombProjectileController>.Name,
      TemplateWith<"EggLandmineController", EggLandmineController>.Name,
      TemplateWith<"MovementSyncController", MovementSyncController>.Name,
      TemplateWith<"GrassBiteController", GrassBiteController>.Name,
      TemplateWith<"BarrelController", BarrelController>.Name,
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
