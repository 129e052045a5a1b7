#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Show what is thrown as plain shapes, and what it leaves.
void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowBoomerang(SceneObject& boomerang, const MatchOnScreen& screen);
void ShowFireArea(SceneObject& fire, const MatchOnScreen& screen);

}  // namespace Skelder
