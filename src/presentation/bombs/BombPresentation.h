#pragma once

namespace Skelder {

class ComponentRegistry;
class SceneObject;
struct MatchOnScreen;

// What is thrown, and the fire that it leaves
void ShowTimeBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowRollingBomb(SceneObject& bomb, const MatchOnScreen& screen);
void ShowBoomerang(SceneObject& boomerang, const MatchOnScreen& screen);
void ShowFireArea(SceneObject& fire, const MatchOnScreen& screen);
void RegisterBombPresentation(ComponentRegistry& registry);

}  // namespace Skelder
