#include "screens/Register.h"

#include "screens/shop/OfferPopupViewController.h"
#include "screens/shop/PurchaseConfirmationViewController.h"
#include "screens/shop/ShopViewController.h"
#include "services/DevelopmentBilling.h"

namespace Skelder {

namespace {

// Whoever asked for it, and even when that screen has gone.
void ReportPurchases(const SharedObjects& shared) {
  shared.Clients.GetMetagameShopClient().Bought.ConnectForever(
      [&analytics = shared.Analytics](const std::string& location, const ShopProduct& product,
                                      const EarnedRewards& earned) {
        const ShopCurrency price = product.GetConfigPrice();
        for (const std::string& character : earned.NewCharacters) analytics.UnlockCharacter(character);
        for (const std::string& item : earned.NewItems) analytics.UnlockItem(item);
        analytics.BuyAction(location, product);
        analytics.HardVariation(GetGemRewards(product.Rewards) - price.Gems);
        analytics.SoftVariation(GetGoldRewards(product.Rewards) - price.Gold);
      });
}

// The answer of a sheet that goes with its screen is no.
class StoreAnswer {
public:
  explicit StoreAnswer(std::function<void(bool buys)> tell) : _tell(std::move(tell)) {}
  StoreAnswer(const StoreAnswer&) = delete;
  ~StoreAnswer() { Tell(false); }
  void Tell(bool buys) {
    if (auto tell = std::exchange(_tell, {})) tell(buys);
  }

private:
  std::function<void(bool buys)> _tell;
};

void AskBeforeBuying(const SharedObjects& shared) {
  shared.Clients.Game.Service<DevelopmentBilling>().AskPlayer =
      [&wireframe = shared.Wireframe, &screens = shared.BasicScreens](const Vorn::ProductInfo& product,
                                                                      std::function<void(bool)> tell) {
        const auto answer = std::make_shared<StoreAnswer>(std::move(tell));
        const auto sheet = screens.CreateGenericPopupViewController();
        const auto leave = [sheet, answer](bool buys) {
          return [sheet, answer, buys] {
            const auto told = answer;
            sheet->DismissViewController();
            sheet->Destroy();
            told->Tell(buys);
          };
        };
        sheet->SetupTwoButtons("store_title", product.Name, product.Price, "Cancel", "store_buy",
                               GlobalButtonType::Cancel, GlobalButtonType::Accept, leave(false), leave(true),
                               {});
        wireframe.TopViewController()->PresentViewController(sheet);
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
  AskBeforeBuying(screens.Shared);
}

}  // namespace Skelder
