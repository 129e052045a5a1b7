#include "screens/Register.h"

#include "screens/rewards/ReportUnlocked.h"
#include "screens/shop/OfferPopupViewController.h"
#include "screens/shop/PurchaseConfirmationViewController.h"
#include "screens/shop/ShopViewController.h"
#include "services/DevelopmentBilling.h"

namespace Skelder {

namespace {

// Reports purchases also if the screen that has started them is gone.
void ReportPurchases(const SharedObjects& shared) {
  shared.Clients.GetMetagameShopClient().Bought.ConnectForever(
      [&analytics = shared.Analytics](const std::string& location, const ShopProduct& product,
                                      const EarnedRewards& earned) {
        LogInfo("PurchaseSuccessful");
        const ShopCurrency price = product.GetConfigPrice();
        ReportUnlocked(analytics, earned);
        analytics.BuyAction(location, product);
        analytics.HardVariation(GetGemRewards(product.Rewards) - price.Gems);
        analytics.SoftVariation(GetGoldRewards(product.Rewards) - price.Gold);
      });
}

// What the development store shows before it sells. A sheet that goes with its screen answers no.
class StoreSheet final : public ViewControllerImplementation<GenericPopupView> {
public:
  using Answer = std::function<void(bool buys)>;
  StoreSheet(const ViewControllerFactory& screens, const Vorn::ProductInfo& product, Answer answer)
      : ViewControllerOf(screens.View<"ui/GenericPopupView">()), _answer(std::move(answer)) {
    _view->SetupTwoButtons(
        "store_title", product.Name, product.Price, "Cancel", "store_buy", GlobalButtonType::Cancel,
        GlobalButtonType::Accept, [this] { Leave(false); }, [this] { Leave(true); }, {});
  }
  ~StoreSheet() override { Tell(false); }

protected:
  void Present() override {}
  void Dismiss() override {}
  void OnBackPressed() override { Leave(false); }

private:
  void Leave(bool buys) {
    DismissAndDestroy([this, buys] { Tell(buys); });
  }
  void Tell(bool buys) {
    if (const auto answer = std::exchange(_answer, {})) answer(buys);
  }
  Answer _answer;
};

void AskBeforeBuying(const ViewControllerFactory& screens) {
  screens.Shared.Clients.Game.Service<DevelopmentBilling>().AskPlayer =
      [&screens](const Vorn::ProductInfo& product, StoreSheet::Answer answer) {
        screens.Shared.Wireframe.TopViewController()->PresentViewController(
            std::make_shared<StoreSheet>(screens, product, std::move(answer)));
      };
}

}  // namespace

void AddShopComponents(ComponentRegistry& registry) {
  registry.Add<ShopCellView>();
  registry.Add<ShopCellContainerView>();
  registry.Add<ShopCardView>();
  registry.Add<ShopOfferView>();
  registry.Add<ClockBannerView>();
  registry.Add<ShopView>();
  registry.Add<OfferPopupView>();
  registry.Add<PurchaseConfirmationView>();
}

void AddShopScreens(ViewControllerFactory& screens) {
  screens.Add<ShopViewController>(Shop);
  screens.Add<OfferPopupViewController>(OfferPopup);
  screens.Add<PurchaseConfirmationViewController>(PurchaseConfirmation);
  ReportPurchases(screens.Shared);
  AskBeforeBuying(screens);
}

}  // namespace Skelder
