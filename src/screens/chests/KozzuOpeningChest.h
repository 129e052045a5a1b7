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

// The chest that a player breaks by tapping. Each tap breaks off a piece and lets more light out. The last
// tap destroys the chest.
class KozzuOpeningChest final : public BoundComponent {
public:
  // Shows the trembling chest. Taps only count after StartCeremonial.
  void Setup(const std::string& chestSprite, std::function<void()> onBurst);
  // The pictures of the chest, from whole to broken.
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
  // How far it is open, from 0 to 1.
  float Progress() const;

  Ref<Image> _image;
  Ref<NoiseShaker> _shaker;
  Ref<AlphaGroup> _light;   // the light from inside, which gets stronger with each tap
  Ref<AlphaGroup> _flash;   // covers the screen for a moment when the chest breaks
  Ref<SceneObject> _whole;  // the chest and the ground below it
  std::vector<Ref<ParticleSystem>> _particles;
  Ref<ParticleSystem> _explosion;

  std::vector<std::string> _sprites;
  size_t _step = 0;
  std::function<void()> _onBurst;
  bool _initialized = false, _isBurst = false;
  Tween _flashing, _shining;
};

}  // namespace Skelder
