#include "match/MatchRefereeLocal.h"

#include <algorithm>

#include "characters/HealthController.h"
#include "characters/PlayerController.h"
#include "characters/VisibilityController.h"
#include "core/CollectionExtensions.h"
#include "match/MatchRefereeHolder.h"
#include "match/PhysicsHelper.h"
#include "match/RedZoneHolder.h"

namespace Skelder {

namespace {

// How many should be left now: the number falls slowly at first, and in a straight line from `late` on.
int32_t LeftAt(Tick now, float first, Tick late, float lateFirst) {
  const auto seconds = static_cast<float>(now.Value / 60);
  return RoundUp(now < late ? first - std::pow(seconds / 25, 1.7f) : lateFirst - seconds / 17);
}

std::vector<SceneObject*> Pointers(const std::vector<Ref<SceneObject>>& objects) {
  std::vector<SceneObject*> pointers;
  for (const Ref<SceneObject>& object : objects)
    if (object) pointers.push_back(object.Get());
  return pointers;
}

bool IsAsleep(const SceneObject* object) {
  return !object->IsActive();
}

}  // namespace

int32_t BotsLeftAt(Tick now) {
  return LeftAt(now, 20, Tick(7500), 12);
}
int32_t GuardsLeftAt(Tick now) {
  return LeftAt(now, 15, Tick(6000), 10);
}

void MatchRefereeLocal::StartMatch() {
  MatchReferee::StartMatch();
  if (_matchType == MatchType::TutorialMatch) ChangePlayersAttributesOnTutorialMatch();
  Random& random = GetWorld().Simulation;
  for (int i = 0; i < 20; i++) {
    const Vec2 direction{random.Value() - random.Value(), random.Value() - random.Value()};
    if (direction.Length() > 0.001f) _posibleDirSpawn.push_back(direction.Normalized());
  }
  const auto& people = PlayersCollection().RealPlayersPool.GetPlayers();
  if (people.empty()) return;
  _mainPlayer = people.front().Player;
  _teamId = _mainPlayer->Get<PlayerController>()->PlayerProfile().TeamId;
  for (const auto& all : {Bots(), Guards()})
    for (SceneObject* object : all) object->SetActive(false);
}

// The first of the two tutorial matches is easier than the second.
void MatchRefereeLocal::ChangePlayersAttributesOnTutorialMatch() {
  const bool isFirst = Core().Match.RefereeHolder->IsFirstTutorialMatch;
  const float forPlayer = isFirst ? 1.5f : 1.25f, forBots = isFirst ? 0.5f : 0.75f;
  auto scale = [](SceneObject& player, float factor) {
    auto* health = player.Get<HealthController>();
    health->SetMaxHealth(Truncate(factor * static_cast<float>(health->MaxHealth())));
  };
  for (const auto& entry : PlayersCollection().RealPlayersPool.GetPlayers()) scale(*entry.Player, forPlayer);
  for (const auto& all : {PlayersCollection().BotsInGame, InGameGuards()}) {
    for (const Ref<SceneObject>& bot : all) {
      scale(*bot, forBots);
      auto* controller = bot->Get<PlayerController>();
      PlayerProfile profile = controller->PlayerProfile();
      profile.CharacterLevel = 0;
      controller->Setup(std::move(profile), true);
    }
  }
}

void MatchRefereeLocal::FixedUpdateLoop() {
  constexpr int between = 61;
  MatchReferee::FixedUpdateLoop();
  if (!IsServer() || ++_updateCounter < between || State() != MatchState::Running) return;
  _updateCounter = 0;
  Update(LocalBots, Bots());
  Update(LocalGuards, Guards());
  std::erase(_droppables, nullptr);
  for (SceneObject* object : GetWorld().FindByTag("Droppable"))
    if (std::ranges::find(_droppables, object) == _droppables.end()) _droppables.push_back(object);
  Update(LocalDroppables, Pointers(_droppables));
}

std::vector<SceneObject*> MatchRefereeLocal::Bots() {
  std::vector<SceneObject*> enemies;
  for (const Ref<SceneObject>& bot : PlayersCollection().BotsInGame)
    if (bot && bot->Get<PlayerController>()->PlayerProfile().TeamId != _teamId) enemies.push_back(bot.Get());
  return enemies;
}

std::vector<SceneObject*> MatchRefereeLocal::Guards() {
  return Pointers(InGameGuards());
}

void MatchRefereeLocal::Update(const LocalPopulation& kind, std::vector<SceneObject*> all) {
  constexpr float far = 60;
  CollectionExtensions::Shuffle(all, GetWorld().Simulation);
  if (kind.LeftAt && kind.LeftAt(Tick()) <= static_cast<int32_t>(all.size())) {
    LetOneDie(all);
    std::erase_if(all, [](const SceneObject* object) { return object->Get<HealthController>()->IsDead(); });
  }
  const bool playerLives = _mainPlayer && !_mainPlayer->Get<HealthController>()->IsReallyDead();
  if (playerLives)
    for (SceneObject* object : all)
      if (Distance(object->Position(), GetSafePosition()) > far) object->SetActive(false);

  auto sleeper = std::ranges::find_if(all, IsAsleep);
  const auto awake = all.size() - static_cast<size_t>(std::ranges::count_if(all, IsAsleep));
  if (sleeper == all.end() || awake >= (playerLives ? kind.MostAwake : kind.MostAwakeAfterDeath)) return;
  const auto place = GetRandomPoint();
  if (!place || (Tick() < kind.AnywhereFrom && !GetWorld().Service<RedZoneHolder>().IsPositionSafe(*place)))
    return;
  (*sleeper)->SetPosition(*place);
  if (auto* visibility = (*sleeper)->Get<VisibilityController>()) visibility->ClearAllConfigs();
  (*sleeper)->SetActive(true);
}

void MatchRefereeLocal::LetOneDie(const std::vector<SceneObject*>& all) {
  auto victim = std::ranges::find_if(all, IsAsleep);
  if (victim == all.end()) return;
  std::vector<SceneObject*> killers = Bots();
  std::erase_if(killers, [&](const SceneObject* bot) { return !IsAsleep(bot) || bot == *victim; });
  (*victim)->SetPosition(GetRandomPoint().value_or(Vec3{}));
  (*victim)->Get<HealthController>()->Defeat(CollectionExtensions::RandomOf(GetWorld().Simulation, killers),
                                             ChangeHealthOrigin::DamageProjectile);
}

Vec3 MatchRefereeLocal::GetSafePosition() const {
  return _mainPlayer ? _mainPlayer->Position() : GetWorld().Service<RedZoneHolder>().GetSafePosition();
}

std::optional<Vec3> MatchRefereeLocal::GetRandomPoint() {
  constexpr float screen = 50;
  CollectionExtensions::Shuffle(_posibleDirSpawn, GetWorld().Simulation);
  for (int tenths = 10; tenths < 50; tenths++) {
    for (Vec2 direction : _posibleDirSpawn) {
      const float distance = screen * static_cast<float>(tenths) / 10;
      Vec3 onMesh;
      if (PhysicsHelper::IsPointInNavMesh(GetWorld(), GetSafePosition() + ToVector3(direction * distance),
                                          onMesh))
        return onMesh;
    }
  }
  return std::nullopt;
}

}  // namespace Skelder
