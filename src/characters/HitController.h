#pragma once

#include <array>
#include <optional>

#include "core/Layers.h"
#include "engine/Math.h"
#include "engine/Tick.h"
#include "skills/Owner.h"

namespace Skelder {

class Collider;
class World;

// Whom an attack strikes: shots, lunges, bombs and traps all ask here.
namespace HitController {

// The area that an attack reaches at one moment.
struct HitTest {
  Owner Attacker;
  Vec3 Position;
  float Radius = 0;
  // The moment that the attacker saw, where players stood at. Only the server remembers it.
  Tick CheckTick;
  // How far a shot or a lunge has come since its last test. It strikes whoever it has passed, and scenery
  // only when it runs into it: whoever stands beside a rock can still shoot along it. A blast has none.
  Vec3 Way{};
  // Walls protect whoever stands behind them. Blasts go over low cover.
  LayerMask Walls = MaskOf(Layer::Obstacle) | MaskOf(Layer::ObstacleBombPass);
};

struct HitInfo {
  Collider* HitCollider = nullptr;
  Vec3 HitDir;  // away from the attack
  Vec3 HitPoint;
};

struct Hits {
  std::array<HitInfo, 20> HittingInfo;
  size_t Count = 0;

  const HitInfo* begin() const { return HittingInfo.data(); }
  const HitInfo* end() const { return begin() + Count; }
};

// Players come before scenery, those nearest to where the attack came from first.
Hits CheckHitColliders(World& world, const HitTest& test);
std::optional<HitInfo> IsHittingCollider(const HitTest& test, const Collider& collider);

// How many ticks ago it was what a player's client shows now.
Ticks DelayOf(const SceneObject* player);

}  // namespace HitController
}  // namespace Skelder
