/*
 * Draws flat shapes into a square grid of colours and packs the grid as a PNG. Each shape gives
 * Blend a box around itself and a function for the distance to its edge, and Blend mixes the
 * colour into the pixels of that box. So later shapes lie over earlier ones, and Png comes last.
 */
#include "arena/Picture.h"

#include <algorithm>
#include <stdexcept>
#include <zlib.h>

#include "engine/Numbers.h"

namespace Skelder {

// Places grow upwards in y while rows count downwards, so the upper left corner is at minus x and
// plus y from the middle.
MapPicture::MapPicture(Vec2 middle, float width, int pixels)
    : _side(pixels),
      _scale(static_cast<float>(pixels) / width),
      _corner(middle + Vec2{-width / 2, width / 2}),
      _pixels(static_cast<size_t>(pixels) * static_cast<size_t>(pixels)) {}

// `coverage(place)` returns how far inside the shape a place is, in units.
template <class F>
void MapPicture::Blend(Vec2 low, Vec2 high, Color color, F&& coverage) {
  // The extra pixel on each side leaves room for the soft edge, and the clamps cut off what lies
  // outside the picture.
  int x0 = std::max(0, RoundDown((low.x - _corner.x) * _scale) - 1);
  int x1 = std::min(_side - 1, RoundUp((high.x - _corner.x) * _scale) + 1);
  int y0 = std::max(0, RoundDown((_corner.y - high.y) * _scale) - 1);
  int y1 = std::min(_side - 1, RoundUp((_corner.y - low.y) * _scale) + 1);
  for (int y = y0; y <= y1; y++)
    for (int x = x0; x <= x1; x++) {
      // A pixel whose centre is exactly on the edge gets half the colour. At 2 pixels per unit, a
      // place 0.1 units inside gives 0.7, and one 0.25 units outside gives 0.
      float inside = Clamp01(coverage(PlaceOf(static_cast<float>(x), static_cast<float>(y))) * _scale + 0.5f);
      if (inside <= 0) continue;
      Color& pixel = _pixels[static_cast<size_t>(y * _side + x)];
      pixel = Lerp(pixel, color.WithAlpha(1), inside * color.a);
    }
}

void MapPicture::Fill(std::span<const Vec2> corners, Color color) {
  if (corners.size() < 3) return;
  Vec2 low = corners[0], high = corners[0];
  float area = 0;
  for (size_t i = 0; i < corners.size(); i++) {
    Vec2 a = corners[i], b = corners[(i + 1) % corners.size()];
    low = Min(low, a);
    high = Max(high, a);
    area += a.x * b.y - b.x * a.y;
  }
  // The sum is twice the signed area, negative for clockwise corners. Its sign makes distances
  // inside positive for either order of corners.
  float side = area < 0 ? -1.f : 1.f;
  Blend(low, high, color, [&](Vec2 place) {
    float inside = 1e6f;
    for (size_t i = 0; i < corners.size(); i++) {
      Vec2 edge = (corners[(i + 1) % corners.size()] - corners[i]).Normalized();
      Vec2 way = place - corners[i];
      inside = std::min(inside, side * (edge.x * way.y - edge.y * way.x));
    }
    return inside;
  });
}

void MapPicture::Disc(Vec2 middle, float radius, Color color) {
  Vec2 half{radius, radius};
  Blend(middle - half, middle + half, color, [&](Vec2 place) { return radius - Distance(place, middle); });
}

void MapPicture::Line(Vec2 from, Vec2 to, float width, Color color) {
  Vec2 half{width / 2, width / 2};
  Vec2 way = to - from;
  // This is the squared length, kept above zero so that a line between equal points becomes a disc
  // instead of a division by zero.
  float length = std::max(way.SqrLength(), 1e-9f);
  Blend(Min(from, to) - half, Max(from, to) + half, color, [&](Vec2 place) {
    return width / 2 - Distance(place, from + way * Clamp01(Dot(place - from, way) / length));
  });
}

std::string MapPicture::Png() const {
  auto number = [](uint32_t value) {
    return std::string{static_cast<char>(value >> 24), static_cast<char>(value >> 16),
                       static_cast<char>(value >> 8), static_cast<char>(value)};
  };
  // The length counts only the data, but the checksum covers the name too.
  auto chunk = [&](const std::string& name, const std::string& data) {
    std::string named = name + data;
    auto sum = crc32(0, reinterpret_cast<const Bytef*>(named.data()), static_cast<uInt>(named.size()));
    return number(static_cast<uint32_t>(data.size())) + named + number(static_cast<uint32_t>(sum));
  };
  std::string rows;
  for (int y = 0; y < _side; y++) {
    // PNG wants a filter type before each row; 0 leaves the bytes as they are.
    rows += '\0';
    for (int x = 0; x < _side; x++) {
      const Color& pixel = _pixels[static_cast<size_t>(y * _side + x)];
      for (float value : {pixel.r, pixel.g, pixel.b})
        rows += static_cast<char>(RoundHalfEven<uint8_t>(Clamp01(value) * 255));
    }
  }
  // The buffer has room for the worst case; compress2 then sets `size` to the bytes really
  // written.
  uLongf size = compressBound(rows.size());
  std::string packed(size, '\0');
  if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()),
                rows.size(), 9) != Z_OK)
    throw std::runtime_error("the picture can't be packed");
  packed.resize(size);
  constexpr char kind[] = {8, 2, 0, 0, 0};  // 8 bits each for red, green and blue
  std::string side = number(static_cast<uint32_t>(_side));
  return "\x89PNG\r\n\x1a\n" + chunk("IHDR", side + side + std::string(kind, 5)) + chunk("IDAT", packed) +
         chunk("IEND", "");
}

}  // namespace Skelder
