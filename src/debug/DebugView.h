#pragma once

#include <memory>
#include <set>
#include <string>

#include "debug/DebugPanel.h"
#include "engine/view/View.h"

namespace Skelder {

// The view of a device that allows cheats: F1 opens the debug panel over the game and closes it. The game
// doesn't get the touches and keys that the panel takes, so that a number typed there shoots nobody.
class DebugView final : public IView, private IWindow, private ICanvasBackend {
public:
  // The world is used from the first PollInput on.
  DebugView(std::unique_ptr<IView> view, World& world)
      : _view(std::move(view)), _window(_view->Window()), _canvas(_view->Canvas()), _world(world) {}

  IWindow& Window() override { return *this; }
  ICanvasBackend& Canvas() override { return *this; }
  IPictureBackend& Picture() override { return _view->Picture(); }
  void Render() override { _view->Render(); }
  void SavePicture(const std::string& path) override { _view->SavePicture(path); }

private:
  const ScreenInfo& Screen() const override { return _window.Screen(); }
  void PollInput() override;
  const WindowInput& Input() const override { return _hasTaken ? _left : _window.Input(); }
  Key LetterAt(Key place) const override { return _window.LetterAt(place); }
  void StartTextInput() override;
  void StopTextInput() override;
  std::string Clipboard() const override { return _window.Clipboard(); }
  void SetClipboard(const std::string& text) override { _window.SetClipboard(text); }

  TextureId MakeTexture(int width, int height, const uint8_t* pixels) override {
    return _canvas.MakeTexture(width, height, pixels);
  }
  void ChangeTexture(TextureId texture, int x, int y, int width, int height, const uint8_t* pixels) override {
    _canvas.ChangeTexture(texture, x, y, width, height, pixels);
  }
  void DropTexture(TextureId texture) override { _canvas.DropTexture(texture); }
  void Draw(std::span<ImDrawList* const> lists, Vec2 size) override;

  void TakeFromGame();
  void ShareTextInput();

  const std::unique_ptr<IView> _view;
  IWindow& _window;
  ICanvasBackend& _canvas;
  World& _world;
  std::unique_ptr<DebugPanel> _panel;  // none while it is closed

  // What has been pressed on the panel stays the panel's until it is let go.
  std::set<int> _fingers;
  std::set<Key> _keys;
  bool _hasTaken = false;
  WindowInput _left;  // for the game
  bool _gameWantsText = false, _panelWantsText = false;
};

}  // namespace Skelder
