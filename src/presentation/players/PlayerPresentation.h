#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Players, bots, guards and the kangaroo's child
void ShowPlayer(SceneObject& player, const MatchOnScreen& screen);
void RegisterPlayerPresentation(ComponentRegistry& registry);

}  // namespace Skelder
