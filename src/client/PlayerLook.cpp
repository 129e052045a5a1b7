/*
 * Moves the player by keys or by a dragging finger. OnFrame gathers both into _direction, and
 * FixedUpdateLoop passes it to the input buffer and to the camera.
 */
#include "client/PlayerLook.h"

#include "characters/MainPlayerCamera.h"
#include "engine/canvas/CanvasSystem.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"

namespace Skelder {

namespace {

class HandSteering final : public GameBehaviour, public IFrameObserver, public IGameFixedUpdateObserver {
public:
  void OnFrame() override {
    auto& canvas = GetWorld().Service<CanvasSystem>();
    const WindowInput& input = canvas.Window().Input();
    auto held = [&](Key a, Key b) { return input.IsHeld(a) || input.IsHeld(b) ? 1.f : 0.f; };
    // Opposite keys cancel out: Left and Right together give 1 - 1 = 0.
    _direction = {held(Key::Right, Key::D) - held(Key::Left, Key::A),
                  held(Key::Up, Key::W) - held(Key::Down, Key::S)};
    for (const Touch& touch : input.Touches) {
      if (touch.Phase == TouchPhase::Began) {
        // The first finger steers until it is lifted; further ones are ignored, as are touches
        // that begin on the canvas.
        if (_finger >= 0 || canvas.IsTouched(touch.Position)) continue;
        _finger = touch.Finger;
        _from = touch.Position;
      } else if (touch.Finger == _finger) {
        bool isLifted = touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled;
        if (isLifted) _finger = -1;
        // Measured from where the finger came down. It is kept between frames, so a finger at rest
        // goes on steering.
        _drag = isLifted ? Vec2{} : touch.Position - _from;
      }
    }
    // On a screen 1000 high, a drag must exceed 20 to count. It then replaces the keys.
    float dead = static_cast<float>(canvas.Screen().Height) * 0.02f;
    if (_drag.Length() > dead) _direction = _drag;
  }
  void FixedUpdateLoop() override {
    if (_direction == Vec2{}) return;
    Get<GameInputController>()->AddInputInBuffer(MoveGameInput(_direction, Tick()));
    // The camera gets a length of 1, while the move input keeps the raw length.
    if (auto* camera = GetWorld().FindFirst<IMainPlayerCamera>()) camera->InputMove(_direction.Normalized());
  }

private:
  Vec2 _direction, _from, _drag;
  int _finger = -1;
};

}  // namespace

void SteerByHand(SceneObject& player) {
  player.Add<HandSteering>();
}

}  // namespace Skelder
