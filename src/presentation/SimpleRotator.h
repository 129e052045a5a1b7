#pragma once

#include "engine/Fields.h"
#include "engine/SceneObject.h"
#include "engine/World.h"

namespace Skelder {

// Rotates its object around one of its own axes, for example the sails of a mill.
class SimpleRotator final : public Component, public IFrameObserver {
public:
  // Stops and returns to the first rotation.
  void Stop() {
    if (std::exchange(_running, false)) GetObject().SetLocalRotation(_originalRotation);
  }
  void OnFrame() override {
    if (!_running) return;
    float angle = _rotationSpeed * GetWorld().Time.FrameSeconds;
    GetObject().SetLocalRotation((GetObject().LocalRotation() * Quat::AngleAxis(angle, _axis)).Normalized());
  }

protected:
  void Start() override {
    _originalRotation = GetObject().LocalRotation();
    _running = true;
  }

private:
  Vec3 _axis{0, 1, 0};
  float _rotationSpeed = 0;  // degrees per second
  bool _running = false;
  Quat _originalRotation;

public:
  static constexpr auto Fields =
      FieldList(Field("Axis", &SimpleRotator::_axis), Field("RotationSpeed", &SimpleRotator::_rotationSpeed));
};

}  // namespace Skelder
