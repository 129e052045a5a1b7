#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows players, bots, guards and the kangaroo's child.
void ShowPlayer(SceneObject& player, const MatchOnScreen& screen);
void RegisterPlayerPresentation(ComponentRegistry& registry);

}  // namespace Skelder
