#include "engine/drawing/Outline.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <string>

namespace Skelder {

Outline Outline::Parse(std::string_view path) {
  Outline outline;
  const char* at = path.data();
  const char* end = at + path.size();
  auto skip = [&] {
    while (at < end && (*at == ' ' || *at == ',' || *at == '\n')) at++;
  };
  auto number = [&] {
    skip();
    float value = 0;
    auto [next, error] = std::from_chars(at, end, value);
    if (error != std::errc())
      throw std::invalid_argument("expected a number at \"" + std::string(at, std::min(end, at + 12)) + "\"");
    at = next;
    return value;
  };
  for (skip(); at < end; skip()) {
    char kind = *at++;
    int points = kind == 'M' || kind == 'L' ? 1 : kind == 'Q' ? 2 : kind == 'C' ? 3 : kind == 'Z' ? 0 : -1;
    if (points < 0) throw std::invalid_argument(std::string("expected M, L, Q, C or Z, found ") + kind);
    Step step{kind, {}};
    for (int i = 0; i < points; i++) {
      step.Points[i].x = number();
      step.Points[i].y = number();
    }
    if (kind != 'Z') outline._steps.push_back(step);
  }
  if (!outline._steps.empty() && outline._steps[0].Kind != 'M')
    throw std::invalid_argument("expected an M first");
  return outline;
}

std::vector<Outline::Line> Outline::Flatten(Vec2 origin, Vec2 xAxis, Vec2 yAxis) const {
  std::vector<Line> lines;
  auto place = [&](Vec2 p) { return origin + xAxis * p.x + yAxis * p.y; };
  for (const Step& step : _steps) {
    if (step.Kind == 'M') {
      lines.push_back({place(step.Points[0])});
      continue;
    }
    Line& line = lines.back();
    Vec2 from = line.back(), a = place(step.Points[0]);
    if (step.Kind == 'L') {
      line.push_back(a);
      continue;
    }
    Vec2 b = place(step.Points[1]), c = place(step.Points[2]);
    float length = Distance(from, a) + Distance(a, b) + (step.Kind == 'C' ? Distance(b, c) : 0);
    int parts = std::clamp(static_cast<int>(std::sqrt(length) * 1.2f) + 1, 2, 40);
    for (int i = 1; i <= parts; i++) {
      float t = static_cast<float>(i) / static_cast<float>(parts);
      Vec2 ab = Lerp(a, b, t);
      line.push_back(step.Kind == 'Q' ? Lerp(Lerp(from, a, t), ab, t)
                                      : Lerp(Lerp(Lerp(from, a, t), ab, t), Lerp(ab, Lerp(b, c, t), t), t));
    }
  }
  return lines;
}

void Mask::Fill(const std::vector<Outline::Line>& lines) {
  constexpr int RowsAPixel = 5;
  struct Crossing {
    int Row;
    float X;
    int Turn;
  };
  std::vector<Crossing> crossings;
  for (const Outline::Line& line : lines) {
    for (size_t i = 0; i < line.size(); i++) {
      Vec2 from = line[i], to = line[(i + 1) % line.size()];
      if (from.y == to.y) continue;
      int turn = from.y < to.y ? 1 : -1;
      if (turn < 0) std::swap(from, to);
      // Use the middle of each row.
      int first = std::max(0, static_cast<int>(std::ceil(from.y * RowsAPixel - 0.5f)));
      int last = std::min(Height * RowsAPixel - 1, static_cast<int>(std::ceil(to.y * RowsAPixel - 0.5f)) - 1);
      float slope = (to.x - from.x) / (to.y - from.y);
      for (int row = first; row <= last; row++) {
        float y = (static_cast<float>(row) + 0.5f) / RowsAPixel;
        crossings.push_back({row, from.x + (y - from.y) * slope, turn});
      }
    }
  }
  std::sort(crossings.begin(), crossings.end(),
            [](const Crossing& a, const Crossing& b) { return a.Row != b.Row ? a.Row < b.Row : a.X < b.X; });
  int turns = 0;
  for (size_t i = 0; i + 1 < crossings.size(); i++) {
    turns += crossings[i].Turn;
    if (turns == 0 || crossings[i].Row != crossings[i + 1].Row) continue;
    float from = std::clamp(crossings[i].X, 0.f, static_cast<float>(Width));
    float to = std::clamp(crossings[i + 1].X, 0.f, static_cast<float>(Width));
    float* row = &Cover[static_cast<size_t>(crossings[i].Row / RowsAPixel * Width)];
    for (int x = static_cast<int>(from); x < Width && static_cast<float>(x) < to; x++) {
      float left = std::max(from, static_cast<float>(x)), right = std::min(to, static_cast<float>(x + 1));
      row[x] = std::min(1.f, row[x] + (right - left) / RowsAPixel);
    }
  }
}

void Mask::Grow(float radius) {
  if (radius <= 0) return;
  int reach = static_cast<int>(std::ceil(radius));
  struct Neighbour {
    int X, Y;
    float Share;
  };
  std::vector<Neighbour> disc;
  for (int y = -reach; y <= reach; y++)
    for (int x = -reach; x <= reach; x++)
      if (float share = radius + 1 - std::hypot(static_cast<float>(x), static_cast<float>(y)); share > 0)
        disc.push_back({x, y, std::min(share, 1.f)});

  const std::vector<float> before = Cover;
  auto at = [&](int x, int y) {
    return x < 0 || y < 0 || x >= Width || y >= Height ? 0 : before[static_cast<size_t>(y * Width + x)];
  };
  for (int y = 0; y < Height; y++) {
    for (int x = 0; x < Width; x++) {
      // A pixel inside an area is fully covered, however near the edge is.
      float cover = at(x, y);
      if (cover <= std::min({at(x - 1, y), at(x + 1, y), at(x, y - 1), at(x, y + 1)})) continue;
      for (const Neighbour& neighbour : disc) {
        int toX = x + neighbour.X, toY = y + neighbour.Y;
        if (toX < 0 || toY < 0 || toX >= Width || toY >= Height) continue;
        float& to = Cover[static_cast<size_t>(toY * Width + toX)];
        to = std::max(to, cover * neighbour.Share);
      }
    }
  }
}

void Mask::Soften(float radius) {
  // Three simple averages, one after another, are almost a bell curve.
  int reach = std::max(1, static_cast<int>(std::lround(radius / 3)));
  auto average = [&](size_t start, size_t step, int count) {
    std::vector<float> line(static_cast<size_t>(count));
    for (int i = 0; i < count; i++)
      line[static_cast<size_t>(i)] = Cover[start + static_cast<size_t>(i) * step];
    float sum = 0;
    for (int i = -reach; i < count; i++) {
      if (i + reach < count) sum += line[static_cast<size_t>(i + reach)];
      if (i - reach > 0) sum -= line[static_cast<size_t>(i - reach - 1)];
      if (i >= 0) Cover[start + static_cast<size_t>(i) * step] = sum / static_cast<float>(2 * reach + 1);
    }
  };
  auto width = static_cast<size_t>(Width);
  for (int pass = 0; pass < 3; pass++) {
    for (int y = 0; y < Height; y++) average(static_cast<size_t>(y) * width, 1, Width);
    for (size_t x = 0; x < width; x++) average(x, width, Height);
  }
}

}  // namespace Skelder
