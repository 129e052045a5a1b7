#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows the circle in which the main player's team-mates are revived.
void ShowRevival(SceneObject& player, const MatchOnScreen& screen);
void RegisterRevivalPresentation(ComponentRegistry& registry);

}  // namespace Skelder
