#pragma once

#include "ui/Relay.h"

namespace Skelder {

// Lifts one element above a dimmed screen.
class TutorialOverlay final : public BoundComponent {
public:
  void Show(SceneObject& object);
  // Puts the element back where it came from.
  void Hide();

protected:
  void Bind(Elements& elements) override { elements.Find("Holder", _holder); }

private:
  Ref<SceneObject> _holder, _lifted, _parent;
  int _index = 0;  // among its siblings
};

// "objects/ui/Overlayer.json": points a new player to one control of a menu. At most one of the first three
// is shown at a time; the sign can go with any of them.
class Overlayer final : public BoundComponent {
public:
  void HideAll();
  // Dims the screen but for the target, whose taps call `callback`.
  void ShowInverseMask(RectTransform& target, std::function<void()> callback, RelayOverlay::Shape shape);
  // Takes the target's taps without dimming anything.
  void ShowGradientOn(RectTransform& target, std::function<void()> callback);
  // Dims the screen below the element, which takes its own taps.
  void ShowHold(SceneObject& object);
  void ShowSign(const RectTransform& at);
  void HideSign() { _highlightSign->GetObject().SetActive(false); }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<RelayOverlay> _relay;
  Ref<TrackObjectClickListener> _gradient;
  Ref<TutorialOverlay> _hold;
  Ref<RectTransform> _highlightSign;
};

}  // namespace Skelder
