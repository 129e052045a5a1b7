#include "presentation/bombs/VFX_KozzuBombBounce.h"

#include <algorithm>

#include "match/BiomeManager.h"
#include "skills/bombs/Bombs.h"

namespace Skelder {

void VFX_KozzuBombBounce::ValuesSet() {
  if (_rotations.size() != _bounceRations.size() + 2)
    throw ContentError(GetObject().Name + ": Rotations: expected one more than BounceRations at each end");
}

void VFX_KozzuBombBounce::ThrowBomb(Vec3 from, Vec3 to, float duration, float age) {
  _from = from;
  _to = to;
  _duration = duration;
  _thrownAt = GetWorld().Time.GameSeconds - age;
  _bounces = BouncesUntil(ProgressAt(age));
}

float VFX_KozzuBombBounce::ProgressAt(float age) const {
  return _speedCurve.At(_duration > 0 ? Clamp01(age / _duration) : 1);
}
size_t VFX_KozzuBombBounce::BouncesUntil(float progress) const {
  return static_cast<size_t>(std::ranges::upper_bound(_bounceRations, progress) - _bounceRations.begin());
}
float VFX_KozzuBombBounce::ShareAt(size_t corner) const {
  return corner == 0 ? 0 : corner <= _bounceRations.size() ? _bounceRations[corner - 1] : 1;
}
Vec3 VFX_KozzuBombBounce::PlaceAt(size_t corner) const {
  Vec3 place = Skelder::Lerp(_from, _to, ShareAt(corner));
  if (corner > 0) place.y = 0;
  return place;
}

void VFX_KozzuBombBounce::UpdateLoop() {
  const float progress = ProgressAt(static_cast<float>(GetWorld().Time.GameSeconds - _thrownAt));
  const size_t corner = BouncesUntil(progress);
  while (_bounces < corner) TouchGround(_bounces++);

  const float begin = ShareAt(corner), length = ShareAt(corner + 1) - begin;
  const float along = length > 0 ? (progress - begin) / length : 1;
  Vec3 place = Skelder::Lerp(PlaceAt(corner), PlaceAt(corner + 1), along);
  place.y += _bombRadius + _heightCurve.At(along) * length;
  const float turned = corner == _bounceRations.size() ? _elasticCurve.At(along) : along;
  const Vec3 way = _to - _from;
  const Quat facing = way.x != 0 || way.z != 0 ? Quat::LookRotation({way.x, 0, way.z}) : Quat();
  GetObject().SetPlace(
      place, facing * Quat::Euler(Skelder::Lerp(_rotations[corner], _rotations[corner + 1], turned)));
}

void VFX_KozzuBombBounce::TouchGround(size_t bounce) {
  const Vec3 place = PlaceAt(bounce + 1);
  const bool isWater = Core().BiomeManager->GetBiome(place).Type == BiomeType::Water;
  if (const auto& splash = isWater ? _waterFX : _dustyFX) {
    splash->GetObject().SetPlace(place, {});
    splash->Play();
  }
  for (SceneObject* object = &GetObject(); object; object = object->Parent())
    object->Each<ITimeBomb>([&](ITimeBomb& bomb) { bomb.OnBounce(static_cast<int32_t>(bounce), isWater); });
}

}  // namespace Skelder
