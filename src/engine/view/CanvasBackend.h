#pragma once

#include <cstdint>

struct ImDrawCmd;
struct ImDrawData;
struct ImDrawList;

namespace Skelder {

// A picture that the canvas and materials can show; 0 is none. It goes into draw lists as an ImTextureID.
using TextureId = uint32_t;
inline void* ToImTexture(TextureId texture) {
  return reinterpret_cast<void*>(static_cast<uintptr_t>(texture));
}
inline TextureId FromImTexture(void* texture) {
  return static_cast<TextureId>(reinterpret_cast<uintptr_t>(texture));
}

// How what follows in a draw list is mixed with what lies below: list->AddCallback(CanvasBlend::Additive,
// nullptr). Holds until the next one or the end of the list.
namespace CanvasBlend {
inline void Normal(const ImDrawList*, const ImDrawCmd*) {}
inline void Additive(const ImDrawList*, const ImDrawCmd*) {}
}  // namespace CanvasBlend

// Draws the canvas over all cameras. Vertices are pixels from the top left corner, as Dear ImGui makes them.
class ICanvasBackend {
public:
  virtual ~ICanvasBackend() = default;

  // Pixels are 4 bytes each (red, green, blue, alpha), rows from the top, colours not multiplied by alpha.
  virtual TextureId MakeTexture(int width, int height, const uint8_t* pixels) = 0;
  // Replaces a part of it.
  virtual void ChangeTexture(TextureId texture, int x, int y, int width, int height,
                             const uint8_t* pixels) = 0;
  virtual void DropTexture(TextureId texture) = 0;

  // Sets what all following frames show, by copying it. A command without a texture draws plain
  // colours.
  virtual void Draw(const ImDrawData& drawn) = 0;
};

}  // namespace Skelder
