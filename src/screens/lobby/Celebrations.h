#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

// What is shown over a screen for a moment when something has got better.
namespace Skelder {

// A banner that closes by itself.
class CelebrationPopup final : public BoundComponent {
public:
  // Once more while it is shown: it stays that long from now on.
  void Show(double seconds);
  void Stop();

protected:
  void Bind(Elements& elements) override { elements.Find("Content", _content); }

private:
  Ref<SceneObject> _content;
  Sequence _animation;
};

// The levels before and after, and what was upgraded: a character or an item.
class LevelUpCelebrationContent final : public BoundComponent {
public:
  void Setup(int32_t oldLevel, int32_t newLevel, const std::string& sprite);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _oldLevel, _newLevel;
  Ref<Image> _icon;
};

}  // namespace Skelder
