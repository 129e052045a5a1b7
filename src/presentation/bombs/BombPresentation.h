#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// Shows thrown weapons and the fire that they leave.
void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowBoomerang(SceneObject& boomerang, const MatchOnScreen& screen);
void ShowFireArea(SceneObject& fire, const MatchOnScreen& screen);
void RegisterBombPresentation(ComponentRegistry& registry);

}  // namespace Skelder
