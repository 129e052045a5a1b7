/*
 * Plays the chest that breaks under the player's taps. Setup shows it rattling, and
 * StartCeremonial makes OnButtonClick count. Each tap then calls Crack, which advances _step
 * through _sprites, until none is left and the next tap starts the explosion and reports it
 * through _onBurst. Progress, the share of steps done, sets the light and how often Rattle moves
 * the chest.
 */
#include "screens/chests/KozzuOpeningChest.h"

#include <algorithm>

#include "engine/World.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/view/ParticleSystem.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void KozzuOpeningChest::Bind(Elements& elements) {
  elements.Find("ChestImage", _image);
  elements.Find("ChestShaker", _shaker);
  elements.Find("ChestLight", _light);
  elements.Find("ChestFlash", _flash);
  elements.Find("WholeChest", _whole);
  elements.FindAll("CrackParticles", _particles);
  elements.Find("Explosion", _explosion);
}

void KozzuOpeningChest::Setup(const std::string& chestSprite, std::function<void()> onBurst) {
  _onBurst = std::move(onBurst);
  RefreshChestSprites({chestSprite});
  _light->Alpha = _flash->Alpha = 0;
  _shaker->Play();
  StartRoutine(Rattle());
}

void KozzuOpeningChest::RefreshChestSprites(std::vector<std::string> sprites) {
  constexpr size_t leastSprites = 4;
  if (sprites.empty()) sprites = {_image->Sprite};
  _image->Sprite = sprites.front();
  // At least three pictures follow the first one, so Progress doesn't divide by zero and at least
  // three cracks come before the burst. Pictures A and B become A, B, B, B: the image shows A, and
  // the fourth tap bursts the chest.
  if (sprites.size() < leastSprites) sprites.resize(leastSprites, std::string(sprites.back()));
  _sprites.assign(sprites.begin() + 1, sprites.end());
  for (const std::string& sprite : _sprites) GetWorld().Service<CanvasSystem>().Library().Prepare(sprite);
}

float KozzuOpeningChest::Progress() const {
  return static_cast<float>(_step) / static_cast<float>(_sprites.size());
}

void KozzuOpeningChest::OnButtonClick() {
  if (!_initialized) return;
  if (_step < _sprites.size()) return Crack();
  _initialized = false;
  DoExplosionAnimation();
  SoundsManager::Play(SoundType::ButtonChestOpening, GetObject());
}

void KozzuOpeningChest::Crack() {
  constexpr SoundType sounds[] = {SoundType::ButtonChestFirstCracking, SoundType::ButtonChestSecondCracking,
                                  SoundType::ButtonChestThirdCracking};
  constexpr float faster = 3;
  _image->Sprite = _sprites[_step];
  if (_step < _particles.size()) _particles[_step]->Play();
  SoundsManager::Play(sounds[std::min(_step, std::size(sounds) - 1)], GetObject());
  _shaker->PlaySpeed(_shaker->Speed + faster);
  _step++;
  // The hit, and the light after it.
  SceneObject& chest = _image->GetObject();
  chest.SetLocalScale({1.16f, 0.9f, 1});
  ScaleTo(chest, {1, 1, 1}, 0.5).SetEase(Ease::OutElastic);
  Flash(0.2f, 0.25);
  // _step has already grown, so with three pictures in _sprites the light goes to 1/3, 2/3 and 1.
  Shine(Progress(), 0.3);
}

void KozzuOpeningChest::DoExplosionAnimation() {
  constexpr double untilGone = 1;
  _isBurst = true;
  _whole->SetActive(false);
  _explosion->Play();
  for (const auto& particles : _particles) particles->Stop();
  // Shine fades from the present alpha, so the light has to be full first.
  _light->Alpha = 1;
  Flash(1, 0.7);
  Shine(0, 0.9);
  DelayedCall(GetObject(), untilGone, [this] { GetObject().SetActive(false); });
  if (_onBurst) _onBurst();
}

void KozzuOpeningChest::Flash(float alpha, double seconds) {
  // Two running tweens would both write the same alpha, so the older one is ended first.
  _flashing.Kill();
  _flashing =
      TweenValue<float>(GetObject(), alpha, 0, seconds, [this](float shown) { _flash->Alpha = shown; });
}

void KozzuOpeningChest::Shine(float alpha, double seconds) {
  _shining.Kill();
  _shining = TweenValue<float>(GetObject(), _light->Alpha, alpha, seconds,
                               [this](float shown) { _light->Alpha = shown; });
}

// The chest jumps and leans as if something inside wanted to get out. The more it is broken, the more often
// this happens.
Routine KozzuOpeningChest::Rattle() {
  constexpr float seldom = 1.1f, often = 0.4f;
  SceneObject& chest = _image->GetObject();
  float side = 1;
  while (!_isBurst) {
    co_await Seconds(Lerp(seldom, often, Progress()));
    if (_isBurst) break;
    side = -side;
    // The jump grows from 34 to 68 and the lean from 5 to 10 as Progress goes from 0 to 1. The
    // std::abs below turns the downward part of the swing upwards, so the chest doesn't sink into
    // the ground.
    const float strength = 1 + Progress();
    Punch(chest, {0, 34 * strength, 5 * side * strength}, 0.4, 12, 0.6f, [&chest](Vec3 from) {
      chest.SetLocalPosition({0, std::abs(from.y), 0});
      chest.SetLocalRotation(Quat::Euler({0, 0, from.z}));
    });
  }
}

}  // namespace Skelder
