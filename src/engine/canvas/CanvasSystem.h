#pragma once

#include <map>
#include <memory>

#include "engine/World.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pictures.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/TapRhythm.h"
#include "engine/view/Window.h"

namespace Skelder {

class InputField;

// Draws the canvases of a world and informs their elements of touches. There is one in each world with
// screens:
//
//   world.AddService<CanvasSystem>(world, content, view.Canvas(), view.Window());
//   window.PollInput();  world.Advance(seconds);  canvas.Draw();  view.Render();
class CanvasSystem final : public IWorldService {
public:
  CanvasSystem(World& world, IContent& content, ICanvasBackend& backend, IWindow& window);
  ~CanvasSystem() override;

  // Passes on the window's input. The world calls this before each frame.
  void BeforeFrame() override;
  // Draws all canvases in their present state.
  void Draw();

  const ScreenInfo& Screen() const { return _window.Screen(); }
  IWindow& Window() const { return _window; }
  Pictures& Library() const { return *_pictures; }

  // Returns the elements under a point that receive touches, the topmost first.
  std::vector<SceneObject*> HitsAt(Vec2 screenPosition) const;
  // Returns the topmost of them, or null.
  SceneObject* HitAt(Vec2 screenPosition) const;
  // False if an alpha group above the element switches off its controls.
  static bool IsInteractable(const SceneObject& object);

  // The input field that receives the keyboard, or null.
  InputField* Focused() const { return _focused.Get(); }
  void Focus(InputField* field);

  // Must be called when a tap has changed what its place offers, for example from one upgrade to the next.
  // Further taps there press nothing until the player has paused for so many seconds.
  void WaitForPause(double seconds) { _rhythm.WaitForPause(seconds); }

  // Simulates a touch, for tests and automatic players.
  void Touch(const Skelder::Touch& touch);

private:
  struct Finger {
    PointerEvent Event;
    double PressedAt = 0;
    // The elements that received the press, will receive a click, and are dragged
    Ref<SceneObject> Down, Click, Drag;
    bool IsDragging = false;
  };
  void Follow(Finger& finger, Vec2 position) const;
  void Press(const Skelder::Touch& touch, double heldSeconds = 0);
  void PressAnew(const SceneObject& element);
  TapRhythm::Tap TapOn(SceneObject& object, Vec2 position) const;
  void Move(Finger& finger, Vec2 position);
  void Lift(int id, Vec2 position, bool isCancelled);
  // True if what the finger hits belongs to a screen above the element's own.
  bool IsCovered(const SceneObject& element, const SceneObject* hit) const;
  void Hover(Vec2 position);
  std::vector<Canvas*> CanvasesFromBelow() const;

  World& _world;
  ICanvasBackend& _backend;
  IWindow& _window;
  std::unique_ptr<Pictures> _pictures;
  std::map<int, Finger> _fingers;
  TapRhythm _rhythm;
  std::vector<Ref<SceneObject>> _hovered;
  Ref<InputField> _focused;
  struct Sheets;
  std::unique_ptr<Sheets> _sheets;
};

}  // namespace Skelder
