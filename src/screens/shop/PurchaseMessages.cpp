#include "screens/shop/PurchaseMessages.h"

#include "metagame/MetagameShopClient.h"
#include "ui/SceneWireframe.h"

namespace Skelder {

void TellPurchaseFailed(SceneWireframe& wireframe, const std::string& code) {
  LogInfo("PurchaseFailed " + code);
  if (!MetagameShopClient::IsUncertain(code)) return wireframe.ShowMessage("Error");
  wireframe.PresentNotice({"purchase_uncertain_title", "", "purchase_uncertain", "Ok", {}});
}

}  // namespace Skelder
