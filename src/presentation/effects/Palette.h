#pragma once

#include <vector>

#include "engine/Curve.h"
#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"

// Colours for effects from a palette, and palettes that go with one colour.
namespace Skelder::TopPaletteGenerator {

// A palette: colours along a gradient
class TPG_Main final : public Component {
public:
  Gradient KeyColors{Color()};
  int32_t Seed = 0;
  static constexpr auto Fields =
      FieldList(Field("KeyColors", &TPG_Main::KeyColors), Field("Seed", &TPG_Main::Seed));

  // Always the same for the same number
  Color RandomPick(int32_t vary) const;
  // A dark colour takes one from the beginning, a bright one from the end. It keeps its transparency.
  Color PickByGreyscale(Color color) const;
  Color PickAt(float at) const { return KeyColors.At(at); }
  std::vector<Gradient::ColorKey> RandomGradient(int32_t length) const;
  Gradient GradientByGreyscale(const Gradient& gradient) const;
};

// Paints the particle system beside it in the colours of a palette, and gives it its own ones back.
class TPG_ParticleSystem final : public Component {
public:
  Ref<TPG_Main> main;
  static constexpr auto Fields = FieldList(Field("Main", &TPG_ParticleSystem::main));

  void Store();
  void Recolor();
  void Restore();

private:
  ColorRange Recolored(const ColorRange& range) const;
  ColorRange _startColor, _colorOverLife;  // the stored ones
};

// Four gradients of five shades each: of one colour, of its opposite and of its neighbours on both sides
class TPG_Triad_Palette final : public Component {
public:
  Color MainColor{0, 0, 0, 1};
  float Angle = 30;                                 // degrees of hue to the neighbours
  float valueRange = 0.2f, saturationRange = 0.2f;  // from shade to shade
  static constexpr auto Fields =
      FieldList(Field("MainColor", &TPG_Triad_Palette::MainColor), Field("Angle", &TPG_Triad_Palette::Angle),
                Field("ValueRange", &TPG_Triad_Palette::valueRange),
                Field("SaturationRange", &TPG_Triad_Palette::saturationRange));

  Gradient mainColors, altColorsA, altColorsB, complementaryColors;
  Color CompColor, ColorA, ColorB;

  void ResetPalette();
  Color VaryHue(float degrees) const;

protected:
  void Start() override { ResetPalette(); }
};

// `pass` shades brighter than the colour, or darker below 0. Both grow paler, but never beyond one half.
Color VaryColor(Color color, int pass, float saturationStep, float valueStep);

void RegisterPalettes(ComponentRegistry& registry);

}  // namespace Skelder::TopPaletteGenerator
