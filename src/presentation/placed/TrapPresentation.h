#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows traps and eggs, which players put on the ground for others.
void ShowTrap(SceneObject& trap, const MatchOnScreen& screen);
void ShowEgg(SceneObject& egg, const MatchOnScreen& screen);
void RegisterTrapPresentation(ComponentRegistry& registry);

}  // namespace Skelder
