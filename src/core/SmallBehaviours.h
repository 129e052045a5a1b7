#pragma once

#include "core/GameBehaviour.h"
#include "engine/Signal.h"
#include "engine/Template.h"

// Small components that act when their object is enabled, disabled or destroyed.
namespace Skelder {

class ObjectStateReporter final : public Component {
public:
  Signal<SceneObject&> OnObjectEnable, OnObjectDisable;

protected:
  void OnEnable() override { OnObjectEnable(GetObject()); }
  void OnDisable() override { OnObjectDisable(GetObject()); }
};

// Runs actions from the template when the object is enabled and disabled, at once or after some seconds of
// game time.
class OnEnableOnDisable final : public Component {
public:
  float onEnableDelay = 0, onDisableDelay = 0;
  BoundAction onEnable, onDisable;
  static constexpr auto Fields = FieldList(Field("onEnableDelay", &OnEnableOnDisable::onEnableDelay),
                                           Field("onDisableDelay", &OnEnableOnDisable::onDisableDelay),
                                           Field("onEnable", &OnEnableOnDisable::onEnable),
                                           Field("onDisable", &OnEnableOnDisable::onDisable));

protected:
  void OnEnable() override { Run(onEnable, onEnableDelay); }
  void OnDisable() override { Run(onDisable, onDisableDelay); }

private:
  void Run(const BoundAction& action, float delay);
};

class SelfDestroyAfterDelayController final : public Component {
public:
  float Delay = 0;
  static constexpr auto Fields = FieldList(Field("Delay", &SelfDestroyAfterDelayController::Delay));

protected:
  void Start() override;
};

// Destroys its object when it starts, or `TicksDelay` fixed steps later.
class AutoDestroyerBehavior final : public GameBehaviour, public IGameFixedUpdateObserver {
public:
  bool UseDelay = false;
  int32_t TicksDelay = 0;
  static constexpr auto Fields = FieldList(Field("UseDelay", &AutoDestroyerBehavior::UseDelay),
                                           Field("TicksDelay", &AutoDestroyerBehavior::TicksDelay));

protected:
  void StartCallback() override;
  void FixedUpdateLoop() override;

private:
  int32_t _ticksCounter = 0;
};

}  // namespace Skelder
