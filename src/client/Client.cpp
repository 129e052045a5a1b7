#include "client/Client.h"

#include <algorithm>
#include <chrono>
#include <random>
#include <thread>

#include "client/Components.h"
#include "core/AssetBundleLibrary.h"
#include "core/Layers.h"
#include "debug/DebugTools.h"
#include "debug/DebugView.h"
#include "metagame/Analytics.h"
#include "metagame/MetagameClientFactory.h"
#include "presentation/QualityManager.h"
#include "presentation/sound/SoundsManager.h"
#include "services/AnalyticsModule.h"
#include "services/BuildInfo.h"
#include "services/DesktopAnalytics.h"
#include "services/ModuleData.h"

namespace Skelder {

Client::Client(const ClientSetup& setup, std::unique_ptr<IView> view)
    : _view(setup.CheatsEnabled ? std::make_unique<DebugView>(std::move(view), _world) : std::move(view)),
      _sound(OpenSoundDevice()),
      _content(AssetBundleLibrary::OpenLocalBundle()),
      _styled(std::make_unique<StyledContent>(*_content)),
      _world({.Layers = GameLayers(), .Seed = std::random_device()(), .Time = setup.Time}),
      _frameRate(std::max(setup.FrameRate, 1)) {
  AddClientComponents(_registry);
  _stage = &_world.AddService<Skelder::Stage>(_world, *_view, *_styled);
  _canvas = &_world.AddService<CanvasSystem>(_world, *_styled, _view->Canvas(), _view->Window());
  auto& templates = _world.AddService<TemplateLibrary>(_world, *_styled, _registry);
  _world.AddService<SoundEngine>(_world, *_sound, *_styled);

  auto& preferences = _world.AddService<Preferences>(setup.PreferencesFile);
  auto& texts = _world.AddService<LocalizationManager>(_world, *_styled, preferences, setup.TextsFolder);
  texts.Initialize(LocalizationManager::EnglishLangId);
  AddDeviceServices(_world, preferences);
  // Before the graphics quality, which reports a device that is too weak.
  _world.AddService<DesktopAnalytics>(_world.Time, _world.Service<PlatformLibraries>(), preferences,
                                      _world.AddService<EventFile>(setup.EventsFile),
                                      BuildInfo::BuildNumber(_world));
  _world.Service<Vorn::Analytics>().Initialize(Vorn::ModuleData::Load<Vorn::AnalyticsData>(*_styled));
  _analytics = &_world.AddService<Skelder::Analytics>(_world);
  _world.AddService<QualityManager>(*_styled, *_stage, preferences, Hardware::Of(*_stage), *_analytics);
  if (setup.CheatsEnabled) AddDebugTools(_world, _view->Window());
  _basicScreens = std::make_unique<BasicViewControllerFactory>(templates);
  RestartScreens();
  _last = _next = _world.Time.RealSeconds();
}

void Client::RestartScreens() {
  if (_wireframe) _wireframe->Destroy();
  _wireframe = std::make_unique<SceneWireframe>(_world, *_basicScreens, *_analytics);
}

// The Escape key works as the device's back button.
void Client::TellScreens(const WindowInput& input) {
  for (const KeyEvent& key : input.Keys)
    if (key.Which == Key::Escape && key.Down && !key.IsRepeat) _wireframe->OnBackPressed();
  for (bool paused : {true, false}) {
    if (!(paused ? input.Paused : input.Resumed)) continue;
    _isHidden = paused;
    _wireframe->OnApplicationPause(paused);
    ApplicationPause(paused);
  }
}

bool Client::Frame() {
  _view->Window().PollInput();
  if (_view->Window().Input().QuitAsked) return false;
  Guarded([&] { TellScreens(_view->Window().Input()); });
  double now = _world.Time.RealSeconds();
  // After a pause, the game continues where it was and doesn't catch up.
  constexpr double LongestFrame = 0.25;
  _world.Advance(std::min(now - _last, LongestFrame));
  _last = now;
  if (!_isHidden) Draw();
  WaitForFrame();
  return !_quits;
}

void Client::Draw() {
  _canvas->Draw();
  _stage->Render();
}

void Client::SavePicture(const std::string& path) {
  _view->SavePicture(path);
  Draw();
}

void Client::WaitForFrame() {
  const double frame = 1.0 / _frameRate;
  const double now = _world.Time.RealSeconds();
  _next = std::max(_next + frame, now - frame);
  if (_next > now) std::this_thread::sleep_for(std::chrono::duration<double>(_next - now));
}

}  // namespace Skelder
