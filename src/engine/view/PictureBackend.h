#pragma once

#include <functional>
#include <limits>
#include <span>
#include <string_view>
#include <vector>

#include "engine/view/Material.h"
#include "engine/view/Mesh.h"
#include "engine/view/Window.h"

// The interface to the graphics driver. The stage finds out what each camera sees, and the backend only draws
// it. The backend must not use these values after the call, except for shared pointers.
namespace Skelder {

struct DrawnItem {
  std::string_view Name;  // the name of its object
  const Mesh* Shape = nullptr;
  const Material* Surface = nullptr;
  const ShaderValues* Own = nullptr;  // values that differ from the material, or null
  Matrix4 World;
  std::span<const Matrix4> Joints;  // for each joint, the matrix from its normal place to its present one
};

enum class Clearing { Nothing, Depth, All };
constexpr auto EnumTable(Clearing) {
  return EnumNames<Clearing>(
      {{"Nothing", Clearing::Nothing}, {"Depth", Clearing::Depth}, {"All", Clearing::All}});
}

// The picture of one camera, in the window or in a texture.
struct Shot {
  std::string_view Camera;
  TextureId Target = 0;         // 0 means the window
  ScreenArea Area{0, 0, 1, 1};  // of the target, from its bottom left corner
  Clearing Clear = Clearing::All;
  Color Background;
  Matrix4 WorldToCamera;
  Matrix4 Projection;
  const ShaderValues* Globals = nullptr;
  const std::set<std::string>* Keywords = nullptr;
  // Only draws the distances from the light, for shadows.
  bool IsShadowMap = false;
  int Detail = std::numeric_limits<int>::max();  // passes with a higher value aren't drawn
  std::vector<DrawnItem> Items;                  // in the order in which they are drawn
};

struct TargetSetup {
  int Width = 0, Height = 0;
  bool Smooth = true;  // whether it is smoothed when it is enlarged
  int Samples = 1;
  bool operator==(const TargetSetup&) const = default;
};

struct GraphicsCard {
  int OpenGlEs = 2;         // the driver's version
  int MemoryMegabytes = 0;  // 0 if the processor draws; unknown graphics cards get a typical value
};

class IPictureBackend {
public:
  virtual ~IPictureBackend() = default;
  virtual GraphicsCard Card() const = 0;
  virtual TextureId MakeTarget(const TargetSetup& setup) = 0;
  virtual void DropTarget(TextureId target) = 0;
  // Draws in the order of the calls. IView::Render then shows the window.
  virtual void Draw(const Shot& shot) = 0;
};

}  // namespace Skelder
