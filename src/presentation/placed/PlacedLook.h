#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Show what stands or lies in the arena as plain shapes.
void ShowBarrel(SceneObject& barrel, const MatchOnScreen& screen);
void ShowCrate(SceneObject& crate, const MatchOnScreen& screen);

}  // namespace Skelder
