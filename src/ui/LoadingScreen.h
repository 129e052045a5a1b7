#pragma once

#include "core/LoadProgress.h"
#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "services/IAnalytics.h"
#include "ui/ViewController.h"

namespace Skelder {

class LoadingBarView final : public BoundComponent {
public:
  // From 0 to 1. The label rounds down: 0.999 is 99%.
  void SetProgress(float progress);

protected:
  void Bind(Elements& elements) override;
  void Bound() override { SetProgress(0); }

private:
  Ref<Slider> _slider;
  Ref<Text> _label;
};

// "objects/ui/LoadingView.json"
class LoadingView final : public CanvasView, public IFrameObserver {
public:
  void SetupLoadingMessage(const std::string& text) { _loadingMessageLabel->Value = text; }
  void SetupLoadProgress(std::shared_ptr<const ILoadProgress> progress) {
    _loadProgress = std::move(progress);
  }
  void FadeOut(std::function<void()> completion);
  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;

private:
  Ref<AlphaGroup> _mainCanvas;
  Ref<LoadingBarView> _loadingBar;
  Ref<Text> _loadingMessageLabel;
  std::shared_ptr<const ILoadProgress> _loadProgress;
  Tween _animation;
};

class ILoadingViewController : public virtual ISceneViewController {
public:
  virtual void SetupLoadProgress(std::shared_ptr<const ILoadProgress> progress) = 0;
  // Fades out and destroys itself. Then calls `completion`, which can be empty.
  virtual void DismissWithAnimation(std::function<void()> completion) = 0;
};

class LoadingViewController final : public SceneViewControllerImplementation<LoadingView>,
                                    public ILoadingViewController {
public:
  LoadingViewController(TemplateLibrary& templates, IAnalytics& analytics);
  void SetupLoadProgress(std::shared_ptr<const ILoadProgress> progress) override;
  void DismissWithAnimation(std::function<void()> completion) override;

protected:
  void Present() override { _analytics.StartLoadingScreen(); }
  void Dismiss() override { _analytics.EndLoadingScreen(); }

private:
  static Routine RotateMessages(Ref<LoadingView> view);
  IAnalytics& _analytics;
};

}  // namespace Skelder
