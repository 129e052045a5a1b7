#pragma once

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

  Camera* MainCamera() const;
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
  ShaderValues _frameGlobals;
};

}  // namespace Skelder
