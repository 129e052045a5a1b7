#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// The arena's barrels and those in which players hide, and the boxes that players set up
void ShowBarrel(SceneObject& barrel, const MatchOnScreen& screen);
void ShowCrate(SceneObject& crate, const MatchOnScreen& screen);
void RegisterBreakablePresentation(ComponentRegistry& registry);

}  // namespace Skelder
