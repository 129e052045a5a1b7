#pragma once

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
  explicit BasicViewControllerFactory(TemplateLibrary& templates)
      : BasicViewControllerFactory({&templates, "ui/LoadingView"}, {&templates, "ui/GenericPopupView"},
                                   {&templates, "ui/ShortMessageView"}) {}
  BasicViewControllerFactory(ViewTemplate loading, ViewTemplate genericPopup, ViewTemplate shortMessage)
      : _loading(std::move(loading)),
        _genericPopup(std::move(genericPopup)),
        _shortMessage(std::move(shortMessage)) {}

  std::shared_ptr<ILoadingViewController> CreateLoadingViewController(IAnalytics& analytics) override {
    return std::make_shared<LoadingViewController>(_loading, analytics);
  }
  std::shared_ptr<IGenericPopupViewController> CreateGenericPopupViewController() override {
    return std::make_shared<GenericPopupViewController>(_genericPopup);
  }
  IShortMessageView& CreateShortMessage() override;

private:
  ViewTemplate _loading, _genericPopup, _shortMessage;
};

}  // namespace Skelder
