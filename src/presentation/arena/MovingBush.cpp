#include "presentation/arena/MovingBush.h"

#include <cmath>

#include "engine/CodeNeeds.h"
#include "engine/view/ParticleSystem.h"

namespace Skelder {

namespace {
constexpr ShaderProperty MainPlayerDirection = "_MainPlayerDirection",
                         MainPlayerPosition = "_MainPlayerPosition";
}  // namespace

const Needs<MovingBush, ModelRenderer> needs;

void MovingBush::StartCallback() {
  _localScaleY = GetObject().LocalScale().y;
  _lastPos = GetObject().Position();
  _direction = GetObject().Forward();
}

void MovingBush::EnableAndSetRadius(float radius) {
  constexpr float TooNarrow = 1;  // too narrow for grass around a body
  _playerRadius = radius;
  _isInBush = true;
  SetEnabled(radius > TooNarrow);
}

void MovingBush::SetLeaves(const ColorRange& colors) {
  if (_grassVFX)
    _grassVFX->EachInChildren<ParticleSystem>([&](ParticleSystem& leaves) { leaves.StartColor = colors; });
}

void MovingBush::DisableCallback() {
  Get<ModelRenderer>()->SetEnabled(false);
  if (_grassVFX) _grassVFX->SetActive(false);
}

void MovingBush::UpdateLoop() {
  if (!IsEnabled()) return;  // the bush has disabled it in this frame
  if (!std::exchange(_isInBush, false)) return Disable();
  SceneObject& ring = GetObject();
  ring.SetRotation({});  // doesn't turn with its player
  ring.SetLocalScale(Vec3{_playerRadius, _localScaleY, _playerRadius} / ring.Parent()->Scale().x);

  const Vec3 position = ring.Position(), way = position - std::exchange(_lastPos, position);
  const float moved = way.Length();
  const float pace = Clamp01(moved / _maximumPlayerSpeed);
  Bend(Skelder::Lerp(_standingStillAmplitude, 1, pace * pace * (3 - 2 * pace)));
  _time += GetWorld().Time.FrameSeconds;

  const bool walks = moved > 0.001f;
  if (walks) _direction = way / moved;
  if (_grassVFX) _grassVFX->SetActive(walks);
  _traversed = std::fmod((_traversed + moved) * _speed, 1.f) / _speed;
  ShaderValues& values = Get<ModelRenderer>()->Own;
  values.Set(MainPlayerDirection, Vec4{_direction.x, _direction.y, _direction.z, _traversed * _speed});
  values.Set(MainPlayerPosition, ToVector2(position));
}

void MovingBush::Bend(float strength) {
  const auto& joints = Get<ModelRenderer>()->JointObjects();
  for (size_t i = 0; i < joints.size(); i++) {
    const float height = static_cast<float>(i) / static_cast<float>(joints.size());
    const float phase = _phase.At(height), width = _scale.At(height);
    const float angle = strength * _amplitude.At(height) *
                        (_amplitudeMag1 * std::cos(phase + _time * _frequency1) +
                         _amplitudeMag2 * std::cos(phase + _time * _frequency2));
    joints[i]->SetRotation(Quat::Yaw(angle));
    joints[i]->SetLocalScale({width, 1, width});
  }
}

}  // namespace Skelder
