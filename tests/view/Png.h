#pragma once

#include <array>
#include <cstdint>
#include <png.h>
#include <stdexcept>
#include <string>
#include <vector>

namespace Skelder {

// A picture that a view has saved.
struct Png {
  int Width = 0;
  std::vector<uint8_t> Pixels;

  // From the top left corner.
  std::array<int, 3> At(int x, int y) const {
    const uint8_t* pixel = &Pixels[static_cast<size_t>((y * Width + x) * 3)];
    return {pixel[0], pixel[1], pixel[2]};
  }
  static Png Load(const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, path.c_str())) throw std::runtime_error(image.message);
    image.format = PNG_FORMAT_RGB;
    Png png{static_cast<int>(image.width), std::vector<uint8_t>(PNG_IMAGE_SIZE(image))};
    png_image_finish_read(&image, nullptr, png.Pixels.data(), 0, nullptr);
    return png;
  }
};

}  // namespace Skelder
