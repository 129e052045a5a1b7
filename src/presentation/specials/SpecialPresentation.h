#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Shows on the ground where a player's roar or leap will hit.
void ShowSpecials(SceneObject& player, const MatchOnScreen& screen);

}  // namespace Skelder
