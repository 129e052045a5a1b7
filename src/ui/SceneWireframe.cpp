#include "ui/SceneWireframe.h"

namespace Skelder {

namespace {
constexpr const char* ConnectionRequest = "connection";
}

void SceneWireframe::Start(std::shared_ptr<LoadProgressMap> progress) {
  _loadProgressMap = std::move(progress);
  PresentLoadingView("starting");
  PresentLoadingView(ConnectionRequest);
  if (_loadProgressMap) _loadingViewController->SetupLoadProgress(_loadProgressMap);
}

void SceneWireframe::PresentViewController(std::shared_ptr<SceneViewController> viewController,
                                           Callback completion) {
  if (auto old = std::exchange(_currentViewController, nullptr)) {
    old->DismissImplementation();
    old->Destroy();
  }
  viewController->PresentImplementation();
  _currentViewController = std::move(viewController);
  if (completion) completion();
}

std::shared_ptr<ISceneViewController> SceneWireframe::CurrentViewController() const {
  if (_loadingViewController) return _loadingViewController;
  return _currentViewController;
}

std::shared_ptr<ViewController> SceneWireframe::TopViewController() const {
  auto top = std::dynamic_pointer_cast<ViewController>(CurrentViewController());
  while (top && top->presentedViewController()) top = top->presentedViewController();
  return top;
}

void SceneWireframe::SetActiveScene(const std::string& name) {
  if (Scene* scene = _world.FindScene(name)) {
    _world.SetActiveScene(*scene);
  } else {
    LogWarning("SceneWireframe: there is no loaded scene \"" + name + "\"; the active one stays");
  }
}

// Loading

void SceneWireframe::PresentLoadingView(const std::string& requester) {
  if (!_loadingViewController) {
    _loadingViewController = _basicViewControllerFactory.CreateLoadingViewController(_analytics);
    _loadingViewController->PresentImplementation();
  }
  if (!_taskBarrier) {
    _taskBarrier.emplace();
    _taskBarrier->DestroyCompletionAfterExecution();
    _taskBarrier->ExecuteCompletionManually();
  }
  _taskBarrier->AddTask(requester);
}

void SceneWireframe::DismissLoading(const std::string& requester) {
  CancelConnectionError(requester);
  if (requester == ConnectionRequest) {
    // What waits for a retry would connect once more.
    _errorCallbacks.clear();
    CloseConnectionError();
  }
  if (!_taskBarrier || !_taskBarrier->HasTask(requester)) return;
  _taskBarrier->TaskDone(requester);
  if (!_taskBarrier->CompletedTasks()) return;
  _taskBarrier.reset();
  _loadProgressMap = nullptr;
  auto loading = std::exchange(_loadingViewController, nullptr);
  if (!loading) return;
  // A popup on the loading screen would fade away with it, untapped.
  bool isOnLoading = IsPresentingConnectionError() && _connectionErrorScreen.lock() == loading;
  if (isOnLoading) CloseConnectionError();
  loading->DismissWithAnimation({});
  if (isOnLoading) PutUpConnectionError();
}

void SceneWireframe::AddLoadProgress(LoadProgressMap::Item item) {
  if (!_loadingViewController) return;
  if (!_loadProgressMap) _loadProgressMap = std::make_shared<LoadProgressMap>();
  _loadProgressMap->AddLoadProgress(std::move(item));
  _loadingViewController->SetupLoadProgress(_loadProgressMap);
}

// Lost connection

bool SceneWireframe::IsPresentingConnectionError() const {
  return _connectionError && _connectionError->View();
}

void SceneWireframe::PutUpConnectionError() {
  auto over = TopViewController();
  if (!over || IsPresentingConnectionError()) return;
  _connectionErrorScreen = CurrentViewController();
  _connectionError = _basicViewControllerFactory.CreateGenericPopupViewController();
  _connectionError->SetupSingleButton(
      "Error", "Connection Error",
      "Unable to connect with the server. Check your internet connection and try again.", "Try again",
      GlobalButtonType::Primary, [this] { Retry(); }, {});
  over->PresentViewController(_connectionError);
}

void SceneWireframe::CloseConnectionError() {
  auto popup = std::exchange(_connectionError, nullptr);
  if (!popup) return;
  popup->DismissViewController();
  popup->Destroy();
}

void SceneWireframe::Retry() {
  CloseConnectionError();
  // A retry that fails at once asks for a new popup.
  for (const auto& [requester, callbacks] : std::exchange(_errorCallbacks, {}))
    for (const Callback& callback : callbacks)
      if (callback) Guarded(callback);
}

void SceneWireframe::PresentConnectionError(const std::string& requester, Callback retry) {
  PutUpConnectionError();
  _errorCallbacks[requester].push_back(std::move(retry));
}

void SceneWireframe::CancelConnectionError(const std::string& requester) {
  if (_errorCallbacks.erase(requester) && _errorCallbacks.empty()) CloseConnectionError();
}

// The rest

void SceneWireframe::ShowMessage(const std::string& message) {
  _basicViewControllerFactory.CreateShortMessage().Setup(message);
}

void SceneWireframe::OnBackPressed() {
  if (auto current = _currentViewController) current->OnBackPressedImplementation();
}
void SceneWireframe::OnApplicationFocus(bool focus) {
  if (auto current = _currentViewController) current->OnApplicationFocus(focus);
}
void SceneWireframe::OnApplicationPause(bool pause) {
  if (auto current = _currentViewController) current->OnApplicationPause(pause);
}

void SceneWireframe::Destroy() {
  SetActiveScene("GameScene");
  if (auto current = _currentViewController) {
    current->Dismiss();
    current->Destroy();
  }
  if (auto loading = _loadingViewController) loading->Destroy();
}

}  // namespace Skelder
