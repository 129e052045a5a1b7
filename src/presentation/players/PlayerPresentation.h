#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Players, bots, guards and the kangaroo's child
void ShowPlayer(SceneObject& player, const MatchOnScreen& screen);

}  // namespace Skelder
