#pragma once

#include <array>

#include "engine/Lifetime.h"
#include "screens/Menus.h"
#include "screens/shop/OfferContent.h"
#include "screens/shop/ShopCellView.h"
#include "ui/Buttons.h"
#include "ui/WaitOverlay.h"

namespace Skelder {

// "objects/ui/OfferPopupView.json"
class OfferPopupView final : public CanvasView {
public:
  using Packs = std::optional<std::pair<ShopProduct, ShopProduct>>;

  void SetupExchange(int32_t gemCost, int32_t missingGold, std::function<void()> exchange);
  // Shows the smallest pack that is enough, the next larger one, and the larger one again with four fifths of
  // its gems. If no pack is for sale, shows a text.
  void SetupOffers(const MetagameItemDataMap& items, const MetagameShopCache& shop, const Packs& packs,
                   bool forGold, std::function<void(const ShopProduct&)> buy);

  WaitOverlay& Wait() const { return *_wait; }
  Signal<> OnClose;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<WaitOverlay> _wait;
  Ref<SceneObject> _exchangePanel, _offerPanel, _nothingForSale;
  std::array<Ref<ShopCellView>, 3> _cells;
  std::vector<ShopProduct> _products;  // one for each cell
  std::function<void(const ShopProduct&)> _buy;
  Ref<GlobalButton> _exchangeButton;
  Ref<Button> _closeButton, _backgroundButton;
  Ref<Text> _titleText, _missingGoldText;
};

// Helps a player who has too little gold or too few gems, in steps: first a pack for money, then an exchange.
// Then the caller continues.
class OfferPopupViewController final : public ViewControllerImplementation<OfferPopupView> {
public:
  OfferPopupViewController(const ViewControllerFactory& screens, MissingCurrency missing);

protected:
  void Present() override;
  void Dismiss() override { _observers.clear(); }
  void OnBackPressed() override { Close(); }

private:
  void UpdateContent();
  void OnCacheChanged();
  void ExchangeCurrencyClick();
  void OfferClick(const ShopProduct& product);
  CodeCallback WhenFailed();
  bool StopWaiting();  // false once the popup has gone
  // To the next step, or back to the caller when nothing is missing any more.
  void GoOn();
  void Close();

  const SharedObjects& _shared;
  const MissingCurrency _missing;
  OfferContent _content;
  std::vector<Connection> _observers;
  Lifetime _lifetime;
};

}  // namespace Skelder
