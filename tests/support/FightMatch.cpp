#include "support/FightMatch.h"

#include "characters/Hit.h"
#include "characters/MainPlayerHolder.h"
#include "engine/physics/Collider.h"
#include "match/MatchComponents.h"
#include "net/ServerSpawnController.h"

namespace Skelder {

class FightMatch::PlayerSpawner final : public IMatchSpawner {
public:
  explicit PlayerSpawner(FightMatch& match) : _match(match) {}
  SceneObject& SpawnRealPlayer(const protos::GetPlayerProfileAnswer& profile) override {
    return _match.Server.Core().Match.GameObjectFactory->CreateLobbyPlayer(PlayerProfile(profile),
                                                                           _match.NextPlayerAt);
  }
  void SpawnRedZone(Tick) override {}

private:
  FightMatch& _match;
};

namespace {
struct Rock final : Component, IHit {
  int Hits = 0;
  void OnReceiveHit(const HitData&) override { Hits++; }
};
}  // namespace

struct FightMatch::ClientSide {
  explicit ClientSide(World& world) : MainPlayer(world), Spawner(world, MainPlayer) {}
  MainPlayerHolder MainPlayer;
  MatchSpawnerClient Spawner;
};

FightMatch::FightMatch(Kind kind, double delaySeconds, double loss) : TestMatch(kind) {
  Wire.Weather.DelaySeconds = delaySeconds;
  Wire.Weather.Loss = loss;
  RegisterMatchComponents(Registry);
  Prepare(Server);
  _playerSpawner = std::make_unique<PlayerSpawner>(*this);
  Referee().SetupServer(*_playerSpawner);
  ServerSpawnController::Of(Server.TheWorld)
      .SpawnObject(Server.Core().Match.GameObjectFactory->CreateNetworkObject(
          GameNetworkPrefabType::MovementSyncController));
}
// Destroy the worlds first, because they use members of this class.
FightMatch::~FightMatch() {
  for (auto& participant : Participants) participant->Core().ShutDown();
  _sides.clear();
  Participants.clear();
}

void FightMatch::Prepare(Participant& participant) {
  World& world = participant.TheWorld;
  world.AddService<TemplateLibrary>(world, *Content, Registry);
  participant.Core().Match.GameConfig = Config;
  participant.Core().Match.GameObjectFactory = std::make_shared<GameObjectFactory>(world, *Config);
}

TestMatch::Participant& FightMatch::Join(const std::string& id, const std::string& character, Vec3 position,
                                         const std::string& team) {
  // The animal may be taken out of the balance for some time.
  for (CharacterObjectData& data : Config->CharactersConfig.CharacterObjectsData)
    if (data.Char->Key == character) data.EnabledInRetail = true;
  NextPlayerAt = position;
  Backend->AddPlayer(id, character);
  Room->AuthorizeTeam({id}, team.empty() ? "team of " + id : team);
  Participant& client = Server.Client ? Server : Connect(id);
  if (&client == &Server) {
    Server.Client->Start();
  } else {
    Prepare(client);
  }
  _sides.push_back(std::make_unique<ClientSide>(client.TheWorld));
  if (Watch) Watch(client.TheWorld, _sides.back()->Spawner, _sides.back()->MainPlayer);
  _sides.back()->Spawner.RegisterSpawnablePrefabs(Config->CharactersConfig);
  for (int i = 0; i < 1200 && !client.Player(); i++) Steps(1);
  if (!client.Player()) throw std::logic_error(id + " was not let in");
  return client;
}

InventorySlotType FightMatch::Arm(SceneObject& player, SkillCategory weapon, SkillRarity rarity) {
  auto& inventory = *player.Get<GameInventoryController>();
  const SkillObject& object = Config->SkillsConfig.GetFirstSubCategorySkillObject(weapon);
  if (!inventory.AddSkill(*object.GetSkillProfile(rarity)))
    throw std::logic_error("this animal takes no such weapon");
  return inventory.GetAnySkillSlot(weapon);
}

bool FightMatch::Shoot(Participant& client, Vec2 direction, InventorySlotType slot) {
  return client.Player()->Get<GameInputController>()->AddInput(
      ShootGameInput(client.Core().GameLoop->Tick(), direction, slot, {}, false), true);
}

bool FightMatch::UseSpecial(Participant& client, Vec2 direction) {
  return client.Player()->Get<GameInputController>()->AddInput(
      SpecialGameInput(direction, client.Core().GameLoop->Tick()), true, true);
}

void FightMatch::AddRock(Vec3 position, float radius) {
  for (auto& participant : Participants) {
    SceneObject& rock = participant->TheWorld.Create("Rock");
    rock.SetLayer(Layer::Obstacle);
    rock.SetPosition(position);
    rock.Add<Collider>().SetCircle(radius);
    rock.Add<Rock>();
  }
}

std::vector<std::vector<int>> FightMatch::HitsOnRocks() {
  std::vector<std::vector<int>> hits;
  for (auto& participant : Participants) {
    hits.emplace_back();
    for (Rock* rock : participant->TheWorld.FindAll<Rock>())
      hits.back().push_back(std::exchange(rock->Hits, 0));
  }
  return hits;
}

}  // namespace Skelder
