#pragma once

#include <vector>

#include "engine/Curve.h"
#include "engine/Template.h"
#include "engine/view/ParticleSystem.h"

// Takes colours for effects from a palette, and creates palettes that fit a colour.
namespace Skelder::TopPaletteGenerator {

// A palette: colours along a gradient.
class TPG_Main final : public Component {
public:
  Gradient KeyColors{Color()};
  int32_t Seed = 0;
  static constexpr auto Fields =
      FieldList(Field("KeyColors", &TPG_Main::KeyColors), Field("Seed", &TPG_Main::Seed));

  // The same number always gives the same colour.
  Color RandomPick(int32_t vary) const;
  // Returns a colour from the beginning of the palette for a dark colour, and from the end for a bright one.
  // Keeps the transparency.
  Color PickByGreyscale(Color color) const;
  Color PickAt(float at) const { return KeyColors.At(at); }
  std::vector<Gradient::ColorKey> RandomGradient(int32_t length) const;
  Gradient GradientByGreyscale(const Gradient& gradient) const;
};

// Gives the particle system beside it the colours of a palette, and can restore its own colours.
class TPG_ParticleSystem final : public Component {
public:
  Ref<TPG_Main> main;
  static constexpr auto Fields = FieldList(Field("Main", &TPG_ParticleSystem::main));

  void Store();
  void Recolor();
  void Restore();

private:
  ColorRange Recolored(const ColorRange& range) const;
  void SetColors(const ColorRange& start, const ColorRange& overLife);
  ColorRange _startColor, _colorOverLife;  // the system's own colours
};

// Creates four gradients with five shades each: from a colour, from its opposite, and from its neighbours on
// both sides.
class TPG_Triad_Palette final : public Component {
public:
  Color MainColor{0, 0, 0, 1};
  float Angle = 30;                                 // how far away the neighbours are, in degrees of hue
  float valueRange = 0.2f, saturationRange = 0.2f;  // the difference between two shades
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

// Returns a colour that is `pass` shades brighter, or darker if `pass` is negative. Both also become paler,
// but by no more than half.
Color VaryColor(Color color, int pass, float saturationStep, float valueStep);

void RegisterPalettes(ComponentRegistry& registry);

}  // namespace Skelder::TopPaletteGenerator
