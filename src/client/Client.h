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

// The game on a player's screen: a world, everything that shows it, and its frames. The code that starts the
// game then fills the world.
class Client {
public:
  // Throws ContentError if the game's content is missing, and std::runtime_error if there is no display.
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

  // Removes all screens, as before the first one.
  void RestartScreens();
  // True when the player changes to another program, false when it comes back.
  Signal<bool> ApplicationPause;

  // The highest number of frames per second.
  void SetFrameRate(int frameRate) { _frameRate = std::max(frameRate, 1); }
  int FrameRate() const { return _frameRate; }

  // Ends the game after this frame.
  void Quit() { _quits = true; }

  // Runs one frame. Returns false when the player has closed the window.
  bool Frame();
  // Draws the world once more, without running a frame, and writes this picture to a PNG file.
  void SavePicture(const std::string& path);
  void Run() {
    while (Frame()) {
    }
  }

private:
  void TellScreens(const WindowInput& input);
  void Draw();
  void WaitForFrame();

  std::unique_ptr<IView> _view;
  std::unique_ptr<ISoundDevice> _sound;
  std::shared_ptr<IContent> _content;
  std::unique_ptr<StyledContent> _styled;
  ComponentRegistry _registry;
  World _world;  // destroyed before the members above, which show it
  Skelder::Stage* _stage;
  CanvasSystem* _canvas;
  std::unique_ptr<BasicViewControllerFactory> _basicScreens;
  Skelder::Analytics* _analytics;
  std::unique_ptr<SceneWireframe> _wireframe;
  bool _quits = false;
  bool _isHidden = false;  // the match goes on, but nothing is drawn
  int _frameRate;
  double _last = 0, _next = 0;
};

}  // namespace Skelder
