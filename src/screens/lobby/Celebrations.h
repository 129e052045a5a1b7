#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

// Short messages above a screen about something that has improved.
namespace Skelder {

// A banner that closes by itself.
class CelebrationPopup final : public BoundComponent {
public:
  // Begins to close after so many seconds. If it is already visible, the time starts anew.
  void Show(double seconds);
  void Stop();

protected:
  void Bind(Elements& elements) override { elements.Find("Content", _content); }

private:
  Ref<SceneObject> _content;
  // Becomes active when the banner closes, to play the template's own animation, which must hide the banner.
  // Without it, the banner shrinks.
  Ref<SceneObject> _closeTrigger;
  Sequence _animation;

public:
  static constexpr auto Fields = FieldList(Field("CloseTrigger", &CelebrationPopup::_closeTrigger));
};

// Shows the level before and after an upgrade, and the character or item.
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
