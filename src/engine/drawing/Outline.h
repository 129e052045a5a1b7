#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/Math.h"

namespace Skelder {

// A line that encloses an area, as a person writes it: "M10 0L90 0Q100 50 90 90Z". M and L go to a point, Q
// and C curve there over one or two others, Z closes. Coordinates are absolute.
class Outline {
public:
  // Throws std::invalid_argument, naming what it can't read.
  static Outline Parse(std::string_view path);

  void MoveTo(Vec2 p) { _steps.push_back({'M', {p}}); }
  void LineTo(Vec2 p) { _steps.push_back({'L', {p}}); }
  void Add(const Outline& other) { _steps.insert(_steps.end(), other._steps.begin(), other._steps.end()); }

  using Line = std::vector<Vec2>;
  // As closed lines, each point becoming `origin` + x * xAxis + y * yAxis.
  std::vector<Line> Flatten(Vec2 origin, Vec2 xAxis, Vec2 yAxis) const;

private:
  struct Step {
    char Kind;
    Vec2 Points[3];
  };
  std::vector<Step> _steps;
};

// How much of each pixel an area covers, 0 to 1, rows from the top.
struct Mask {
  int Width = 0, Height = 0;
  std::vector<float> Cover;

  Mask(int width, int height)
      : Width(width), Height(height), Cover(static_cast<size_t>(width) * static_cast<size_t>(height)) {}
  // Areas that overlap are one; those that turn the other way are holes.
  void Fill(const std::vector<Outline::Line>& lines);
  // Spreads it by so many pixels in all directions.
  void Grow(float radius);
  // Fades its edges over so many pixels.
  void Soften(float radius);
};

}  // namespace Skelder
