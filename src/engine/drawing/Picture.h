#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/Json.h"
#include "engine/drawing/Outline.h"

namespace Skelder {

// A picture made of coloured shapes. Each shape covers the ones before it. The files in "pictures/" contain
// pictures by name:
//
//   "Heart": { "Size": [100, 100], "Layers": [
//     { "Path": "M50 90Q0 50 10 25Q30 0 50 30Z", "Color": "#f04b4b", "Bottom": "#c02a3c" },
//     { "Circle": [30, 30, 8], "Color": "#ffffff80" } ] }
//
// Shapes: Path, Polygon [x, y, ...], Circle [x, y, radius], Box [x, y, width, height, radius], Line [x, y,
// ...]. Width draws only the outline. Round makes a shape larger with round corners. Soft fades its edge over
// that distance. Cut removes the shape from what is below it. y points down.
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
  std::string File;  // a photograph instead of shapes: a PNG file in the content
  static constexpr auto Fields = FieldList(Field("Size", &Picture::Size), Field("Layers", &Picture::Layers),
                                           Field("File", &Picture::File));
};

// The red, green, blue and alpha of each pixel. The first row is at the top. Colours aren't multiplied by
// alpha.
struct Pixels {
  int Width = 0, Height = 0;
  std::vector<uint8_t> Bytes;
};

struct DrawingStyle {
  float Scale = 1;            // pixels for each unit of the picture
  int Margin = 0;             // pixels around it
  float Grow = 0;             // if set, draws one white shape that is this many pixels larger on all sides
  bool IsSilhouette = false;  // white, with the picture's transparency
};
// Throws std::invalid_argument with the part of a path that it can't read.
Pixels DrawPicture(const Picture& picture, const DrawingStyle& style);

// Returns all pictures in the content's folder "pictures", by name.
std::map<std::string, Picture> LoadPictures(IContent& content);

}  // namespace Skelder
