#pragma once

#include <optional>

#include "engine/Signal.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/RectTransform.h"
#include "engine/view/Window.h"

namespace Skelder {

// A stick on the screen: a disc "Background" with a knob "Handle" that a finger pushes, or a key in its
// place. Whoever takes it first keeps it; others change nothing until it is let go.
class Joystick : public BoundComponent,
                 public IPointerDown,
                 public IPointerUp,
                 public IDrag,
                 public IFrameObserver {
public:
  Signal<> OnPointerDownCallback, OnPointerUpCallback;

  // How far it is pushed, at most 1
  Vec2 Direction() const { return _direction; }
  Vec2 DirectionNormalized() const { return _direction.Normalized(); }
  bool PointerIsDown() const { return _holder.has_value(); }
  // A press that has moved or lasted, and so is no tap.
  bool IsDragging() const { return _isDragging; }

  // In each frame in which a key holds it.
  void HoldByKey(Vec2 direction);
  void LetGoByKey() { LetGo(Keyboard); }
  bool IsHeldByKey() const { return _holder == Keyboard; }
  bool IsHeldByMouse() const { return _holder == Touch::Mouse; }
  // Back to rest. The finger that is still on it takes it again when it moves.
  void ResetJoystick();

  void OnPointerDown(const PointerEvent& event) override { Take(event.Finger, event.Position); }
  void OnDrag(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override { LetGo(event.Finger); }
  bool DragsAtOnce() const override { return true; }
  void OnFrame() override;

  // A press that doesn't move becomes a drag only after a while.
  bool IsClickable = true;
  // Otherwise the disc is seen only while the stick is held.
  bool AlwaysVisibles = true;
  static constexpr auto Fields = FieldList(Field("IsClickable", &Joystick::IsClickable),
                                           Field("AlwaysVisibles", &Joystick::AlwaysVisibles));

protected:
  // Points in the space of the disc's parent, which may be moved and resized at any time.
  virtual void OnToucheBegan(Vec2 at) = 0;
  virtual void OnToucheMoved(Vec2 at) = 0;
  virtual void OnToucheEnded() {}
  virtual bool CanTake(int, Vec2) const { return true; }  // a finger that comes down there

  void Bind(Elements& elements) override;
  void Bound() override;
  // A hidden stick doesn't hear its finger lift.
  void OnDisable() override { ResetJoystick(); }

  float Radius() const { return Background->Size().x / 2; }
  void Push(Vec2 by);

  Ref<RectTransform> Background, Handle;
  bool _isDragging = false;
  Vec2 _touchedAt;

private:
  static constexpr int Keyboard = -1;
  bool Take(int holder, Vec2 screenPosition);
  void LetGo(int holder);
  Vec2 InParent(Vec2 screenPosition) const;

  std::optional<int> _holder;  // a finger or the keyboard
  double _heldSince = 0;
  Vec2 _home, _direction;
};

// Leads the player: its disc comes to the finger. The mouse has to take the disc: elsewhere it shoots.
class FloatingJoystick final : public Joystick {
protected:
  bool CanTake(int finger, Vec2 at) const override;
  void OnToucheBegan(Vec2 at) override;
  void OnToucheMoved(Vec2 at) override;
};

// Aims a weapon from where the finger has touched it. A drag back to there cancels, which the knob's colour
// tells before the finger lifts.
class WeaponJoystick final : public Joystick {
public:
  void OnFrame() override;
  Signal<Vec2, bool> OnDragRelease;  // where to, and whether it was cancelled
  Signal<> OnClick;
  bool IsCancelling() const;

protected:
  void Bound() override;
  void OnToucheBegan(Vec2) override {}
  void OnToucheMoved(Vec2 at) override;
  void OnToucheEnded() override;

private:
  Color _cancelColor{1, 0.25f, 0.35f, 0.9f}, _handleColor;
};

}  // namespace Skelder
