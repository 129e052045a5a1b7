#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/Json.h"
#include "engine/drawing/Outline.h"

namespace Skelder {

// A picture of a few coloured shapes, each lying on those before it. The files in "pictures/" hold them by
// name:
//
//   "Heart": { "Size": [100, 100], "Layers": [
//     { "Path": "M50 90Q0 50 10 25Q30 0 50 30Z", "Color": "#f04b4b", "Bottom": "#c02a3c" },
//     { "Circle": [30, 30, 8], "Color": "#ffffff80" } ] }
//
// Shapes: Path, Polygon [x, y, ...], Circle [x, y, radius], Box [x, y, width, height, radius], Line [x, y,
// ...]. Width draws the line around a shape instead of its area; Round gives a shape round corners by growing
// it; Soft fades its edge over that distance; Cut takes the shape out of what lies below. y runs down.
struct PictureLayer {
  std::string Path;
  std::vector<float> Polygon, Circle, Box, Line;
  float Width = 0, Round = 0, Soft = 0;
  bool Cut = false;
  Skelder::Color Color;
  std::optional<Skelder::Color> Bottom;
  static constexpr auto Fields =
      FieldList(Field("Path", &PictureLayer::Path), Field("Polygon", &PictureLayer::Polygon),
                Field("Circle", &PictureLayer::Circle), Field("Box", &PictureLayer::Box),
                Field("Line", &PictureLayer::Line), Field("Width", &PictureLayer::Width),
                Field("Round", &PictureLayer::Round), Field("Soft", &PictureLayer::Soft),
                Field("Cut", &PictureLayer::Cut), Field("Color", &PictureLayer::Color),
                Field("Bottom", &PictureLayer::Bottom));
};
struct Picture {
  Vec2 Size{100, 100};
  std::vector<PictureLayer> Layers;
  std::string File;  // instead of shapes, a photograph: a PNG file of the content
  static constexpr auto Fields = FieldList(Field("Size", &Picture::Size), Field("Layers", &Picture::Layers),
                                           Field("File", &Picture::File));
};

// Red, green, blue and alpha of each pixel, rows from the top; colours not multiplied by alpha.
struct Pixels {
  int Width = 0, Height = 0;
  std::vector<uint8_t> Bytes;
};

struct DrawingStyle {
  float Scale = 1;            // pixels for each of the picture's own units
  int Margin = 0;             // pixels around it
  float Grow = 0;             // makes one white shape of it, so many pixels larger on all sides
  bool IsSilhouette = false;  // white, with the transparency of its colours
};
// Throws std::invalid_argument, naming what it can't read in a path.
Pixels DrawPicture(const Picture& picture, const DrawingStyle& style);

// Every picture in the content's folder "pictures", by name.
std::map<std::string, Picture> LoadPictures(IContent& content);

}  // namespace Skelder
