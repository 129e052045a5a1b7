#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Show a bomb as a plain shape, and its explosion.
void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen& screen);

}  // namespace Skelder
