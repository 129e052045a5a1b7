#include "screens/shop/PurchaseConfirmationViewController.h"

#include "screens/shop/ShopCellView.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void PurchaseConfirmationView::Bind(Elements& elements) {
  elements.Find("Reward", _rewardView);
  elements.Find("CharReward", _charRewardView);
  elements.Find("ConfirmButton", _confirmButton);
  elements.Find("CloseButton", _closeButton);
  elements.Find("Background", _backgroundButton);
}

void PurchaseConfirmationView::Bound() {
  const auto close = [this] { CloseClicked(); };
  _closeButton->OnClick.ConnectForever(close);
  _backgroundButton->OnClick.ConnectForever(close);
}

void PurchaseConfirmationView::Setup(const MetagameItemDataMap& items, const ShopProduct& product) {
  _confirmButton->SetType(product.GetConfigPrice().Gems >= 1 ? GlobalButtonType::ChestOpenNow
                                                             : GlobalButtonType::ChestStartUnlock);
  _confirmButton->SetText(GetPriceString(product, GetWorld().Service<LocalizationManager>()));
  _confirmButton->SetIcon(items.GetItemSprite(product.CurrencyAssetKey()));

  const Reward& reward = product.Rewards.at(0);
  const MetagameItemData* item = FindItemData(items, reward);
  const bool isChar = item && item->ItemType == MetagameItemType::Char;
  _rewardView->GetObject().SetActive(!isChar);
  _charRewardView->GetObject().SetActive(isChar);
  RewardItemView& shown = isChar ? *_charRewardView : *_rewardView;
  shown.SetupReward(items, reward);
  shown.SetTitle(Localized(GetWorld(), "purchase_confirmation_question",
                           {Localized(GetWorld(), item ? item->Name : "get")}));
}

PurchaseConfirmationViewController::PurchaseConfirmationViewController(const ViewControllerFactory& screens,
                                                                       const ShopProduct& product,
                                                                       std::function<void()> onOkClicked)
    : ViewControllerOf(screens.View<"ui/PurchaseConfirmationView">()) {
  _view->Setup(*screens.Shared.Data.MetagameItems, product);
  _view->OkClicked().ConnectForever([this, then = std::move(onOkClicked)] { DismissAndDestroy(then); });
  _view->CloseClicked.ConnectForever([this] { DismissAndDestroy(); });
}

}  // namespace Skelder
