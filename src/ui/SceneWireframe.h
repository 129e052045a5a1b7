#pragma once

#include <map>

#include "ui/BasicViewControllerFactory.h"

namespace Skelder {

// Implemented by the app's object that shows messages above the screens.
class IOverlayMessageDisplayer {
public:
  virtual ~IOverlayMessageDisplayer() = default;
};

// The root of the client's navigation. It replaces the current screen as a whole. It shows the loading screen
// while anybody has an open request for it. And it shows the single popup for a lost connection.
class SceneWireframe : public IOverlayMessageDisplayer {
public:
  using Callback = std::function<void()>;

  SceneWireframe(World& world, IBasicViewControllerFactory& factory, IAnalytics& analytics)
      : _world(world), _basicViewControllerFactory(factory), _analytics(analytics) {}

  // Starts the app with the requests "starting" and "connection".
  void Start(std::shared_ptr<LoadProgressMap> progress);
  // The old screen is destroyed before the new one is shown.
  void PresentViewController(std::shared_ptr<SceneViewController> viewController, Callback completion = {});
  // Returns the loading screen while it is visible, and null before the first screen.
  std::shared_ptr<ISceneViewController> CurrentViewController() const;
  // Returns the popup that covers all others, or the current screen. Present the next popup on it.
  std::shared_ptr<ViewController> TopViewController() const;
  bool isStarting() const { return _currentViewController == nullptr; }
  void SetActiveScene(const std::string& name);

  // Requests for the loading screen, by name. Closing a request that isn't open has no effect on it. A
  // connection that works again closes "connection", which also closes the popup below.
  void PresentLoadingView(const std::string& requester);
  void DismissLoading(const std::string& requester);
  // Ignored while there is no loading screen.
  void AddLoadProgress(LoadProgressMap::Item item);

  // Shows that the connection is lost. There is only one popup, even if several ask for it. A tap on it calls
  // all retries.
  void PresentConnectionError(const std::string& requester, Callback retry);
  // The requester no longer needs its retry. Without any retries left, the popup disappears. While the
  // request "connection" is open, the connection doesn't work yet, so the retry is kept.
  void CancelConnectionError(const std::string& requester);

  // A popup with one button, which stays until it is tapped, even if the loading screen below it disappears.
  struct Notice {
    std::string Heading, Title, Description, Button;
    Callback Then;
    GlobalButtonType ButtonType = GlobalButtonType::Primary;
  };
  void PresentNotice(Notice notice);

  virtual void ShowMessage(const std::string& message);

  // The loading screen covers all others, so the back button does nothing then.
  void OnBackPressed();
  void OnApplicationFocus(bool focus);
  void OnApplicationPause(bool pause);
  void Destroy();

private:
  struct ShownNotice {
    Notice Text;
    std::shared_ptr<IGenericPopupViewController> Popup;
    std::weak_ptr<IViewController> Screen;  // the screen on which the notice was presented
  };
  std::shared_ptr<ShownNotice> PutUp(Notice notice);
  void Close(const std::shared_ptr<ShownNotice>& notice);
  void PutUpConnectionError();
  void CloseConnectionError();
  void Retry();
  bool IsConnecting() const;
  bool IsPresentingConnectionError() const { return _connectionError && _connectionError->Popup->View(); }

  World& _world;
  IBasicViewControllerFactory& _basicViewControllerFactory;
  IAnalytics& _analytics;
  std::shared_ptr<SceneViewController> _currentViewController;
  std::shared_ptr<ILoadingViewController> _loadingViewController;
  std::optional<TaskBarrier> _taskBarrier;
  std::shared_ptr<LoadProgressMap> _loadProgressMap;
  std::map<std::string, std::vector<Callback>> _errorCallbacks;
  std::vector<std::shared_ptr<ShownNotice>> _notices;
  std::shared_ptr<ShownNotice> _connectionError;  // the notice for the lost connection
};

}  // namespace Skelder
