#pragma once

namespace Skelder {

class SceneObject;
struct MatchOnScreen;

// Puts a plain shape on an item that lies on the ground, with an outline in the colour of its rarity. It
// rises while the own player takes it up.
void ShowItem(SceneObject& item, const MatchOnScreen& screen);

}  // namespace Skelder
