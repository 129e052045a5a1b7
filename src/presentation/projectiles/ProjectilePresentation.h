#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows arrows, bullets, pellets and spears in flight.
void ShowProjectile(SceneObject& projectile, const MatchOnScreen& screen);
void RegisterProjectilePresentation(ComponentRegistry& registry);

}  // namespace Skelder
