#include "client/PlayerLook.h"

#include <algorithm>

#include "characters/MainPlayerHolder.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/view/Stage.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

class HandSteering final : public GameBehaviour, public IFrameObserver, public IGameFixedUpdateObserver {
public:
  void OnFrame() override {
    auto& canvas = GetWorld().Service<CanvasSystem>();
    const WindowInput& input = canvas.Window().Input();
    auto held = [&](Key a, Key b) { return input.IsHeld(a) || input.IsHeld(b) ? 1.f : 0.f; };
    _direction = {held(Key::Right, Key::D) - held(Key::Left, Key::A),
                  held(Key::Up, Key::W) - held(Key::Down, Key::S)};
    for (const Touch& touch : input.Touches) {
      if (touch.Phase == TouchPhase::Began) {
        if (_finger >= 0 || canvas.IsTouched(touch.Position)) continue;
        _finger = touch.Finger;
        _from = touch.Position;
      } else if (touch.Finger == _finger) {
        bool isLifted = touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled;
        if (isLifted) _finger = -1;
        _drag = isLifted ? Vec2{} : touch.Position - _from;
      }
    }
    for (const KeyEvent& key : input.Keys)
      if (key.Down && !key.IsRepeat) Use(key.Which);
    float dead = static_cast<float>(canvas.Screen().Height) * 0.02f;
    if (_drag.Length() > dead) _direction = _drag;
  }
  void FixedUpdateLoop() override {
    if (_direction != Vec2{}) Get<GameInputController>()->AddInputInBuffer(MoveGameInput(_direction, Tick()));
  }

private:
  void Use(Key key) {
    auto& inputs = *Get<GameInputController>();
    if (key == Key::Q) inputs.AddInput(HealGameInput(Tick()), true);
    if (key == Key::E)
      inputs.AddInput(ConsumableGameInput(Tick(), InventorySlotType::FirstConsumable), true, true);
    if (key == Key::R)
      inputs.AddInput(ConsumableGameInput(Tick(), InventorySlotType::SecondConsumable), true, true);
  }

  Vec2 _direction, _from, _drag;
  int _finger = -1;
};

class Follower final : public Component, public ILateFrameObserver {
public:
  MainPlayerHolder* MainPlayer = nullptr;
  void OnLateFrame() override {
    if (!MainPlayer->Behaviour()) return;
    constexpr float distance = 17;
    const Vec3 followed = MainPlayer->Behaviour()->GetObject().Position();
    Vec3 goal = followed - GetObject().Forward() * distance;
    float share = std::min(1.f, GetWorld().Time.FrameSeconds * 6);
    GetObject().SetPosition(_isThere ? Lerp(GetObject().Position(), goal, share) : goal);
    _isThere = true;
    // Ears are with the player, and a little with the eye.
    SoundsManager::SetupListener(GetWorld(), Lerp(followed, GetObject().Position(), 0.05f),
                                 GetObject().Rotation());
  }

private:
  bool _isThere = false;
};

}  // namespace

void SteerByHand(SceneObject& player) {
  player.Add<HandSteering>();
}

void FollowFromAbove(World& world, MainPlayerHolder& followed) {
  SceneObject& eye = world.Create("Camera");
  eye.SetTag("MainCamera");
  eye.SetRotation(Quat::Euler({54, 0, 0}));
  auto& camera = eye.Add<Camera>();
  camera.FieldOfView = 40;
  camera.FarPlane = 60;
  eye.Add<Follower>().MainPlayer = &followed;
}

}  // namespace Skelder
