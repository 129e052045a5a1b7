/*
 * Keeps the tree of screens: a controller shows children, hangs their views under its own and lets
 * go of them when they close. Parents own their children, but children refer to their parent only
 * weakly. A child that wants to close asks its parent, which hides it and removes it from its own
 * records. Views are created hidden and appear when their controller is presented.
 */
#include "ui/ViewController.h"

#include <stdexcept>

#include "engine/CodeNeeds.h"
#include "engine/canvas/TapGuard.h"

namespace Skelder {

namespace {
std::shared_ptr<ViewController> AsViewController(const std::shared_ptr<IViewController>& controller) {
  if (auto known = std::dynamic_pointer_cast<ViewController>(controller)) return known;
  throw std::logic_error("expected a ViewController" +
                         (controller ? ", found " + TypeName(typeid(*controller)) : std::string()));
}
}  // namespace

std::shared_ptr<ViewController> ViewController::PresentViewControllerInternal(
    std::shared_ptr<IViewController> viewController) {
  auto child = AsViewController(viewController);
  if (child->View()) child->View()->AddAsSubview(View());
  // Set it first: a screen that has nothing to show dismisses itself at once
  child->_parent = weak_from_this();
  child->PresentImplementation();
  return child;
}

void ViewController::PresentViewController(std::shared_ptr<IViewController> viewController) {
  auto child = AsViewController(viewController);
  if (_presented)
    throw std::logic_error("ViewController [" + TypeName(typeid(*this)) +
                           "]: Already presenting a view controller [" + TypeName(typeid(*_presented)) +
                           "]. Tried [" + TypeName(typeid(*child)) + "]");
  // Set before the child is shown: one that dismisses itself at once has to be found here to be
  // cleared again.
  _presented = child;
  PresentViewControllerInternal(child);
}

void ViewController::PresentUnasked(std::shared_ptr<IViewController> popup) {
  if (popup->View()) popup->View()->GetObject().GetOrAdd<TapGuard>();
  PresentViewController(std::move(popup));
}

void ViewController::AttachViewController(std::shared_ptr<IViewController> viewController) {
  _attached.push_back(PresentViewControllerInternal(std::move(viewController)));
}

void ViewController::DismissViewController() {
  if (auto parent = _parent.lock()) parent->DismissViewController(shared_from_this());
}

void ViewController::DismissAndDestroy(std::function<void()> then) {
  const auto parent = _parent.lock();
  if (!parent) return;
  const auto self = shared_from_this();  // otherwise the parent may have been its last owner
  parent->DismissViewController(self);
  Destroy();
  // The parent has let go of this popup by now, so `then` can present the next one there.
  if (then) then();
}

void ViewController::DismissViewController(std::shared_ptr<IViewController> viewController) {
  auto child = AsViewController(viewController);
  if (child->_presented) DismissViewController(child->_presented);
  // Comes before the parent is cleared, so the child's Dismiss can still ask for it.
  child->DismissImplementation();
  child->_parent.reset();
  if (child->View()) child->View()->AddAsSubview(nullptr);
  if (_presented == child) _presented = nullptr;
  std::erase(_attached, child);
}

// The list is emptied before the loop, because each child's dismissal erases from _attached, which
// would invalidate the iteration.
void ViewController::DismissAttachedControllers() {
  // Attached controllers don't return. A screen that is shown again attaches new ones.
  for (const auto& attached : std::exchange(_attached, {})) attached->DismissAndDestroy();
}

Framework& Framework::Of(World& world) {
  auto* framework = world.FindService<Framework>();
  return framework ? *framework : world.AddService<Framework>();
}

SceneObject& ViewDetail::Make(TemplateLibrary& templates, const NeededTemplate& view, bool inRootScene) {
  World& world = templates.GetWorld();
  Scene& active = world.ActiveScene();
  Scene* root = Framework::Of(world).RootScene;
  // The view is made in the active scene, so the root scene takes that role just for the creation.
  // If no RootScene is set, the active scene is used.
  if (inRootScene && root) world.SetActiveScene(*root);
  SceneObject* made = nullptr;
  try {
    made = &CreateObject(templates, view);
  } catch (...) {
    // Otherwise a template that fails would leave the root scene active.
    world.SetActiveScene(active);
    throw;
  }
  world.SetActiveScene(active);
  made->SetActive(false);
  return *made;
}

}  // namespace Skelder
