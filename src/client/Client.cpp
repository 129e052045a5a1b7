#include "client/Client.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "core/AssetBundleLibrary.h"
#include "engine/canvas/Register.h"
#include "engine/view/Register.h"

namespace Skelder {

Client::Client(const ClientSetup& setup)
    : _view(OpenView(setup.View)),
      _content(AssetBundleLibrary::OpenLocalBundle()),
      _styled(std::make_unique<StyledContent>(*_content)),
      _frameSeconds(1.0 / std::max(setup.FrameRate, 1)) {
  AddViewComponents(_registry);
  AddCanvasComponents(_registry);
  _stage = &_world.AddService<Skelder::Stage>(_world, *_view, *_styled);
  _canvas = &_world.AddService<CanvasSystem>(_world, *_styled, _view->Canvas(), _view->Window());
  _templates = std::make_unique<TemplateLibrary>(_world, *_styled, _registry);
  _last = _next = _world.Time.RealSeconds();
}

bool Client::Frame() {
  _view->Window().PollInput();
  if (_view->Window().Input().QuitAsked) return false;
  double now = _world.Time.RealSeconds();
  // After a pause the game goes on where it was; it doesn't run through what it missed.
  constexpr double LongestFrame = 0.25;
  _world.Advance(std::min(now - _last, LongestFrame));
  _last = now;
  _canvas->Draw();
  _stage->Render();
  WaitForFrame();
  return true;
}

void Client::WaitForFrame() {
  double now = _world.Time.RealSeconds();
  _next = std::max(_next + _frameSeconds, now - _frameSeconds);
  if (_next > now) std::this_thread::sleep_for(std::chrono::duration<double>(_next - now));
}

}  // namespace Skelder
