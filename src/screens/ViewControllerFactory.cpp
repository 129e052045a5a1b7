#include "screens/ViewControllerFactory.h"

namespace Skelder {

std::shared_ptr<IGenericPopupViewController> ViewControllerFactory::CreateAutoDestroyablePopupViewController(
    const std::string& title, const std::string& message, std::function<void()> onClose) const {
  auto popup = Shared.BasicScreens.CreateGenericPopupViewController();
  popup->SetupNoButton(title, "", message, [popup, onClose = std::move(onClose)] {
    popup->DismissViewController();
    popup->Destroy();
    if (onClose) onClose();
  });
  return popup;
}

}  // namespace Skelder
