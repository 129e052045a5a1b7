#pragma once

#include <map>
#include <memory>

#include "engine/World.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Pictures.h"
#include "engine/canvas/Pointer.h"
#include "engine/view/Window.h"

namespace Skelder {

class InputField;

// Shows the canvases of a world and tells their elements what the fingers do. One in each world that has
// screens:
//
//   world.AddService<CanvasSystem>(world, content, view.Canvas(), view.Window());
//   window.PollInput();  world.Advance(seconds);  canvas.Draw();  view.Render();
class CanvasSystem final : public IWorldService {
public:
  CanvasSystem(World& world, IContent& content, ICanvasBackend& backend, IWindow& window);
  ~CanvasSystem() override;

  // Hands out the window's input; the world calls it before each frame.
  void BeforeFrame() override;
  // Draws all canvases as they are now.
  void Draw();

  const ScreenInfo& Screen() const { return _window.Screen(); }
  IWindow& Window() const { return _window; }
  Pictures& Library() const { return *_pictures; }

  // The elements under a point that take touches, the topmost first.
  std::vector<SceneObject*> HitsAt(Vec2 screenPosition) const;
  // The topmost of them, or none.
  SceneObject* HitAt(Vec2 screenPosition) const;
  // Whether any control or element takes what happens there.
  bool IsTouched(Vec2 screenPosition) const { return HitAt(screenPosition) != nullptr; }
  // Whether controls on this element react: no alpha group above it says otherwise.
  static bool IsInteractable(const SceneObject& object);

  // The field that hears the keyboard, or none.
  InputField* Focused() const { return _focused.Get(); }
  void Focus(InputField* field);

  // A finger as the window would report it; for tests and for programs that play.
  void Touch(const Skelder::Touch& touch);

private:
  struct Finger {
    PointerEvent Event;
    double PressedAt = 0;
    Ref<SceneObject> Down, Click, Drag;  // who heard the press, who would hear a click, who is dragged
    bool IsDragging = false;
  };
  void Follow(Finger& finger, Vec2 position) const;
  void Press(const Skelder::Touch& touch);
  void Move(Finger& finger, Vec2 position);
  void Lift(int id, Vec2 position, bool isCancelled);
  void Hover(Vec2 position);
  std::vector<Canvas*> CanvasesFromBelow() const;

  World& _world;
  ICanvasBackend& _backend;
  IWindow& _window;
  std::unique_ptr<Pictures> _pictures;
  std::map<int, Finger> _fingers;
  std::vector<Ref<SceneObject>> _hovered;
  Ref<InputField> _focused;
  struct Sheets;
  std::unique_ptr<Sheets> _sheets;
};

}  // namespace Skelder
