#include "ui/LoadingScreen.h"

#include "engine/Numbers.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {
constexpr int NumberOfMessages = 5;
constexpr double MessageSeconds = 5;
constexpr double FadeSeconds = 0.3;
}  // namespace

void LoadingBarView::Bind(Elements& elements) {
  elements.Find("Slider", _slider);
  elements.Find("Label", _label);
}

void LoadingBarView::SetProgress(float progress) {
  _slider->SetValue(progress);
  _label->Value = std::to_string(Truncate(progress * 100)) + "%";
}

void LoadingView::Bind(Elements& elements) {
  elements.Find("MainCanvas", _mainCanvas);
  elements.Find("LoadingBar", _loadingBar);
  elements.Find("LoadingMessage", _loadingMessageLabel);
}

void LoadingView::OnFrame() {
  if (_loadProgress) _loadingBar->SetProgress(_loadProgress->LoadProgress());
}

void LoadingView::FadeOut(std::function<void()> completion) {
  _animation.Kill();
  _mainCanvas->Alpha = 1;
  _animation = TweenValue<float>(GetObject(), 1, 0, FadeSeconds, [this](float alpha) {
                 _mainCanvas->Alpha = alpha;
               }).SetEase(Ease::OutSine);
  _animation.OnComplete(std::move(completion));
}

LoadingViewController::LoadingViewController(TemplateLibrary& templates, IAnalytics& analytics)
    : ViewControllerOf(ViewTemplate<"ui/LoadingView">{templates}), _analytics(analytics) {
  _view->SetupLoadProgress(std::make_shared<ZeroLoadProgress>(""));
  _view->GetWorld().StartRoutine(RotateMessages(_view), _view.Get());
}

Routine LoadingViewController::RotateMessages(Ref<LoadingView> view) {
  for (int message = view->GetWorld().Effects.Range(0, NumberOfMessages); view;
       message = (message + 1) % NumberOfMessages) {
    view->SetupLoadingMessage(Localized(view->GetWorld(), "loading_message_" + std::to_string(message + 1)));
    co_await Seconds(MessageSeconds);
  }
}

void LoadingViewController::SetupLoadProgress(std::shared_ptr<const ILoadProgress> progress) {
  if (_view) _view->SetupLoadProgress(std::move(progress));
}

void LoadingViewController::DismissWithAnimation(std::function<void()> completion) {
  auto self = shared_from_this();
  _view->FadeOut([this, self, completion = std::move(completion)] {
    auto done = completion;
    DismissImplementation();
    Destroy();
    if (done) done();
  });
}

}  // namespace Skelder
