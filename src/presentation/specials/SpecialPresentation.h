#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Marks on the ground where a player's roar or leap is going to hurt
void ShowSpecials(SceneObject& player, const MatchOnScreen& screen);

}  // namespace Skelder
