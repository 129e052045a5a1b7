#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// The circle of safety, and the fire outside it
void ShowRedZone(SceneObject& zone, const MatchOnScreen& screen);
void RegisterArenaPresentation(ComponentRegistry& registry);

}  // namespace Skelder
