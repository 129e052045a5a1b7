#pragma once

#include "engine/view/View.h"

namespace Skelder {

// Accepts everything and draws nothing.
struct NoView final : IView, IWindow, ICanvasBackend, IPictureBackend {
  IWindow& Window() override { return *this; }
  ICanvasBackend& Canvas() override { return *this; }
  IPictureBackend& Picture() override { return *this; }
  void Render() override {}
  void SavePicture(const std::string&) override {}

  const ScreenInfo& Screen() const override { return Info; }
  void PollInput() override {}
  const WindowInput& Input() const override { return Now; }
  Key LetterAt(Key place) const override { return place; }
  void StartTextInput() override {}
  void StopTextInput() override {}
  std::string Clipboard() const override { return ""; }
  void SetClipboard(const std::string&) override {}

  TextureId MakeTexture(int, int, const uint8_t*) override { return 1; }
  void ChangeTexture(TextureId, int, int, int, int, const uint8_t*) override {}
  void DropTexture(TextureId) override {}
  void Draw(std::span<ImDrawList* const>, Vec2) override {}
  GraphicsCard Card() const override { return {}; }
  TextureId MakeTarget(const TargetSetup&) override { return 1; }
  void DropTarget(TextureId) override {}
  void Draw(const Shot& shot) override {
    if (!shot.IsShadowMap) Items = shot.Items.size();
  }

  ScreenInfo Info{1920, 1080, {0, 0, 1920, 1080}};
  WindowInput Now;
  size_t Items = 0;
};

}  // namespace Skelder
