#pragma once

#include "core/AssetBundleLibrary.h"
#include "core/GameConfig.h"
#include "match/GameObjectFactory.h"
#include "match/client/MatchSpawnerClient.h"
#include "skills/inventory/GameInventoryController.h"
#include "support/PlayersMatch.h"

namespace Skelder {

class MainPlayerHolder;

// A match with the game's own animals and things on empty ground, with a server and its clients.
//
//   FightMatch match;
//   auto& fox = match.Join("fox", "cat", {0, 0, 0});
//   match.Arm(match.PlayerOf(fox), SkillCategory::Gun);
//   match.Shoot(fox, {0, 1}, InventorySlotType::ThirdWeapon);
struct FightMatch : TestMatch {
  explicit FightMatch(double delaySeconds = 0, double loss = 0)
      : FightMatch(Kind::OnServer, delaySeconds, loss) {}
  // In a match inside the client, only "host" can join.
  explicit FightMatch(Kind kind, double delaySeconds = 0, double loss = 0);
  ~FightMatch();

  Participant& Join(const std::string& id, const std::string& character, Vec3 position,
                    const std::string& team = "");
  // Gives a player a weapon on the server. Returns its slot.
  InventorySlotType Arm(SceneObject& player, SkillCategory weapon, SkillRarity rarity = SkillRarity::Rare);
  // Shoots on a player's client, in the same way as the weapon's button.
  bool Shoot(Participant& client, Vec2 direction, InventorySlotType slot);
  bool UseSpecial(Participant& client, Vec2 direction = {0, 1});
  // Adds the same rock to all worlds. Like the trees and walls of an arena, it has no network id.
  void AddRock(Vec3 position, float radius);
  // Returns how often each rock has been hit since the last call: on the server, and then on each client.
  std::vector<std::vector<int>> HitsOnRocks();

  // Called before a client's match has any objects. Code that draws the match is added here.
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
