#pragma once

#include <string>
#include <vector>

#include "engine/canvas/Graphics.h"
#include "engine/view/Camera.h"

namespace Skelder {

// Shows 3D characters in a screen. They stand at a separate place in the world, and a camera draws them into
// an image in the image's size. A hidden image isn't drawn. The stage destroys itself together with the
// image. To end it earlier, destroy its object, which also contains the characters.
class CharacterStage final : public Component, public IFrameObserver {
public:
  static CharacterStage& Make(RawImage& image);

  // Creates an object from a template, at this distance from the middle of the stage. It faces the viewer.
  SceneObject& Put(const std::string& name, Vec3 place = {});
  // Destroys everything on the stage.
  void Clear();

  // Points the camera at a place on the stage. `height` is the visible height. With positive degrees, the
  // camera looks down.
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
