#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// The circle in which the main player's team-mates are helped up
void ShowRevival(SceneObject& player, const MatchOnScreen& screen);
void RegisterRevivalPresentation(ComponentRegistry& registry);

}  // namespace Skelder
