#pragma once

#include <limits>
#include <set>
#include <string>
#include <vector>

#include "engine/view/Animator.h"
#include "engine/view/Camera.h"
#include "engine/view/Material.h"
#include "engine/view/Model.h"
#include "engine/view/Renderer.h"
#include "engine/view/View.h"

namespace Skelder {

class World;

// How finely the world is drawn into the window. The canvas above it is always sharp.
struct PictureQuality {
  float Scale = 1;  // of the window's width and height
  int Samples = 4;  // for each pixel, for smooth edges
  int ShaderDetail = std::numeric_limits<int>::max();
};

// Shows a world: works out what each of its cameras sees and hands that to the backend. A service of the
// world; a server has none.
class Stage {
public:
  Stage(World& world, IView& view, IContent& content);

  TextureLibrary Textures;
  MaterialLibrary Materials;
  ModelLibrary Models;
  AnimatorLibrary Animators;

  // Sets values for all shaders. Keywords switch parts of them on ("SHADOW", "LIGHTING").
  ShaderValues Globals;
  void SetKeywordEnabled(const std::string& keyword, bool enabled);
  bool HasKeyword(const std::string& keyword) const { return _keywords.contains(keyword); }

  PictureQuality Quality;

  Camera* MainCamera() const;
  // Null also in a world that isn't shown.
  static Camera* MainCameraOf(const World& world);
  RenderTextureRef MakeTexture(const TargetSetup& setup);
  IView& View() const { return _view; }

  // One frame: every enabled camera in the order of its Depth, then the canvas, then the window is shown.
  void Render();
  void Render(const Camera& camera);

private:
  struct Visible {
    Renderer* Shown;
    const Mesh* Shape;
    int Queue;
    float Distance;  // how far in front of the camera
  };
  void GatherRenderers();
  const Light* Sun() const;  // null when it stands where it always does
  void PrepareLights(const Light* sun, Vec3 around);
  void DrawShadowMap(const Camera& camera);
  // The texture that replaces the window while the game draws at another resolution
  TextureId WindowTarget();
  void CopyToWindow();
  // Fills _visible with what the camera sees, ready to be drawn, or for the shadow map with what casts the
  // shadows that it sees.
  void FindVisible(const Camera& camera, const Matrix4* toShadow = nullptr);
  std::vector<DrawnItem> VisibleItems() const;

  World& _world;
  IView& _view;
  std::set<std::string> _keywords;
  std::vector<Renderer*> _renderers;
  std::vector<Visible> _visible;
  RenderTextureRef _shadowMap;  // drawn anew for each camera
  RenderTextureRef _window;
  bool _isWindowDrawn = false;
  MaterialRef _copy;
  MeshRef _copyShape;
  ShaderValues _frameGlobals;
};

}  // namespace Skelder
