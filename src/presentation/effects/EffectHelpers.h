#pragma once

#include <string>
#include <vector>

#include "characters/Hit.h"
#include "engine/Curve.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/view/ParticleSystem.h"
#include "presentation/effects/FloatEvent.h"

// Small components that effects and things of the arena carry.
namespace Skelder {

// Squashes and stretches objects by curves of factors, over their own size.
class ScaleAnimationController : public Component {
public:
  Curve CurveX = 1, CurveY = 1, CurveZ = 1;  // over shares of the duration
  float Duration = 0.3f;
  std::vector<Ref<SceneObject>> TargetObjects;
  static constexpr auto Fields = FieldList(Field("CurveX", &ScaleAnimationController::CurveX),
                                           Field("CurveY", &ScaleAnimationController::CurveY),
                                           Field("CurveZ", &ScaleAnimationController::CurveZ),
                                           Field("Duration", &ScaleAnimationController::Duration),
                                           Field("TargetObjects", &ScaleAnimationController::TargetObjects));

  void AddObjectToAnimate(SceneObject& object);
  // From the beginning, if it plays already.
  void Play();
  void Stop();

protected:
  void Start() override;

private:
  struct Target {
    Ref<SceneObject> Object;
    Vec3 RestScale;
    Tween Running;
  };
  std::vector<Target> _targets;
};

// Plays it on every hit that the object takes. Without curves of its own it wobbles.
class HitObjectsAnimation final : public ScaleAnimationController, public IHit {
public:
  HitObjectsAnimation() {
    CurveX = CurveZ = Curve({{0, 1}, {0.2f, 1.07f}, {0.5f, 0.97f}, {1, 1}});
    CurveY = Curve({{0, 1}, {0.2f, 0.94f}, {0.5f, 1.03f}, {1, 1}});
  }
  void OnReceiveHit(const HitData&) override { Play(); }
};

// Moves numbers of its renderer's material up and down, for all who share it.
class ScalarUniformAnimator final : public Component, public IFrameObserver {
public:
  struct AnimatedScalarProperties {
    std::string PropertyName;
    Skelder::Curve Curve;
    float Duration = 1;
    static constexpr auto Fields = FieldList(Field("PropertyName", &AnimatedScalarProperties::PropertyName),
                                             Field("Curve", &AnimatedScalarProperties::Curve),
                                             Field("Duration", &AnimatedScalarProperties::Duration));
  };
  std::vector<AnimatedScalarProperties> Properties;
  static constexpr auto Fields = FieldList(Field("Properties", &ScalarUniformAnimator::Properties));
  void OnFrame() override;
};

// Lets the particles of the system beside it hop over the ground, each at a height of its own that falls with
// its speed.
class ParticlesBounce final : public Component, public ILateFrameObserver {
public:
  float BounceFreq = 5, BounceHeight = 10;
  static constexpr auto Fields = FieldList(Field("BounceFreq", &ParticlesBounce::BounceFreq),
                                           Field("BounceHeight", &ParticlesBounce::BounceHeight));
  void OnLateFrame() override;
};

// Paints its renderer alone, not the material that it shares.
class OpaqueRandomColor final : public Component {
public:
  Skelder::Color Color;
  std::vector<Skelder::Color> Colors;  // one of these instead, drawn anew for each object
  static constexpr auto Fields =
      FieldList(Field("Color", &OpaqueRandomColor::Color), Field("Colors", &OpaqueRandomColor::Colors));
  void UpdatePropertyBlock();

protected:
  void Start() override;
};

enum class DestructionType { Destroy, Disable, Despawn };
constexpr auto EnumTable(DestructionType) {
  return EnumNames<DestructionType>({{"Destroy", DestructionType::Destroy},
                                     {"Disable", DestructionType::Disable},
                                     {"Despawn", DestructionType::Despawn}});
}

// Ends its object after a time, or once all of its particles have gone.
class Destructor final : public Component, public IFrameObserver {
public:
  DestructionType Type = DestructionType::Despawn;  // which leaves the object to somebody else
  bool DestroyOnParticleSystemEnd = false, AutoDestruct = false;
  float Delay = 0;
  std::vector<std::string> InstantiateBeforeDestroy;  // templates
  static constexpr auto Fields =
      FieldList(Field("DestructionType", &Destructor::Type),
                Field("DestroyOnParticleSystemEnd", &Destructor::DestroyOnParticleSystemEnd),
                Field("AutoDestruct", &Destructor::AutoDestruct), Field("Delay", &Destructor::Delay),
                Field("InstantiateBeforeDestroy", &Destructor::InstantiateBeforeDestroy));

  void DoDestroy();
  void OnFrame() override;

protected:
  void Start() override;

private:
  void DestroyAfterDelay();
  bool _isEnding = false;
};

// Tells how far its object is from another, each frame.
class DistanceToTarget final : public Component, public IFrameObserver {
public:
  bool IsNormalized = false;  // as a share of Max
  Ref<SceneObject> Target;
  float Min = 0, Max = 10;
  FloatEvent OnDistanceUpdate;
  BoundAction OnArrive;  // on each frame on which it is no farther than Min
  static constexpr auto Fields = FieldList(
      Field("IsNormalized", &DistanceToTarget::IsNormalized), Field("Target", &DistanceToTarget::Target),
      Field("Min", &DistanceToTarget::Min), Field("Max", &DistanceToTarget::Max),
      Field("OnDistanceUpdate", &DistanceToTarget::OnDistanceUpdate),
      Field("OnArrive", &DistanceToTarget::OnArrive));
  void OnFrame() override;
};

// Plays its particle system without end, each time with another row of its picture.
class PlayRandomRow final : public Component {
public:
  int32_t Min = 0, Max = 1;  // Max is left out
  static constexpr auto Fields =
      FieldList(Field("Min", &PlayRandomRow::Min), Field("Max", &PlayRandomRow::Max));
  void PlayARandomParticleRow();

protected:
  void Awake() override;

private:
  Connection _stopped;
};

// For shapes that only help whoever builds an arena.
class AutoRemoveRendererBehaviour final : public Component {
protected:
  void Start() override;
};

}  // namespace Skelder
