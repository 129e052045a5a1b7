#pragma once

#include <vector>

#include "core/GameBehaviour.h"
#include "engine/Curve.h"
#include "engine/view/ParticleSystem.h"

namespace Skelder {

// Lets a thrown bomb's model fly: it bounces on its way and comes to rest as the fuse ends. Where it is
// depends only on the time, so that whoever comes late sees it in mid-flight.
class VFX_KozzuBombBounce final : public GameBehaviour, public IGameUpdateObserver {
public:
  // `age` is how many seconds ago it was thrown. What it has touched until then is not told any more.
  void ThrowBomb(Vec3 from, Vec3 to, float duration, float age);

protected:
  void ValuesSet() override;
  void UpdateLoop() override;

private:
  float ProgressAt(float age) const;
  size_t BouncesUntil(float progress) const;
  // The path has corners: where it begins, where it touches the ground, and where it ends.
  float ShareAt(size_t corner) const;
  Vec3 PlaceAt(size_t corner) const;
  void TouchGround(size_t bounce);

  // Over shares of the time, of a segment, and of the last segment
  Curve _speedCurve, _heightCurve, _elasticCurve;
  std::vector<float> _bounceRations{0.6f, 0.8f, 0.9f};  // shares of the way
  std::vector<Vec3> _rotations;                         // degrees at each corner
  float _bombRadius = 0;                                // how high its middle lies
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
