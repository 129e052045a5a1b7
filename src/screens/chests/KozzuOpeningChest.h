#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Routine.h"
#include "engine/Tween.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "ui/Effects.h"

namespace Skelder {

class ParticleSystem;

// The chest that a player taps open. Each tap breaks off a piece and lets more light out; the last one bursts it.
class KozzuOpeningChest final : public BoundComponent {
public:
  // Shows it shaking. Taps count from StartCeremonial on.
  void Setup(const std::string& chestSprite, std::function<void()> onBurst);
  // The whole chest, then its ever more broken pictures.
  void RefreshChestSprites(std::vector<std::string> sprites);
  void StartCeremonial() { _initialized = true; }
  void OnButtonClick();

protected:
  void Bind(Elements& elements) override;

private:
  void Crack();
  void DoExplosionAnimation();
  Routine Rattle();
  void Flash(float alpha, double seconds);
  void Shine(float alpha, double seconds);
  // How far it is open, from 0 to 1
  float Progress() const;

  Ref<Image> _image;
  Ref<NoiseShaker> _shaker;
  Ref<AlphaGroup> _light;   // shines out of it the more, the more it is broken
  Ref<AlphaGroup> _flash;   // blinds for a moment when it bursts
  Ref<SceneObject> _whole;  // the chest with what it stands on
  std::vector<Ref<ParticleSystem>> _particles;
  Ref<ParticleSystem> _explosion;

  std::vector<std::string> _sprites;
  size_t _step = 0;
  std::function<void()> _onBurst;
  bool _initialized = false, _isBurst = false;
  Tween _flashing, _shining;
};

}  // namespace Skelder
