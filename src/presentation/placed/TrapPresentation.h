#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Traps and eggs, which players lay for others to step into
void ShowTrap(SceneObject& trap, const MatchOnScreen& screen);
void ShowEgg(SceneObject& egg, const MatchOnScreen& screen);
void RegisterTrapPresentation(ComponentRegistry& registry);

}  // namespace Skelder
