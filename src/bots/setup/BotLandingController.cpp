#include "bots/setup/BotLandingController.h"

#include <algorithm>

#include "characters/PlayerController.h"
#include "engine/World.h"
#include "input/GameInputController.h"
#include "match/LandingController.h"
#include "match/MatchRefereeHolder.h"
#include "match/PhysicsHelper.h"

namespace Skelder {

void BotLandingController::Setup(LandingController& landing) {
  _landingController = &landing;
}

void BotLandingController::SetTargetPosition(Vec3 position) {
  _targetPosition = position;
  Get<GameInputController>()->AddInput(LandingPositionInput(ToVector2(position)), false);
}

bool BotLandingController::ReachedPosition() const {
  return (GetObject().Position() - _targetPosition).SqrLength() < 1;
}

void BotLandingController::FixedUpdateLoop() {
  constexpr int32_t BetweenDecisions = 60;
  constexpr float StickerChance = 0.001f;
  if (++_ticksCount <= BetweenDecisions) return;
  _ticksCount = 0;
  if (ReachedPosition()) FollowTeam();
  Random& random = GetWorld().Simulation;
  if (random.Value() < StickerChance) {
    auto type = static_cast<StickerType>(random.Range(1, 4));
    Get<GameInputController>()->AddInput(LandingStickerGameInput(type), false);
  }
}

void BotLandingController::FollowTeam() {
  constexpr float Far = 20, Near = 10;
  const std::string& team = Get<PlayerController>()->PlayerProfile().TeamId;
  const SceneObject* person = nullptr;
  const SceneObject* mate = nullptr;
  for (const Ref<SceneObject>& player : Core().Match.RefereeHolder->MatchReferee()->MatchMakingPlayers()) {
    const auto* other = player ? player->Get<PlayerController>() : nullptr;
    if (!other || other->PlayerProfile().TeamId != team || player.Get() == &GetObject()) continue;
    if (!mate) mate = player.Get();
    if (!person && !other->IsBot()) person = player.Get();
  }
  for (const SceneObject* leader : {person, mate}) {
    if (!leader || Distance(leader->Position(), GetObject().Position()) <= Far) continue;
    return SetTargetPosition(PhysicsHelper::GetRandomPointInPlane(GetWorld(), leader->Position(), Near));
  }
  if (!person) Wander();
}

void BotLandingController::Wander() {
  constexpr float NearUnique = 40;
  Random& random = GetWorld().Simulation;
  if (random.Value() >= _chooseAnotherPointProb) return;
  if (_landingController && random.Value() < _choosePointNearUniqueProb) {
    _chooseAnotherPointProb = _choosePointNearUniqueProb = 0;
    return SetTargetPosition(PhysicsHelper::GetRandomPointInPlane(
        GetWorld(), _landingController->UniqueDropPosition(), NearUnique));
  }
  _chooseAnotherPointProb *= 5;
  SetTargetPosition(PhysicsHelper::GetRandomPointInPlane(GetWorld()));
}

}  // namespace Skelder
