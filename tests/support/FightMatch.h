#pragma once

#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "match/GameObjectFactory.h"
#include "match/client/MatchSpawnerClient.h"
#include "skills/inventory/GameInventoryController.h"
#include "support/PlayersMatch.h"

namespace Skelder {

class MainPlayerHolder;

// The game's own animals and things on empty ground, on a server and its clients.
//
//   FightMatch match;
//   auto& fox = match.Join("fox", "cat", {0, 0, 0});
//   match.Arm(match.PlayerOf(fox), SkillCategory::Gun);
//   match.Shoot(fox, {0, 1}, InventorySlotType::ThirdWeapon);
struct FightMatch : TestMatch {
  explicit FightMatch(double delaySeconds = 0, double loss = 0)
      : FightMatch(Kind::OnServer, delaySeconds, loss) {}
  // Inside the client only "host" can join.
  explicit FightMatch(Kind kind, double delaySeconds = 0, double loss = 0);
  ~FightMatch();

  Participant& Join(const std::string& id, const std::string& character, Vec3 position,
                    const std::string& team = "");
  // On the server: a Rare weapon, in the slot that takes it.
  InventorySlotType Arm(SceneObject& player, SkillCategory weapon);
  // On the client of a player, as its weapon's button does.
  bool Shoot(Participant& client, Vec2 direction, InventorySlotType slot);
  bool UseSpecial(Participant& client, Vec2 direction = {0, 1});
  // The same rock in every world.
  void AddRock(Vec3 position, float radius);

  // Before a client's match fills: whoever draws it joins here.
  std::function<void(World&, MatchSpawnerClient&, MainPlayerHolder&)> Watch;

  std::shared_ptr<IContent> Content = AssetBundleLibrary::OpenLocalBundle();
  AssetBundleWrapper Bundle{Content};
  std::shared_ptr<GameConfig> Config = std::make_shared<GameConfig>(Bundle);
  ComponentRegistry Registry;

private:
  struct ClientSide;
  class PlayerSpawner;
  void Prepare(Participant& participant);

  std::unique_ptr<PlayerSpawner> _playerSpawner;
  std::vector<std::unique_ptr<ClientSide>> _sides;
};

}  // namespace Skelder
