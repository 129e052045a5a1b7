/*
 * Lets a player mark a place for the team. WorldRayInput finds what the ray hits and sends it to
 * OnCmdSendInput, which checks the mark and either sends it at once or keeps it in _newMark until
 * _nextMarkAt. SendMark passes it to the teammates, where OnBroadcastInput queues a system that
 * shows it.
 */
#include "input/TeamInputController.h"

#include "characters/VisibilityController.h"
#include "core/Layers.h"
#include "engine/DebugLog.h"
#include "engine/World.h"
#include "engine/physics/CollisionSpace.h"
#include "input/GameInputProcessor.h"
#include "input/GameInputSystemFactory.h"
#include "match/BiomeManager.h"
#include "match/MatchRefereeHolder.h"

namespace Skelder {

namespace {
constexpr Ticks MarkPause(15);  // between two marks of the same player

// Relies on the order of the enum: None lies below Enemy and so counts as unknown, like any value
// above Ground.
bool IsKnown(NotifyTeamType type) {
  return type >= NotifyTeamType::Enemy && type <= NotifyTeamType::Ground;
}

// Which mark fits an object on this layer.
NotifyTeamType TypeOf(int layer) {
  switch (layer) {
    case Layer::Player:
      return NotifyTeamType::Enemy;
    case Layer::Droppable:
      return NotifyTeamType::Droppable;
    default:
      return NotifyTeamType::Ground;
  }
}
}  // namespace

void TeamInputController::WorldRayInput(Vec3 from, Vec3 direction) {
  constexpr float Radius = 2, Reach = 1000;
  constexpr LayerMask Mask = MaskOf(Layer::Player) | MaskOf(Layer::Droppable) | MaskOf(Layer::Ground);
  const MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  // In a team of one, there is nobody to send a mark to.
  if (!referee || referee->TeamManager.TeamSize() == 1) return;
  auto hit = CollisionSpace::Of(GetWorld()).SphereCast(from, Radius, direction, Reach, Mask);
  if (!hit) return;

  const SceneObject& object = hit->Hit->GetObject();
  NotifyTeamType type = TypeOf(object.Layer());
  Vec3 point = hit->Point;
  // A player or item is marked at its own position, not where the sphere touched it. Nothing is
  // sent if it is invisible to this player or is a teammate.
  if (type != NotifyTeamType::Ground) {
    const auto* visibility = object.Get<VisibilityController>();
    if (visibility && visibility->IsVisibleBy(Get<VisibilityController>()) == VisibilityStatus::Invisibile)
      return;
    const auto* identity = object.Get<NetworkIdentity>();
    if (type == NotifyTeamType::Enemy && referee->TeamManager.IsSameTeam(identity->Id(), NetId())) return;
    point = object.Position();
  }
  CmdSendInput(NotifyTeamInput(ToVector2(point), type));
}

void TeamInputController::OnCmdSendInput(const NotifyTeamInput& input) {
  if (!IsKnown(input.NotifyType) || !Core().BiomeManager->Contains(input.Position))
    return LogDebug("Player " + std::to_string(NetId()) + "'s mark was refused: no such kind or place");
  // True if a timer is already set. After a mark sent at tick 100, one at 105 sets a timer for 10
  // ticks, and one at 110 only replaces the value that goes out at 115.
  const bool isOneWaiting = std::exchange(_newMark, input).has_value();
  if (Tick() >= _nextMarkAt) return SendMark();
  // A mark that follows too soon waits, and the next one replaces it. Without the last one, the team would go
  // to the wrong place.
  if (!isOneWaiting) GetWorld().After((_nextMarkAt - Tick()).Seconds(), [this] { SendMark(); }, this);
}

void TeamInputController::SendMark() {
  // The timer can fire after its mark has already gone out directly.
  if (!_newMark) return;
  // Emptied here so that the next early mark sets a new timer.
  const NotifyTeamInput mark = *std::exchange(_newMark, std::nullopt);
  _nextMarkAt = Tick() + MarkPause;
  const MatchReferee* referee = Core().Match.RefereeHolder->MatchReferee();
  if (!referee) return;
  for (const SceneObject* mate : referee->TeamManager.GetTeamObjects(NetId(), false))
    TargetRpcBroadcastInput(mate->Get<NetworkIdentity>()->Connection(), mark);
}

void TeamInputController::OnBroadcastInput(const NotifyTeamInput& input) {
  NotifyTeamInput known = input;
  if (!IsKnown(known.NotifyType)) known.NotifyType = NotifyTeamType::None;
  // Only the showing phase is on. The system is made for this object, whose id then tells which
  // earlier mark to replace.
  Core().GameInputProcessor->AddSystem(
      GameInputSystemFactory::CreateSystem(GetObject(), known, {.PosNotify = true}));
}

}  // namespace Skelder
