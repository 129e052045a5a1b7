#pragma once

#include <memory>
#include <string>

#include "engine/view/CanvasBackend.h"
#include "engine/view/PictureBackend.h"
#include "engine/view/Window.h"

namespace Skelder {

struct ViewSetup {
  std::string Title = "Skelder";
  int Width = 1280, Height = 720;
  float DotsPerInch = 160;
  // How many pixels at the left edge are covered by a notch. In LandscapeRight, it is at the right edge.
  int Notch = 0;
  ScreenOrientation Orientation = ScreenOrientation::LandscapeLeft;
  bool Resizable = true;
};

// Everything that shows the game: the window with its input, the canvas, and the 3D picture below it.
class IView {
public:
  virtual ~IView() = default;
  virtual IWindow& Window() = 0;
  virtual ICanvasBackend& Canvas() = 0;
  virtual IPictureBackend& Picture() = 0;

  // Draws a frame and shows it.
  virtual void Render() = 0;
  // Makes the next Render write its frame to a PNG file. Many drivers don't keep a frame that they have
  // shown.
  virtual void SavePicture(const std::string& path) = 0;
};

// Opens a window on the desktop, which uses OpenGL ES (the library engine_view_desktop). Throws
// std::runtime_error if there is no display or driver.
std::unique_ptr<IView> OpenView(const ViewSetup& setup = {});

}  // namespace Skelder
