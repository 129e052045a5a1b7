#include "presentation/effects/Palette.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/Random.h"
#include "engine/TemplateCall.h"

namespace Skelder::TopPaletteGenerator {

namespace {

// All values are from 0 to 1. The hues 0 and 1 are the same.
struct Hsv {
  float Hue = 0, Saturation = 0, Value = 0;

  explicit Hsv(Color c) {
    Value = std::max({c.r, c.g, c.b});
    const float range = Value - std::min({c.r, c.g, c.b});
    if (range <= 0) return;
    Saturation = range / Value;
    Hue = Value == c.r   ? (c.g - c.b) / range
          : Value == c.g ? 2 + (c.b - c.r) / range
                         : 4 + (c.r - c.g) / range;
    Hue = (Hue < 0 ? Hue + 6 : Hue) / 6;
  }
  Color ToColor() const {
    auto channel = [this](float offset) {
      const float k = std::fmod(offset + Hue * 6, 6.f);
      return Value - Value * Saturation * std::clamp(std::min(k, 4 - k), 0.f, 1.f);
    };
    return {channel(5), channel(3), channel(1), 1};
  }
};

Gradient ShadesOf(Color color, float saturationStep, float valueStep) {
  constexpr int shades = 5;
  std::vector<Gradient::ColorKey> keys;
  for (int i = 0; i < shades; i++)
    keys.push_back(
        {static_cast<float>(i) / shades, VaryColor(color, i - shades / 2, saturationStep, valueStep)});
  return Gradient(std::move(keys), {}, true);
}

}  // namespace

Color TPG_Main::RandomPick(int32_t vary) const {
  return KeyColors.At(Random(static_cast<uint32_t>(vary) * static_cast<uint32_t>(Seed)).Value());
}

Color TPG_Main::PickByGreyscale(Color color) const {
  Color picked = KeyColors.At(0.299f * color.r + 0.587f * color.g + 0.114f * color.b);
  picked.a = color.a;
  return picked;
}

std::vector<Gradient::ColorKey> TPG_Main::RandomGradient(int32_t length) const {
  std::vector<Gradient::ColorKey> keys;
  for (int32_t i = 0; i < length; i++) {
    const float at = static_cast<float>(i) / static_cast<float>(length);
    keys.push_back({at, PickAt(at)});
  }
  return keys;
}

Gradient TPG_Main::GradientByGreyscale(const Gradient& gradient) const {
  std::vector<Gradient::ColorKey> keys = gradient.ColorKeys();
  for (Gradient::ColorKey& key : keys) key.Tint = PickByGreyscale(key.Tint);
  return Gradient(std::move(keys), gradient.AlphaKeys());
}

void TPG_ParticleSystem::Store() {
  const auto* particles = Get<ParticleSystem>();
  if (!particles) return;
  _startColor = particles->StartColor;
  _colorOverLife = particles->ColorOverLifetime;
}

ColorRange TPG_ParticleSystem::Recolored(const ColorRange& range) const {
  ColorRange recolored(main->GradientByGreyscale(range.From));
  if (range.To) recolored.To = main->GradientByGreyscale(*range.To);
  return recolored;
}

void TPG_ParticleSystem::Recolor() {
  if (!main) return;
  SetColors(Recolored(_startColor), _colorOverLife.IsConstant() ? _colorOverLife : Recolored(_colorOverLife));
}

void TPG_ParticleSystem::Restore() {
  SetColors(_startColor, _colorOverLife);
}

void TPG_ParticleSystem::SetColors(const ColorRange& start, const ColorRange& overLife) {
  auto* particles = Get<ParticleSystem>();
  if (!particles) return;
  particles->StartColor = start;
  particles->ColorOverLifetime = overLife;
  // Those of a burst are already flying.
  for (Particle& particle : particles->Particles) particle.StartColor = start.At(0, particle.Share);
}

Color TPG_Triad_Palette::VaryHue(float degrees) const {
  Hsv color(MainColor);
  color.Hue += degrees / 360;
  color.Hue -= std::floor(color.Hue);
  return color.ToColor();
}

void TPG_Triad_Palette::ResetPalette() {
  Angle = std::clamp(Angle, 0.f, 360.f);
  CompColor = VaryHue(180);
  ColorA = VaryHue(Angle);
  ColorB = VaryHue(-Angle);
  mainColors = ShadesOf(MainColor, saturationRange, valueRange);
  complementaryColors = ShadesOf(CompColor, saturationRange, valueRange);
  altColorsA = ShadesOf(ColorA, saturationRange, valueRange);
  altColorsB = ShadesOf(ColorB, saturationRange, valueRange);
}

Color VaryColor(Color color, int pass, float saturationStep, float valueStep) {
  Hsv shade(color);
  shade.Value = Clamp01(shade.Value + static_cast<float>(pass) * valueStep);
  const float change = static_cast<float>(std::abs(pass)) * saturationStep;
  shade.Saturation = shade.Saturation >= 0.5f ? std::clamp(shade.Saturation - change, 0.5f, 1.f)
                                              : std::clamp(shade.Saturation + change, 0.f, 0.5f);
  return shade.ToColor();
}

void RegisterPalettes(ComponentRegistry& registry) {
  registry.Add<TPG_Main>();
  registry.Add<TPG_ParticleSystem>();
  registry.Add<TPG_Triad_Palette>();
  AddCall(registry, "TPG_ParticleSystem.store", &TPG_ParticleSystem::Store);
  AddCall(registry, "TPG_ParticleSystem.recolor", &TPG_ParticleSystem::Recolor);
  AddCall(registry, "TPG_ParticleSystem.restore", &TPG_ParticleSystem::Restore);
}

}  // namespace Skelder::TopPaletteGenerator
