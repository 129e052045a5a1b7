#pragma once

#include "engine/Lifetime.h"
#include "screens/shop/ShopView.h"

namespace Skelder {

class ShopViewController final : public MenuViewController<ShopView> {
public:
  explicit ShopViewController(const ViewControllerFactory& screens);
  ~ShopViewController() override { _refresh.Stop(); }

protected:
  void Present() override;
  void Dismiss() override;
  void OnBackPressed() override;
  void SetupView() override;

private:
  // Each cell keeps its place: only new products or sections make new cells.
  void UpdateContent();
  void UpdateOffer();
  void BuildSections(const MetagameStoreConfig::Sections& sections);
  void OnShopCacheChanged();
  // Until the offers are today's: the backend's day may begin a little later than the device's.
  Routine KeepOffersFresh();

  void ProductClick(const ShopProduct& product);
  void ShowNotEnoughCurrencyPopup(const ShopProduct& product);
  void Purchase(const ShopProduct& product);
  void PurchaseSuccessful(const EarnedRewards& earned);

  struct ProductCell {
    Ref<ShopCellContainerView> View;
    ShopProduct Product;
  };
  std::unique_ptr<CellCollectionController> _cellController;
  std::vector<ProductCell> _cells;
  std::vector<std::string> _shown;  // the sections and products for which there are cells
  Connection _shopChanges;
  RoutineHandle _refresh;
  Lifetime _lifetime;
};

// As a section shows them: by their bare price, whatever the currency, and locked slots last.
void SortForShop(std::vector<ShopProduct>& products);

}  // namespace Skelder
