#include "screens/ViewControllerFactory.h"

#include "engine/Log.h"

namespace Skelder {

bool ViewControllerFactory::IsThere(const char* screen) const {
  if (_screens.contains(screen)) return true;
  LogError(std::string("There is no screen \"") + screen +
           "\" to open: expected screens.Add<...> in the Register.cpp of its folder, and a call in "
           "screens/Register.cpp");
  return false;
}

std::shared_ptr<IGenericPopupViewController> ViewControllerFactory::CreateAutoDestroyablePopupViewController(
    const std::string& title, const std::string& message, std::function<void()> onClose) const {
  auto popup = Shared.BasicScreens.CreateGenericPopupViewController();
  popup->SetupNoButton(title, "", message,
                       [popup, onClose = std::move(onClose)] { popup->DismissAndDestroy(onClose); });
  return popup;
}

}  // namespace Skelder
