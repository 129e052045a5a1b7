#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/CodeNeeds.h"
#include "ui/View.h"

// A screen or popup consists of a view and its controller. The controller creates the view from a template,
// shows and hides it, and contains the screen's logic:
//
//   class RankingViewController final : public SceneViewControllerImplementation<RankingView> {
//   public:
//     explicit RankingViewController(const ViewControllerFactory& screens)
//         : ViewControllerOf(screens.View<"ui/RankingView">()) {}
//     void Present() override {...}   // called each time it is shown
//     void Dismiss() override {...}   // called each time it is hidden
//   };
//
// A controller can present one child, which covers it, and attach any number of children, which are shown
// beside it. A popup closes itself with DismissAndDestroy.
namespace Skelder {

class IViewController {
public:
  virtual ~IViewController() = default;
  virtual void PresentImplementation() = 0;
  virtual void DismissImplementation() = 0;
  virtual void OnBackPressedImplementation() = 0;
  virtual void Dismiss() = 0;
  virtual Skelder::View* View() const = 0;
  virtual void Destroy() = 0;
  virtual void PresentViewController(std::shared_ptr<IViewController> viewController) = 0;
  virtual void AttachViewController(std::shared_ptr<IViewController> viewController) = 0;
  virtual void DismissViewController(std::shared_ptr<IViewController> viewController) = 0;
  virtual void DismissViewController() = 0;
  virtual void DismissAndDestroy(std::function<void()> then = {}) = 0;
};

class ISceneViewController : public virtual IViewController {
public:
  virtual void OnApplicationFocus(bool focus) = 0;
  virtual void OnApplicationPause(bool pause) = 0;
};

// Create it with std::make_shared.
class ViewController : public virtual IViewController, public std::enable_shared_from_this<ViewController> {
public:
  ViewController() = default;
  ViewController(const ViewController&) = delete;

  // Throws std::logic_error if it already presents a child.
  void PresentViewController(std::shared_ptr<IViewController> viewController) final;
  // For popups that appear by themselves. Such a popup ignores taps until the player has had the time to see
  // it.
  void PresentUnasked(std::shared_ptr<IViewController> popup);
  void AttachViewController(std::shared_ptr<IViewController> viewController) final;
  // Dismisses the child's own child first.
  void DismissViewController(std::shared_ptr<IViewController> viewController) final;
  // Asks its parent to dismiss it. Does nothing without a parent.
  void DismissViewController() final;
  // Closes a popup for good and then calls `then`. Does nothing without a parent, so a second tap is ignored.
  void DismissAndDestroy(std::function<void()> then = {}) final;

  std::shared_ptr<ViewController> parentViewController() const { return _parent.lock(); }
  const std::shared_ptr<ViewController>& presentedViewController() const { return _presented; }
  const std::vector<std::shared_ptr<ViewController>>& attachedViewControllers() const { return _attached; }

protected:
  // What the particular screen does when it is shown or hidden, and when the back button is pressed.
  virtual void Present() = 0;
  virtual void OnBackPressed() {}

  void DismissAttachedControllers();

private:
  std::shared_ptr<ViewController> PresentViewControllerInternal(std::shared_ptr<IViewController> child);

  std::weak_ptr<ViewController> _parent;
  std::shared_ptr<ViewController> _presented;
  std::vector<std::shared_ptr<ViewController>> _attached;
};

class SceneViewController : public ViewController, public virtual ISceneViewController {
public:
  void OnApplicationFocus(bool) override {}
  void OnApplicationPause(bool) override {}
};

// Says from which template a controller creates its view: ViewTemplate<"ui/RankingView">{templates}. The
// build makes sure that the controller's kind of view is on the template's root.
template <ConstantText Name>
struct ViewTemplate {
  TemplateLibrary& Templates;
};

// The app's root scene, which contains the popups and stays when the active scene changes. There is one in
// each world with screens.
struct Framework {
  Scene* RootScene = nullptr;
  static Framework& Of(World& world);
};

namespace ViewDetail {
// Creates a hidden view.
SceneObject& Make(TemplateLibrary& templates, const NeededTemplate& view, bool inRootScene);
}  // namespace ViewDetail

// The base of both kinds of controllers.
template <class T, class Base, bool InRootScene>
class ViewControllerOf : public Base {
public:
  // `base` is passed to the constructor of Base.
  template <ConstantText Name, class... A>
  explicit ViewControllerOf(ViewTemplate<Name> view, A&&... base)
      : Base(std::forward<A>(base)...),
        _view(ViewDetail::Make(view.Templates, TemplateWith<Name, T>, InRootScene).template Get<T>()) {}

  Skelder::View* View() const override { return _view.Get(); }
  void PresentImplementation() override {
    if (_view) _view->GetObject().SetActive(true);
    this->Present();
  }
  void DismissImplementation() override {
    if (_view) _view->GetObject().SetActive(false);
    this->DismissAttachedControllers();
    this->Dismiss();
  }
  // Only the innermost of the presented controllers receives it.
  void OnBackPressedImplementation() override {
    if (auto presented = this->presentedViewController()) {
      presented->OnBackPressedImplementation();
    } else {
      this->OnBackPressed();
    }
  }
  void Destroy() override {
    if (auto presented = this->presentedViewController()) presented->Destroy();
    if (_view) _view->GetWorld().Destroy(&_view->GetObject());
  }

protected:
  Ref<T> _view;
};

// For screens and most popups: the view is part of the scene that is active when the controller is created.
template <class T>
using SceneViewControllerImplementation = ViewControllerOf<T, SceneViewController, false>;
// For popups whose view is part of the root scene.
template <class T>
using ViewControllerImplementation = ViewControllerOf<T, ViewController, true>;

}  // namespace Skelder
