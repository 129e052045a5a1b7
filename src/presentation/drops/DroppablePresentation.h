#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows skills on the ground.
void ShowDroppable(SceneObject& item, const MatchOnScreen& screen);
void RegisterDropPresentation(ComponentRegistry& registry);

}  // namespace Skelder
