#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Arrows, bullets, pellets and spears on their way
void ShowProjectile(SceneObject& projectile, const MatchOnScreen& screen);
void RegisterProjectilePresentation(ComponentRegistry& registry);

}  // namespace Skelder
