#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>

#include "engine/World.h"
#include "engine/canvas/CanvasSystem.h"
#include "engine/canvas/StyledContent.h"
#include "engine/sound/SoundDevice.h"
#include "engine/view/Stage.h"
#include "engine/view/View.h"
#include "services/LocalizationManager.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

class Analytics;

struct ClientSetup {
  ViewSetup View;
  std::string PreferencesFile;   // "" forgets them with the end of the process
  std::string EventsFile;        // where analytics events wait for their server; "" forgets them too
  int FrameRate = 60;            // at most
  ITimeSource* Time = nullptr;   // null takes the system's
  std::string TextsFolder = "";  // where downloaded texts are kept; "" keeps none
  bool CheatsEnabled = false;    // matches on this device obey cheats, and testers have their tools
};

// The game on a player's screen: one world, all that shows it, and the frames that keep it going. What the
// player meets is made in the world by whoever starts the game.
class Client {
public:
  // Throws ContentError without the game's content, std::runtime_error without a display.
  explicit Client(const ClientSetup& setup) : Client(setup, OpenView(setup.View)) {}
  Client(const ClientSetup& setup, std::unique_ptr<IView> view);

  World& GetWorld() { return _world; }
  IView& View() { return *_view; }
  IContent& Content() { return *_styled; }
  Skelder::Stage& Stage() { return *_stage; }
  TemplateLibrary& Templates() { return _world.Service<TemplateLibrary>(); }
  ComponentRegistry& Registry() { return _registry; }
  SceneWireframe& Wireframe() { return *_wireframe; }
  IBasicViewControllerFactory& BasicScreens() { return *_basicScreens; }
  Skelder::Analytics& Analytics() { return *_analytics; }

  // Without any, as before the first one.
  void RestartScreens();
  // True when the player leaves the game for another program, false on the way back.
  Signal<bool> ApplicationPause;

  // Frames a second, at most.
  void SetFrameRate(int frameRate) { _frameSeconds = 1.0 / std::max(frameRate, 1); }

  // Ends the game with this frame.
  void Quit() { _quits = true; }

  // One frame; false once the player has closed the window.
  bool Frame();
  void Run() {
    while (Frame()) {
    }
  }

private:
  void TellScreens(const WindowInput& input);
  void WaitForFrame();

  std::unique_ptr<IView> _view;
  std::unique_ptr<ISoundDevice> _sound;
  std::shared_ptr<IContent> _content;
  std::unique_ptr<StyledContent> _styled;
  ComponentRegistry _registry;
  World _world;  // gone before what it shows itself with
  Skelder::Stage* _stage;
  CanvasSystem* _canvas;
  std::unique_ptr<BasicViewControllerFactory> _basicScreens;
  Skelder::Analytics* _analytics;
  std::unique_ptr<SceneWireframe> _wireframe;
  bool _quits = false;
  bool _isHidden = false;  // the match goes on, but nobody sees it
  double _frameSeconds;
  double _last = 0, _next = 0;
};

}  // namespace Skelder
