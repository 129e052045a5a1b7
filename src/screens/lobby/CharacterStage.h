#pragma once

#include <string>
#include <vector>

#include "engine/canvas/Graphics.h"
#include "engine/view/Camera.h"

namespace Skelder {

// Shows characters inside a flat screen: a place in the world where nothing else is, with a camera that draws
// it into an image as large as the image is. A hidden image costs nothing. Destroy the stage's object when it
// isn't needed any more: all that stands on it goes, too. It ends by itself with the image.
class CharacterStage final : public Component, public IFrameObserver {
public:
  static CharacterStage& Make(RawImage& image);

  // Makes an object from a template, so far from the middle of the stage, facing the viewer.
  SceneObject& Put(const std::string& name, Vec3 place = {});
  // Takes everything off the stage.
  void Clear();

  // Looks at that place on the stage and sees so much there from bottom to top. The viewer stands in front;
  // degrees above 0 look down.
  void LookAt(Vec3 place, float height, float degreesDown, float degreesAside = 0);
  // Set its OrthographicSize for a picture without perspective.
  Skelder::Camera& Camera() const { return *_camera; }
  Vec3 Middle() const { return _middle; }

  void OnFrame() override;

protected:
  void OnDestroy() override;

private:
  Ref<RawImage> _image;
  Ref<Skelder::Camera> _camera;
  Vec3 _middle;
  std::vector<Ref<SceneObject>> _objects;
};

}  // namespace Skelder
