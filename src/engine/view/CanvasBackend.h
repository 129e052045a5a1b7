#pragma once

#include <cstdint>
#include <span>

#include "engine/Math.h"

struct ImDrawCmd;
struct ImDrawList;

namespace Skelder {

// A texture that the canvas and materials can use. 0 means none. In draw lists, it is an ImTextureID.
using TextureId = uint32_t;
inline void* ToImTexture(TextureId texture) {
  return reinterpret_cast<void*>(static_cast<uintptr_t>(texture));
}
inline TextureId FromImTexture(void* texture) {
  return static_cast<TextureId>(reinterpret_cast<uintptr_t>(texture));
}

// How the following commands of a draw list are mixed with what is below them:
// list->AddCallback(CanvasBlend::Additive, nullptr). Applies until the next change or the end of the list.
namespace CanvasBlend {
inline void Normal(const ImDrawList*, const ImDrawCmd*) {}
inline void Additive(const ImDrawList*, const ImDrawCmd*) {}
}  // namespace CanvasBlend

// Draws the canvas above the pictures of all cameras. Vertices are in pixels from the top left corner, as in
// Dear ImGui.
class ICanvasBackend {
public:
  virtual ~ICanvasBackend() = default;

  // Each pixel has 4 bytes: red, green, blue and alpha. The first row is at the top. Colours aren't
  // multiplied by alpha.
  virtual TextureId MakeTexture(int width, int height, const uint8_t* pixels) = 0;
  // Replaces a part of the texture.
  virtual void ChangeTexture(TextureId texture, int x, int y, int width, int height,
                             const uint8_t* pixels) = 0;
  virtual void DropTexture(TextureId texture) = 0;

  // Copies what all following frames will show on a screen of this size. A command without a texture draws
  // plain colours.
  virtual void Draw(std::span<ImDrawList* const> lists, Vec2 size) = 0;
};

}  // namespace Skelder
