#pragma once

#include <functional>
#include <limits>
#include <span>
#include <string_view>
#include <vector>

#include "engine/view/Material.h"
#include "engine/view/Mesh.h"
#include "engine/view/Window.h"

// The narrow way to the graphics driver: the stage works out what each camera sees, the backend only draws
// it. Nothing here outlives the call it is given to, except by shared ownership.
namespace Skelder {

struct DrawnItem {
  std::string_view Name;  // of the object that it belongs to
  const Mesh* Shape = nullptr;
  const Material* Surface = nullptr;
  const ShaderValues* Own = nullptr;  // what differs from the material, or none
  Matrix4 World;
  std::span<const Matrix4> Joints;  // places of the joints relative to their rest, in the world
};

enum class Clearing { Nothing, Depth, All };
constexpr auto EnumTable(Clearing) {
  return EnumNames<Clearing>(
      {{"Nothing", Clearing::Nothing}, {"Depth", Clearing::Depth}, {"All", Clearing::All}});
}

// One camera's picture: into the window, or into a texture.
struct Shot {
  std::string_view Camera;
  TextureId Target = 0;         // 0 is the window
  ScreenArea Area{0, 0, 1, 1};  // of the target, from its bottom left corner
  Clearing Clear = Clearing::All;
  Color Background;
  Matrix4 WorldToCamera;
  Matrix4 Projection;
  const ShaderValues* Globals = nullptr;
  const std::set<std::string>* Keywords = nullptr;
  // Draws only how far things are from the light, for shadows.
  bool IsShadowMap = false;
  int Detail = std::numeric_limits<int>::max();  // passes above it are left out
  std::vector<DrawnItem> Items;                  // in the order of drawing
};

struct TargetSetup {
  int Width = 0, Height = 0;
  bool Smooth = true;  // how it is read when enlarged
  int Samples = 1;
  bool operator==(const TargetSetup&) const = default;
};

struct GraphicsCard {
  int OpenGlEs = 2;         // the version that the driver speaks
  int MemoryMegabytes = 0;  // 0 when the processor draws; a card that doesn't tell counts as a usual one
};

class IPictureBackend {
public:
  virtual ~IPictureBackend() = default;
  virtual GraphicsCard Card() const = 0;
  virtual TextureId MakeTarget(const TargetSetup& setup) = 0;
  virtual void DropTarget(TextureId target) = 0;
  // In the order of the calls; the window is shown by IView::Render.
  virtual void Draw(const Shot& shot) = 0;
};

}  // namespace Skelder
