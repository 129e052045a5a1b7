#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// What players lay for others to step into
void ShowTrap(SceneObject& trap, const MatchOnScreen& screen);
void ShowEgg(SceneObject& egg, const MatchOnScreen& screen);
void RegisterTrapPresentation(ComponentRegistry& registry);

}  // namespace Skelder
