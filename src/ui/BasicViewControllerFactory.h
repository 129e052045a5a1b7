#pragma once

#include "engine/CodeNeeds.h"
#include "ui/GenericPopup.h"
#include "ui/LoadingScreen.h"

namespace Skelder {

// Creates the screens that are needed before the game's other screens can be loaded.
class IBasicViewControllerFactory {
public:
  virtual ~IBasicViewControllerFactory() = default;
  virtual std::shared_ptr<ILoadingViewController> CreateLoadingViewController(IAnalytics& analytics) = 0;
  virtual std::shared_ptr<IGenericPopupViewController> CreateGenericPopupViewController() = 0;
  // After its setup, the message shows itself and disappears by itself.
  virtual IShortMessageView& CreateShortMessage() = 0;
};

class BasicViewControllerFactory final : public IBasicViewControllerFactory {
public:
  explicit BasicViewControllerFactory(TemplateLibrary& templates) : _templates(templates) {}

  std::shared_ptr<ILoadingViewController> CreateLoadingViewController(IAnalytics& analytics) override {
    return std::make_shared<LoadingViewController>(_templates, analytics);
  }
  std::shared_ptr<IGenericPopupViewController> CreateGenericPopupViewController() override {
    return std::make_shared<GenericPopupViewController>(_templates);
  }
  IShortMessageView& CreateShortMessage() override {
    return CreateObject<"ui/ShortMessageView", IShortMessageView>(_templates);
  }

private:
  TemplateLibrary& _templates;
};

}  // namespace Skelder
