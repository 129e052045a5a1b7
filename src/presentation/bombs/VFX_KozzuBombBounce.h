#pragma once

#include <vector>

#include "core/GameBehaviour.h"
#include "engine/Curve.h"
#include "engine/view/ParticleSystem.h"

namespace Skelder {

// Moves the model of a thrown bomb. It bounces on its way and stops when the fuse ends. The position depends
// only on the time, so a client that comes late sees it at the right place.
class VFX_KozzuBombBounce final : public GameBehaviour, public IGameUpdateObserver {
public:
  // `age` is how many seconds ago the bomb was thrown. Bounces before that aren't reported.
  void ThrowBomb(Vec3 from, Vec3 to, float duration, float age);

protected:
  void ValuesSet() override;
  void UpdateLoop() override;

private:
  float ProgressAt(float age) const;
  size_t BouncesUntil(float progress) const;
  // The path has corners at its beginning, wherever the bomb touches the ground, and at its end.
  float ShareAt(size_t corner) const;
  Vec3 PlaceAt(size_t corner) const;
  void TouchGround(size_t bounce);

  // The first runs over the whole time, the second over each segment, and the third over the last segment
  Curve _speedCurve, _heightCurve, _elasticCurve;
  std::vector<float> _bounceRations{0.6f, 0.8f, 0.9f};  // as shares of the way
  std::vector<Vec3> _rotations;                         // degrees at each corner
  float _bombRadius = 0;                                // the height of its middle above the ground
  Ref<ParticleSystem> _dustyFX, _waterFX;

  Vec3 _from, _to;
  float _duration = 0;
  double _thrownAt = 0;  // game time
  size_t _bounces = 0;

public:
  static constexpr auto Fields = FieldList(Field("SpeedCurve", &VFX_KozzuBombBounce::_speedCurve),
                                           Field("HeightCurve", &VFX_KozzuBombBounce::_heightCurve),
                                           Field("ElasticCurve", &VFX_KozzuBombBounce::_elasticCurve),
                                           Field("BounceRations", &VFX_KozzuBombBounce::_bounceRations),
                                           Field("Rotations", &VFX_KozzuBombBounce::_rotations),
                                           Field("BombRadius", &VFX_KozzuBombBounce::_bombRadius),
                                           Field("DustyFX", &VFX_KozzuBombBounce::_dustyFX),
                                           Field("WaterFX", &VFX_KozzuBombBounce::_waterFX));
};

}  // namespace Skelder
