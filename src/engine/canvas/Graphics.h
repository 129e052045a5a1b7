#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "engine/canvas/RectTransform.h"
#include "engine/view/CanvasBackend.h"

// The base of all that a canvas shows.
namespace Skelder {

class Painter;

// Numbers and switches by name that change how an image is drawn. Images share one until they are given a
// copy.
//
// "USE_SHINE" lets a band of light run over the image, by "_ForegroundColor", "_AngleCosSin", "_Width",
// "_Smoothness", "_Frequency", "_Speed" and "_Offset". "_MainTex" moves the picture within the image, by
// shares of its size; what leaves on one side comes in on the other.
struct CanvasMaterial {
  std::map<std::string, Color> Values;  // up to four numbers each
  std::set<std::string> Keywords;
  Color Get(const std::string& name, Color otherwise = {}) const {
    auto found = Values.find(name);
    return found == Values.end() ? otherwise : found->second;
  }
};

class Graphic : public Component {
public:
  Skelder::Color Color;
  // Takes presses on its rectangle: those are its own or of what lies above it in the hierarchy, and nothing
  // below hears them. Off for decoration over a control.
  bool TakesTouches = true;
  std::shared_ptr<CanvasMaterial> Material;
  // Gives it a material that nobody shares: a copy of the one it had, or a new one.
  const std::shared_ptr<CanvasMaterial>& TakeOwnMaterial();

  // Within the element's rectangle. `grow` and `flat` draw the shape alone, larger and in one colour.
  virtual void Paint(Painter& painter, const Area& area) = 0;
  virtual void PaintShape(Painter& painter, const Area& area, Skelder::Color color, float grow,
                          float softness) = 0;
  // The size it would like to have where it may be `room` wide; 0 is no limit, and no wish.
  virtual Vec2 PreferredSize(float /*room*/) const { return {}; }

protected:
  // None is without a rectangle.
  void ValuesSet() override { GetObject().GetOrAdd<RectTransform>(); }
  void Awake() override { GetObject().GetOrAdd<RectTransform>(); }
};

enum class FillMethod { None, Horizontal, Vertical, Radial };
constexpr auto EnumTable(FillMethod) {
  return EnumNames<FillMethod>({{"None", FillMethod::None},
                                {"Horizontal", FillMethod::Horizontal},
                                {"Vertical", FillMethod::Vertical},
                                {"Radial", FillMethod::Radial}});
}

// A picture by name, or without one a panel: a rectangle with round corners, a second colour at its bottom, a
// border and a slant.
class Image final : public Graphic {
public:
  std::string Sprite;
  std::optional<Skelder::Color> Bottom;
  float Radius = 0;  // as round as can be when below 0
  float Border = 0;
  Skelder::Color BorderColor;
  float Slant = 0;     // by how much the top leans to the right
  float Softness = 0;  // blurs the edge of a panel, for shadows and lights
  bool KeepAspect = true;

  // How much of it is shown, and from which side: the left, the bottom, or up and clockwise.
  FillMethod Fill = FillMethod::None;
  float FillAmount = 1;
  bool FillReversed = false;

  void Paint(Painter& painter, const Area& area) override;
  void PaintShape(Painter& painter, const Area& area, Skelder::Color color, float grow,
                  float softness) override;

  static constexpr auto Fields = FieldList(
      Field("Sprite", &Image::Sprite), Field("Color", &Image::Color), Field("Bottom", &Image::Bottom),
      Field("Radius", &Image::Radius), Field("Border", &Image::Border),
      Field("BorderColor", &Image::BorderColor), Field("Slant", &Image::Slant),
      Field("Softness", &Image::Softness), Field("KeepAspect", &Image::KeepAspect),
      Field("Fill", &Image::Fill), Field("FillAmount", &Image::FillAmount),
      Field("FillReversed", &Image::FillReversed), Field("TakesTouches", &Image::TakesTouches));

private:
  void PaintPanel(Painter& painter, const Area& area);
  void PaintShine(Painter& painter, const Area& area);
};

// A texture that something else draws: what a camera sees, a picture made of numbers.
class RawImage final : public Graphic {
public:
  TextureId Texture = 0;
  Area Part{0, 0, 1, 1};  // which part of the texture, from its top left
  float Radius = 0;

  void Paint(Painter& painter, const Area& area) override;
  void PaintShape(Painter& painter, const Area& area, Skelder::Color color, float grow,
                  float softness) override;

  static constexpr auto Fields =
      FieldList(Field("Color", &RawImage::Color), Field("Radius", &RawImage::Radius),
                Field("TakesTouches", &RawImage::TakesTouches));
};

// Colours its whole rectangle but a circle. From the circle's edge outwards the colour grows to its strength,
// or changes from another one.
class Surround final : public Graphic {
public:
  Vec2 Center;                              // from the middle of the rectangle
  float Radius = 0;                         // of what stays clear
  float FullRadius = 0;                     // from where on the colour has its full strength
  std::optional<Skelder::Color> EdgeColor;  // at the circle's edge; otherwise nothing
  void Paint(Painter& painter, const Area& area) override;
  void PaintShape(Painter&, const Area&, Skelder::Color, float, float) override {}

  static constexpr auto Fields =
      FieldList(Field("Color", &Surround::Color), Field("Center", &Surround::Center),
                Field("Radius", &Surround::Radius), Field("FullRadius", &Surround::FullRadius),
                Field("EdgeColor", &Surround::EdgeColor), Field("TakesTouches", &Surround::TakesTouches));
};

// Drawn under the graphic of the same object.
class Shadow final : public Component {
public:
  Skelder::Color Color{0, 0, 0, 0.5f};
  Vec2 Distance{0, -4};
  float Softness = 0;
  static constexpr auto Fields =
      FieldList(Field("Color", &Shadow::Color), Field("Distance", &Shadow::Distance),
                Field("Softness", &Shadow::Softness));
};

class OutlineEffect final : public Component {
public:
  Skelder::Color Color{0, 0, 0, 1};
  float Width = 3;
  static constexpr auto Fields =
      FieldList(Field("Color", &OutlineEffect::Color), Field("Width", &OutlineEffect::Width));
};

}  // namespace Skelder
