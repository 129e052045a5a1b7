#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// What a player's special draws on the ground: where a roar and a leap are going to hurt
void ShowSpecials(SceneObject& player, const MatchOnScreen& screen);

}  // namespace Skelder
