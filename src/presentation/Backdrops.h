#pragma once

#include <functional>
#include <vector>

#include "engine/Routine.h"
#include "engine/canvas/Elements.h"
#include "engine/view/Camera.h"

namespace Skelder {

class World;

// On the root of each template in "objects/backdrops/".
class Backdrop final : public BoundComponent {
public:
  Skelder::Camera& Camera() const { return *_camera; }

protected:
  void Bind(Elements& elements) override { elements.Find("Camera", _camera); }

private:
  Ref<Skelder::Camera> _camera;
};

// The backgrounds of the menus. Each template in "objects/backdrops/" is photographed by its own "Camera" and
// becomes the canvas' picture "backdrop_<name>". The picture is transparent where there is neither ground nor
// a model. A service of each world with a stage.
class Backdrops {
public:
  // Takes one picture in each frame, and then calls `taken`. The first screen and the first match must wait
  // for it: the photographed objects are where arenas are.
  static void Take(World& world, std::function<void()> taken);

private:
  std::vector<RenderTextureRef> _taken;
  static Routine TakeEach(World& world, Backdrops& backdrops, std::function<void()> taken);
};

}  // namespace Skelder
