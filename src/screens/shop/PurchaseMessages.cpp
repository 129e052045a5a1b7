#include "screens/shop/PurchaseMessages.h"

#include "ui/SceneWireframe.h"

namespace Skelder {

CodeCallback WhenPurchaseFails(SceneWireframe& wireframe, std::function<bool()> stopWaiting) {
  return [&wireframe, stopWaiting = std::move(stopWaiting)](const std::string& code) {
    LogInfo("PurchaseFailed " + code);
    const bool isThere = stopWaiting();
    if (IsUncertain(code)) {
      wireframe.PresentNotice({"uncertain_title", "", "purchase_uncertain", "Ok", {}});
    } else if (isThere || code != "Cancel") {
      wireframe.ShowMessage("Error");
    }
  };
}

}  // namespace Skelder
