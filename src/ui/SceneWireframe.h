#pragma once

#include <map>

#include "ui/BasicViewControllerFactory.h"

namespace Skelder {

// Marks the app's displayer of messages over the screens.
class IOverlayMessageDisplayer {
public:
  virtual ~IOverlayMessageDisplayer() = default;
};

// The root navigator of the client: the current screen, which it replaces as a whole; the loading screen,
// shown while anyone has a request open; and the one popup for a lost connection.
class SceneWireframe : public IOverlayMessageDisplayer {
public:
  using Callback = std::function<void()>;

  SceneWireframe(World& world, IBasicViewControllerFactory& factory, IAnalytics& analytics)
      : _world(world), _basicViewControllerFactory(factory), _analytics(analytics) {}

  // The app's start: opens the requests "starting" and "connection".
  void Start(std::shared_ptr<LoadProgressMap> progress);
  // The old screen is gone before the new one is shown.
  void PresentViewController(std::shared_ptr<SceneViewController> viewController, Callback completion = {});
  // The loading screen while one is shown; null before the first screen.
  std::shared_ptr<ISceneViewController> CurrentViewController() const;
  // The popup that covers all others, or else the above: what the next popup is presented on.
  std::shared_ptr<ViewController> TopViewController() const;
  bool isStarting() const { return _currentViewController == nullptr; }
  void SetActiveScene(const std::string& name);

  // Requests by name. Closing one that isn't open changes nothing on the loading screen. "connection" is
  // closed by a connection that works again, which ends the popup below as well.
  void PresentLoadingView(const std::string& requester);
  void DismissLoading(const std::string& requester);
  // Ignored while no loading screen is shown.
  void AddLoadProgress(LoadProgressMap::Item item);

  // Shows that the connection is lost, once for all who say so. A tap retries everything that was handed
  // over.
  void PresentConnectionError(const std::string& requester, Callback retry);
  // It has recovered by itself. When nobody waits for a retry any more, the popup goes. While the request
  // "connection" is open it has not, and the retry is kept.
  void CancelConnectionError(const std::string& requester);

  // A popup with one button, which has to be tapped: it outlives the loading screen that it was put on.
  struct Notice {
    std::string Heading, Title, Description, Button;
    Callback Then;
    GlobalButtonType ButtonType = GlobalButtonType::Primary;
  };
  void PresentNotice(Notice notice);

  virtual void ShowMessage(const std::string& message);

  // A loading screen covers all others: back leads nowhere then.
  void OnBackPressed();
  void OnApplicationFocus(bool focus);
  void OnApplicationPause(bool pause);
  void Destroy();

private:
  struct ShownNotice {
    Notice Text;
    std::shared_ptr<IGenericPopupViewController> Popup;
    std::weak_ptr<IViewController> Screen;  // on which it was put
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
  std::shared_ptr<ShownNotice> _connectionError;  // one of them
};

}  // namespace Skelder
