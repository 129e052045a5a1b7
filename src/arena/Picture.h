#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

// A picture of a piece of ground, seen from above with north at the top.
class MapPicture {
public:
  MapPicture(Vec2 middle, float width, int pixels);

  // Colours each pixel with the colour that the function returns for its place.
  template <class F>
  void Paint(F&& colorAt) {
    for (int y = 0; y < _side; y++)
      for (int x = 0; x < _side; x++) _pixels[static_cast<size_t>(y * _side + x)] = colorAt(PlaceOf(x, y));
  }
  // The polygon must be convex.
  void Fill(std::span<const Vec2> corners, Color color);
  void Disc(Vec2 middle, float radius, Color color);
  void Line(Vec2 from, Vec2 to, float width, Color color);
  // Returns the bytes of a PNG file.
  std::string Png() const;

private:
  Vec2 PlaceOf(float x, float y) const { return _corner + Vec2{x + 0.5f, -y - 0.5f} / _scale; }
  template <class F>
  void Blend(Vec2 low, Vec2 high, Color color, F&& coverage);

  int _side;
  float _scale;
  Vec2 _corner;  // the upper left corner
  std::vector<Color> _pixels;
};

}  // namespace Skelder
