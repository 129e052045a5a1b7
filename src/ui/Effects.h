#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// Moves a band of light across images. Each image gets its own material for it.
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

// Moves the picture inside an image. It starts anew each second, so a repeating picture needs whole speeds to
// show no jump.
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

// Shakes its object smoothly around its present position.
class NoiseShaker final : public Component, public IFrameObserver {
public:
  float Speed = 1;
  Vec3 Bounds;                // the largest distance
  float inertiaBreak = 0.3f;  // seconds until it shakes at full strength

  // Both use the object's present position as the centre.
  void Play();
  void PlaySpeed(float speed);
  void PlaySpeedBounds(float speed, Vec3 bounds);
  // The object stays where it is.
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

// Makes its object bigger for a moment, again and again, to draw attention to it.
class Pulse final : public Component {
  float _by = 0.25f;  // as a share of its size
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

// Returns smooth noise over the plane, between 0 and 1, about 0.5 on average.
float PerlinNoise(float x, float y);

}  // namespace Skelder
