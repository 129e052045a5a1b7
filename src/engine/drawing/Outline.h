#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

// The outline of a shape, as a person writes it: "M10 0L90 0Q100 50 90 90Z". M moves to a point, L draws a
// line to one, Q and C draw curves with one or two control points, and Z closes the shape. Coordinates are
// absolute.
class Outline {
public:
  // Throws std::invalid_argument with the part that it can't read.
  static Outline Parse(std::string_view path);

  void MoveTo(Vec2 p) { _steps.push_back({'M', {p}}); }
  void LineTo(Vec2 p) { _steps.push_back({'L', {p}}); }
  void Add(const Outline& other) { _steps.insert(_steps.end(), other._steps.begin(), other._steps.end()); }

  using Line = std::vector<Vec2>;
  // Returns closed lines. Each point (x, y) becomes `origin` + x * xAxis + y * yAxis.
  std::vector<Line> Flatten(Vec2 origin, Vec2 xAxis, Vec2 yAxis) const;

private:
  struct Step {
    char Kind;
    Vec2 Points[3];
  };
  std::vector<Step> _steps;
};

// How much of each pixel is covered by a shape, from 0 to 1. The first row is at the top.
struct Mask {
  int Width = 0, Height = 0;
  std::vector<float> Cover;

  Mask(int width, int height)
      : Width(width), Height(height), Cover(static_cast<size_t>(width) * static_cast<size_t>(height)) {}
  // Overlapping areas are merged. Areas in the opposite direction are holes.
  void Fill(const std::vector<Outline::Line>& lines);
  // Makes the shape larger by this many pixels on all sides.
  void Grow(float radius);
  // Fades its edges over this many pixels.
  void Soften(float radius);
};

}  // namespace Skelder
