#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// Lets a band of light run over images. Each gets a material of its own for it.
class UIShine final : public Component {
public:
  std::vector<Ref<Image>> targets;
  Color foreground{1.1f, 1.1f, 1.1f, 1};
  Color background{1, 1, 1, 1};
  float angle = 120;  // degrees
  float width = 0.1f, smoothness = 0.1f, frequency = 0.9f, speed = 100, offset = 0;

  void RefreshSettings();
  void UploadSettings(CanvasMaterial& material) const;
  static void EnableMaterialShine(CanvasMaterial& material, bool enabled);

  const std::vector<std::shared_ptr<CanvasMaterial>>& materials() const { return _materials; }

  static constexpr auto Fields =
      FieldList(Field("Targets", &UIShine::targets), Field("Foreground", &UIShine::foreground),
                Field("Background", &UIShine::background), Field("Angle", &UIShine::angle),
                Field("Width", &UIShine::width), Field("Smoothness", &UIShine::smoothness),
                Field("Frequency", &UIShine::frequency), Field("Speed", &UIShine::speed),
                Field("Offset", &UIShine::offset));

protected:
  void OnEnable() override;
  void OnDisable() override;

private:
  std::vector<std::shared_ptr<CanvasMaterial>> _materials;
};

// Scrolls the picture inside an image, from the start again at each full second: whole speeds on a repeating
// picture have no seam.
class UI_SpritePan final : public Component, public IFrameObserver {
public:
  Vec2 Speed;
  void OnFrame() override;
  static constexpr auto Fields = FieldList(Field("Speed", &UI_SpritePan::Speed));

protected:
  void Start() override;

private:
  std::shared_ptr<CanvasMaterial> _material;
};

// Shakes its object around where it is, with smooth noise.
class NoiseShaker final : public Component, public IFrameObserver {
public:
  float Speed = 1;
  Vec3 Bounds;                // how far it goes
  float inertiaBreak = 0.3f;  // seconds until it shakes in full

  // Each takes where the object is now as the new centre.
  void Play();
  void PlaySpeed(float speed);
  void PlaySpeedBounds(float speed, Vec3 bounds);
  // Leaves it where it is.
  void Stop() { _isPlaying = false; }
  bool IsPlaying() const { return _isPlaying; }

  void OnFrame() override;
  static constexpr auto Fields =
      FieldList(Field("Speed", &NoiseShaker::Speed), Field("Bounds", &NoiseShaker::Bounds),
                Field("InertiaBreak", &NoiseShaker::inertiaBreak));

private:
  Vec3 _position;
  bool _isPlaying = false;
  float _time = 0;
};

// Swells its object up now and then, so that it is noticed.
class Pulse final : public Component {
  float _by = 0.25f;  // of its size
  int _vibrations = 3;
  float _pause = 0.75f;  // seconds
  Vec3 _rest;
  Sequence _beat;

public:
  static constexpr auto Fields = FieldList(Field("By", &Pulse::_by), Field("Vibrations", &Pulse::_vibrations),
                                           Field("Pause", &Pulse::_pause));

protected:
  void OnEnable() override;
  void OnDisable() override;
};

// Smooth noise over the plane, 0 to 1, about 0.5 on average.
float PerlinNoise(float x, float y);

}  // namespace Skelder
