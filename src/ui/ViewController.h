#pragma once

#include <memory>
#include <vector>

#include "engine/Template.h"
#include "ui/View.h"

// A screen or popup is a view and its controller. The controller makes the view from a template, shows and
// hides it, and holds the screen's logic:
//
//   class RankingViewController final : public SceneViewControllerImplementation<RankingView> {
//   public:
//     RankingViewController(const ViewTemplate& view, ...) : SceneViewControllerImplementation(view) {}
//     void Present() override {...}   // each time it is shown
//     void Dismiss() override {...}   // and hidden
//   };
//
// A controller presents at most one child, which covers it, and attaches any number that are shown beside it.
// A popup closes itself: DismissViewController(), Destroy(), then what comes next.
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
};

class ISceneViewController : public virtual IViewController {
public:
  virtual void OnApplicationFocus(bool focus) = 0;
  virtual void OnApplicationPause(bool pause) = 0;
};

// Made with std::make_shared.
class ViewController : public virtual IViewController, public std::enable_shared_from_this<ViewController> {
public:
  ViewController() = default;
  ViewController(const ViewController&) = delete;

  // Throws std::logic_error when one is presented already.
  void PresentViewController(std::shared_ptr<IViewController> viewController) final;
  void AttachViewController(std::shared_ptr<IViewController> viewController) final;
  // Its own presented child first, then the child itself.
  void DismissViewController(std::shared_ptr<IViewController> viewController) final;
  // By its parent; nothing happens without one.
  void DismissViewController() final;

  std::shared_ptr<ViewController> parentViewController() const { return _parent.lock(); }
  const std::shared_ptr<ViewController>& presentedViewController() const { return _presented; }
  const std::vector<std::shared_ptr<ViewController>>& attachedViewControllers() const { return _attached; }

protected:
  // The screen's own part of being shown, hidden, and of the device's back button.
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

// The template of a view, by name: "ui/RankingView".
struct ViewTemplate {
  TemplateLibrary* Templates = nullptr;
  std::string Name;
};

// The root scene of the app, in which popups live whichever scene is active. One in each world with screens.
struct Framework {
  Scene* RootScene = nullptr;
  static Framework& Of(World& world);
};

namespace ViewDetail {
// A hidden copy of the template with a T on its root.
Skelder::View& Make(const ViewTemplate& view, bool inRootScene);
[[noreturn]] void FailWithout(const ViewTemplate& view, std::string_view type);
}  // namespace ViewDetail

// The base of both kinds of controllers.
template <class T, class Base, bool InRootScene>
class ViewControllerOf : public Base {
public:
  // `base` is for the constructor of Base.
  template <class... A>
  explicit ViewControllerOf(const ViewTemplate& view, A&&... base) : Base(std::forward<A>(base)...) {
    Skelder::View& made = ViewDetail::Make(view, InRootScene);
    _view = dynamic_cast<T*>(&made);
    if (_view) return;
    made.GetWorld().Destroy(&made.GetObject());
    ViewDetail::FailWithout(view, TypeName<T>());
  }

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
  // Only the deepest of the presented controllers hears it.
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

// Full screens and most popups: the view lives in the scene that is active when the controller is made.
template <class T>
using SceneViewControllerImplementation = ViewControllerOf<T, SceneViewController, false>;
// Popups whose view lives in the root scene.
template <class T>
using ViewControllerImplementation = ViewControllerOf<T, ViewController, true>;

}  // namespace Skelder
