#include "engine/drawing/Png.h"

#include <png.h>
#include <stdexcept>

namespace Skelder {

Pixels ReadPng(std::string_view bytes) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  Pixels pixels;
  if (png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) {
    image.format = PNG_FORMAT_RGBA;
    pixels.Width = static_cast<int>(image.width);
    pixels.Height = static_cast<int>(image.height);
    pixels.Bytes.resize(PNG_IMAGE_SIZE(image));
    if (png_image_finish_read(&image, nullptr, pixels.Bytes.data(), 0, nullptr)) return pixels;
  }
  const std::string reason = image.message;
  png_image_free(&image);
  throw std::invalid_argument(reason);
}

}  // namespace Skelder
