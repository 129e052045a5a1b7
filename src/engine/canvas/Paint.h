#pragma once

#include <imgui.h>
#include <span>
#include <vector>

#include "engine/canvas/Pictures.h"
#include "engine/canvas/RectTransform.h"

// For the .cpp files of the canvas: shapes, pictures and text of an element's own space as triangles of a
// draw list.
namespace Skelder {

// How a plane is moved, turned and scaled: the point (x, y) becomes Origin + X * x + Y * y.
struct Affine {
  Vec2 X{1, 0}, Y{0, 1}, Origin;

  Vec2 operator*(Vec2 p) const { return Origin + X * p.x + Y * p.y; }
  Affine operator*(const Affine& inner) const {
    return {X * inner.X.x + Y * inner.X.y, X * inner.Y.x + Y * inner.Y.y, *this * inner.Origin};
  }
  float Determinant() const { return X.x * Y.y - X.y * Y.x; }
  // How long one unit is, on average over the directions.
  float Scale() const { return std::sqrt(std::abs(Determinant())); }
  Vec2 Inverse(Vec2 p) const;
  // Of a scene object within its parent, seen from the front.
  static Affine Of(const SceneObject& object);
};

// A colour at the top and another at the bottom of an area.
struct Shade {
  Color Top, Bottom;
  float FromY = 0, ToY = 1;  // bottom and top of the area
  Shade(Color color) : Top(color), Bottom(color) {}
  Shade(Color top, Color bottom, const Area& area)
      : Top(top), Bottom(bottom), FromY(area.Y), ToY(area.Top()) {}
  Color At(float y) const;
};

// The filling of a line: a colour, or a texture stretched over an area.
struct Paint {
  Shade Colors;
  TextureId Texture = 0;        // 0 is plain
  Area Over;                    // where the part of the texture below lies
  Vec2 TextureFrom, TextureTo;  // its top left and bottom right, as shares of the texture

  Paint(Shade colors) : Colors(colors) {}
  Paint(Color color, Area over, TextureId texture, Vec2 from, Vec2 to)
      : Colors(color), Texture(texture), Over(over), TextureFrom(from), TextureTo(to) {}
};

struct ColoredLine {
  Vec2 From, To;
  Color Tint;
};

struct ColoredRing {
  float Radius;
  Color Tint;
};

class Painter {
public:
  Painter(ImDrawList& list, Pictures& pictures) : _list(list), _pictures(pictures) {}

  Affine ToPixels;
  Color Tint;

  // The area within a closed line around `center`, from which all of it is in sight. `softness` blurs its
  // edge, in units.
  void Fill(std::span<const Vec2> ring, Vec2 center, const Paint& paint, float softness = 0);
  // A slice of it, from the first to the last point.
  void FillSlice(std::span<const Vec2> points, Vec2 center, const Paint& paint);
  // The band between two closed lines of equally many points.
  void Band(std::span<const Vec2> outer, std::span<const Vec2> inner, const Shade& shade);
  // Fills the area between two neighbouring lines, whose colours run into one another.
  void Blend(std::span<const ColoredLine> lines);
  // The same between rings around a point, the smallest first.
  void Blend(Vec2 center, std::span<const ColoredRing> rings);
  // A drawn glyph with its origin at a pixel.
  void Stamp(const AtlasPart& part, Vec2 origin, Vec2 xAxis, Vec2 yAxis, Color color);

  void PushClip(const Area& area);
  void PopClip();
  bool IsClippedAway(const Area& area) const;

  Pictures& Library() const { return _pictures; }

private:
  void Fan(std::span<const Vec2> points, Vec2 center, const Paint& paint, float softness, bool isClosed);
  void UseTexture(TextureId texture);
  uint32_t Pack(Color color) const;

  ImDrawList& _list;
  Pictures& _pictures;
  std::vector<Vec2> _pixels, _points, _normals;
};

// The line around a rectangle with rounded corners, clockwise from the left end of its top. `slant` moves the
// top to the right and the bottom to the left.
void RoundedRing(std::vector<Vec2>& ring, const Area& area, float radius, float slant, int cornerPoints);
int CornerPoints(float radiusInPixels);
// The part of a line that lies within a ring without dents. False when there is none.
bool CutLine(Vec2& from, Vec2& to, std::span<const Vec2> ring);
// Cuts from a ring the part that a clock's hand has passed after a share of its round. It starts at `start`
// degrees clockwise from up.
void SliceRing(std::vector<Vec2>& ring, Vec2 center, float start, float share, bool clockwise);

}  // namespace Skelder
