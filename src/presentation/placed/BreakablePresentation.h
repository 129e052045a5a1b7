#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows the arena's barrels, the barrels in which players hide, and the crates that players set up.
void ShowBarrel(SceneObject& barrel, const MatchOnScreen& screen);
void ShowCrate(SceneObject& crate, const MatchOnScreen& screen);
void RegisterBreakablePresentation(ComponentRegistry& registry);

}  // namespace Skelder
