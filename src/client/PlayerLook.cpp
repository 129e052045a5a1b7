#include "client/PlayerLook.h"

#include <algorithm>

#include "characters/Health.h"
#include "characters/Movement.h"
#include "characters/PlayerController.h"
#include "client/WalkingSounds.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "input/GameInputController.h"
#include "input/GameInputs.h"
#include "presentation/ShaderConstants.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

class PlayerLook final : public GameBehaviour, public IMovement, public ILake, public IAnimationSpeed {
public:
  void OnStartMoving() override { SetFloat("Vertical", 1); }
  void OnStopMoving() override { SetFloat("Vertical", 0); }
  void OnForceAdded(MovementForceType) override {}
  void SetAnimationSpeed(float factor) override {
    if (_animator) _animator->Speed = factor;
  }
  void StartSwimming() override {
    _swims = true;
    Sink(-0.38f);
  }
  void StopSwimming() override {
    _swims = false;
    Sink(0);
  }

protected:
  void StartCallback() override {
    const std::string& character = Get<PlayerController>()->PlayerProfile().CharacterKey;
    auto& templates = GetWorld().Service<TemplateLibrary>();
    _body = &templates.Create("renderers/" + character, &GetObject());
    _animator = _body->Get<Animator>();
    _dust = templates.Create("effects/Dust", &GetObject()).Get<ParticleSystem>();
    _splash = templates.Create("effects/Splash", &GetObject()).Get<ParticleSystem>();
    _steps = _animator->ClipEventFired.Connect([this](const std::string& event) {
      if (event == "StepLeft" || event == "StepRight") (_swims ? _splash : _dust)->Play();
    });
    // The own player is seen through what hides it, which is drawn before; not through others, who come
    // after.
    const bool isOwn = Get<NetworkIdentity>()->IsLocalPlayer();
    Material& surface = _body->Get<ModelRenderer>()->OwnMaterial();
    surface.SetPassEnabled(ShaderConstants::XRayPassName, isOwn);
    surface.RenderQueue = surface.Queue() + (isOwn ? 50 : 60);
  }

private:
  void SetFloat(const char* name, float value) {
    if (_animator) _animator->SetFloat(name, value);
  }
  void Sink(float height) {
    if (_body) MoveLocalTo(*_body, {0, height, 0}, 0.2);
  }
  Ref<SceneObject> _body;
  Ref<Animator> _animator;
  Ref<ParticleSystem> _dust, _splash;
  Connection _steps;
  bool _swims = false;
};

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
  Ref<SceneObject> Followed;
  void OnLateFrame() override {
    if (!Followed) return;
    constexpr float distance = 17;
    Vec3 goal = Followed->Position() - GetObject().Forward() * distance;
    float share = std::min(1.f, GetWorld().Time.FrameSeconds * 6);
    GetObject().SetPosition(_isThere ? Lerp(GetObject().Position(), goal, share) : goal);
    _isThere = true;
    // Ears are with the player, and a little with the eye.
    SoundsManager::SetupListener(GetWorld(), Lerp(Followed->Position(), GetObject().Position(), 0.05f),
                                 GetObject().Rotation());
  }

private:
  bool _isThere = false;
};

}  // namespace

void ShowPlayer(SceneObject& player) {
  player.Add<PlayerLook>();
  HearSteps(player);
}

void SteerByHand(SceneObject& player) {
  player.Add<HandSteering>();
}

void FollowFromAbove(SceneObject& followed) {
  World& world = followed.GetWorld();
  SceneObject& eye = world.Create("Camera");
  eye.SetTag("MainCamera");
  eye.SetRotation(Quat::Euler({54, 0, 0}));
  auto& camera = eye.Add<Camera>();
  camera.FieldOfView = 40;
  camera.FarPlane = 60;
  eye.Add<Follower>().Followed = &followed;
}

}  // namespace Skelder
