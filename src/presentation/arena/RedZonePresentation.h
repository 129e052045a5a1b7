#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows the safe circle and the fire outside it.
void ShowRedZone(SceneObject& zone, const MatchOnScreen& screen);
void RegisterArenaPresentation(ComponentRegistry& registry);

}  // namespace Skelder
