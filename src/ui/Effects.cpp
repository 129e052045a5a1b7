/*
 * Runs small visual effects. The shine and the panning picture write values into materials taken
 * from their images, while the shaker and the pulse change the position or scale of their own
 * object. These two record the resting state when they start and work from it: the shaker adds its
 * offset to it in each frame, and the pulse returns to it when disabled. The noise function gives
 * the shaker its smooth, repeatable movement.
 */
#include "ui/Effects.h"

#include <algorithm>
#include <cmath>

#include "engine/World.h"

namespace Skelder {

void UIShine::UploadSettings(CanvasMaterial& material) const {
  float radians = angle * DegToRad;
  float cosine = std::cos(radians), sine = std::sin(radians);
  material.Values["_ForegroundColor"] = foreground;
  material.Values["_BackgroundColor"] = background;
  // Bands that are exactly vertical or horizontal would divide by 0.
  auto inverse = [](float value) { return std::abs(value) < 1e-6f ? 0 : 1 / value; };
  // An angle of 60 degrees gives about 0.5, 0.866, 2 and 1.155. At 90 degrees, the float cosine is
  // a tiny number instead of 0, so the inverse tests against a limit.
  material.Values["_AngleCosSin"] = {cosine, sine, inverse(cosine), inverse(sine)};
  material.Values["_Width"] = {width, 0, 0, 0};
  material.Values["_Smoothness"] = {smoothness, 0, 0, 0};
  material.Values["_Frequency"] = {frequency, 0, 0, 0};
  material.Values["_Speed"] = {speed, 0, 0, 0};
  material.Values["_Offset"] = {offset, 0, 0, 0};
}

void UIShine::EnableMaterialShine(CanvasMaterial& material, bool enabled) {
  if (enabled) {
    material.Keywords.insert("USE_SHINE");
  } else {
    material.Keywords.erase("USE_SHINE");
  }
}

void UIShine::RefreshSettings() {
  for (const auto& material : _materials) UploadSettings(*material);
}

void UIShine::OnEnable() {
  // Materials are taken once and used again each time the shine is enabled. Targets added after
  // that are not picked up.
  if (_materials.empty()) {
    for (const Ref<Image>& target : targets)
      if (target) _materials.push_back(target->TakeOwnMaterial());
  }
  for (const auto& material : _materials) EnableMaterialShine(*material, true);
  RefreshSettings();
}

void UIShine::OnDisable() {
  for (const auto& material : _materials) EnableMaterialShine(*material, false);
  RefreshSettings();
}

void UI_SpritePan::Start() {
  auto* image = Get<Graphic>();
  if (!image) throw MissingObject("UI_SpritePan needs an image on \"" + GetObject().Name + "\"");
  _material = image->TakeOwnMaterial();
}

void UI_SpritePan::OnFrame() {
  if (!_material) return;
  double now = GetWorld().Time.GameSeconds;
  // The offset starts again each second: at 12.25 seconds and a speed of 2, it is 0.5. On a
  // repeating texture, whole speeds hide the jump back to 0.
  auto part = static_cast<float>(now - std::floor(now));
  _material->Values["_MainTex"] = {part * Speed.x, part * Speed.y, 0, 0};
}

void NoiseShaker::Play() {
  _isPlaying = true;
  _time = 0;
  _position = GetObject().LocalPosition();
}
void NoiseShaker::PlaySpeed(float speed) {
  Speed = speed;
  Play();
}
void NoiseShaker::PlaySpeedBounds(float speed, Vec3 bounds) {
  Bounds = bounds;
  PlaySpeed(speed);
}

void NoiseShaker::OnFrame() {
  if (!_isPlaying) return;
  const Clock& clock = GetWorld().Time;
  if (_time < inertiaBreak) _time += clock.FrameSeconds;
  // Fades the shaking in: with an inertiaBreak of 2, it has a quarter of its strength after 0.5
  // seconds. With 0, it is at full strength at once.
  float strength = inertiaBreak > 0 ? std::min(1.f, _time / inertiaBreak) : 1;
  double travelled = clock.GameSeconds * Speed;
  auto noise = [&](float seed) {
    // The noise repeats after 256, so keep the numbers small in a long session.
    return 2 * PerlinNoise(static_cast<float>(std::fmod(travelled + seed, 256.0)), 0) - 1;
  };
  // Objects at different distances from their parent's origin get different seeds, so they don't
  // shake in step.
  float seed = _position.Length();
  Vec3 offset{Bounds.x * noise(seed * 300), Bounds.y * noise(seed * 100), 0};
  GetObject().SetLocalPosition(_position + offset * strength);
}

float PerlinNoise(float x, float y) {
  // Goes through a signed integer, because converting a negative float straight to unsigned is
  // undefined. -1 becomes 255.
  auto wrap = [](float value) { return static_cast<uint32_t>(static_cast<int64_t>(value)) & 255; };
  auto slope = [&](uint32_t cellX, uint32_t cellY, float dx, float dy) {
    // Masks again, because the neighbour of cell 255 arrives as 256 and must match cell 0, or the
    // noise would jump where it repeats.
    uint32_t hash = (cellX & 255) * 374761393u + (cellY & 255) * 668265263u;
    hash = (hash ^ hash >> 13) * 1274126177u;
    float angle = static_cast<float>((hash ^ hash >> 16) & 1023) * (2 * Pi / 1024);
    return dx * std::cos(angle) + dy * std::sin(angle);
  };
  float baseX = std::floor(x), baseY = std::floor(y), fx = x - baseX, fy = y - baseY;
  uint32_t cellX = wrap(baseX), cellY = wrap(baseY);
  // Flat at 0 and 1, so the noise has no kinks at the borders of cells.
  auto smooth = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
  float below = Lerp(slope(cellX, cellY, fx, fy), slope(cellX + 1, cellY, fx - 1, fy), smooth(fx));
  float above =
      Lerp(slope(cellX, cellY + 1, fx, fy - 1), slope(cellX + 1, cellY + 1, fx - 1, fy - 1), smooth(fx));
  // Where x and y are both whole numbers, this is exactly 0.5, which callers that use 2 * noise -
  // 1 turn into no movement.
  return Clamp01(0.5f + Lerp(below, above, smooth(fy)) * 0.75f);
}

void Pulse::OnEnable() {
  _rest = GetObject().LocalScale();
  _beat = NewSequence(GetObject());
  _beat.Append(PunchScale(GetObject(), Vec3{_by, _by, _by}, 0.33, _vibrations, 1))
      .AppendInterval(_pause)
      .SetLoops(-1);
}

void Pulse::OnDisable() {
  // Kill first, so that the beat can't change the scale again. Without the reset, the next
  // OnEnable could take a size in the middle of a beat as the resting one.
  _beat.Kill();
  GetObject().SetLocalScale(_rest);
}

}  // namespace Skelder
