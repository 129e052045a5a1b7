#pragma once

#include "core/GameBehaviour.h"
#include "engine/Curve.h"
#include "engine/view/Model.h"
#include "presentation/arena/GrassRendererController.h"

namespace Skelder {

// The grass around a player in a bush. The ring is as wide as the player sees. The grass sways, and more
// while the player walks. The joints of the model lie above each other and turn separately, so the grass
// bends.
class MovingBush final : public GameBehaviour,
                         public IGrassRing,
                         public ILeafScatterer,
                         public IGameUpdateObserver {
public:
  void EnableAndSetRadius(float radius) override;
  void SetMaterial(MaterialRef material) override { Get<ModelRenderer>()->SetMaterial(std::move(material)); }
  void SetLeaves(const ColorRange& colors) override;
  void Disable() { SetEnabled(false); }
  void UpdateLoop() override;

protected:
  void StartCallback() override;
  void EnableCallback() override { Get<ModelRenderer>()->SetEnabled(true); }
  void DisableCallback() override;

private:
  void Bend(float strength);

  // Set by the template. The curves run over the joints, from the first to the last.
  Curve _amplitude = 1, _phase = 0, _scale = 1;
  float _amplitudeMag1 = 0, _amplitudeMag2 = 0;  // in degrees
  float _frequency1 = 1, _frequency2 = 1;
  float _speed = 0.15f;  // waves per unit of distance
  float _standingStillAmplitude = 0.6f;
  float _maximumPlayerSpeed = 0.07f;  // at this speed, in units per frame, the grass sways the most
  Ref<SceneObject> _grassVFX;         // shown while the player walks

  float _playerRadius = 0;
  bool _isInBush = false;  // the bush sets this before each frame
  float _localScaleY = 1;
  float _time = 0;
  float _traversed = 0;
  Vec3 _lastPos, _direction;

public:
  static constexpr auto Fields = FieldList(
      Field("Amplitude", &MovingBush::_amplitude), Field("Phase", &MovingBush::_phase),
      Field("Scale", &MovingBush::_scale), Field("AmplitudeMag1", &MovingBush::_amplitudeMag1),
      Field("AmplitudeMag2", &MovingBush::_amplitudeMag2), Field("Frequency1", &MovingBush::_frequency1),
      Field("Frequency2", &MovingBush::_frequency2), Field("Speed", &MovingBush::_speed),
      Field("StandingStillAmplitude", &MovingBush::_standingStillAmplitude),
      Field("MaximumPlayerSpeed", &MovingBush::_maximumPlayerSpeed),
      Field("GrassVFX", &MovingBush::_grassVFX));
};

}  // namespace Skelder
