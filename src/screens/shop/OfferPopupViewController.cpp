#include "screens/shop/OfferPopupViewController.h"

#include "engine/Numbers.h"
#include "screens/shop/PurchaseMessages.h"
#include "ui/LocalizedText.h"

namespace Skelder {

// The view

void OfferPopupView::Bind(Elements& elements) {
  elements.Find("WaitOverlay", _wait);
  elements.Find("ExchangePanel", _exchangePanel);
  elements.Find("OfferPanel", _offerPanel);
  elements.Find("NothingForSale", _nothingForSale);
  elements.Find("LeftCell", _cells[0]);
  elements.Find("CenterCell", _cells[1]);
  elements.Find("RightCell", _cells[2]);
  elements.Find("ExchangeButton", _exchangeButton);
  elements.Find("CloseButton", _closeButton);
  elements.Find("Background", _backgroundButton);
  elements.Find("Title", _titleText);
  elements.Find("MissingGold", _missingGoldText);
}

void OfferPopupView::Bound() {
  const auto close = [this] { OnClose(); };
  _closeButton->OnClick.ConnectForever(close);
  _backgroundButton->OnClick.ConnectForever(close);
  for (size_t i = 0; i < _cells.size(); i++)
    _cells[i]->SetupInput(static_cast<int32_t>(i), [this](CellView& cell) {
      const ShopProduct product = _products.at(static_cast<size_t>(cell.Index));
      _buy(product);
    });
}

void OfferPopupView::SetupExchange(int32_t gemCost, int32_t missingGold, std::function<void()> exchange) {
  _offerPanel->SetActive(false);
  _exchangePanel->SetActive(true);
  _titleText->Value = Localized(GetWorld(), "need_more_coins");
  _missingGoldText->Value = std::to_string(missingGold);
  _exchangeButton->SetText(std::to_string(gemCost));
  _exchangeButton->OnClick().Clear();
  _exchangeButton->OnClick().ConnectForever(std::move(exchange));
}

void OfferPopupView::SetupOffers(const MetagameItemDataMap& items, const MetagameShopCache& shop,
                                 const Packs& packs, bool forGold,
                                 std::function<void(const ShopProduct&)> buy) {
  _exchangePanel->SetActive(false);
  _offerPanel->SetActive(true);
  _titleText->Value = Localized(GetWorld(), forGold ? "need_more_coins" : "need_more_hard");
  _nothingForSale->SetActive(!packs);
  for (const auto& cell : _cells) cell->GetObject().SetActive(packs.has_value());
  if (!packs) return;

  const auto& [enough, best] = *packs;
  _products = {enough, best, best};
  _buy = std::move(buy);
  const auto& texts = GetWorld().Service<LocalizationManager>();
  for (size_t i = 0; i < _cells.size(); i++)
    _cells[i]->Setup(items, _products[i], _products[i].Rewards.at(0),
                     shop.GetProductCostFormatted(_products[i], texts));
  constexpr float shownShare = 0.8f;
  Reward reduced = best.Rewards[0];
  reduced.Amount = Truncate(static_cast<float>(reduced.Amount) * shownShare);
  _cells[2]->SetupReward(items, reduced, false);
}

// The controller

OfferPopupViewController::OfferPopupViewController(const ViewControllerFactory& screens,
                                                   MissingCurrency missing)
    : ViewControllerOf(screens.View<"ui/OfferPopupView">()),
      _shared(screens.Shared),
      _missing(std::move(missing)) {
  _view->OnClose.ConnectForever([this] { Close(); });
}

void OfferPopupViewController::Present() {
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  _observers.push_back(caches.PlayerCache->AddCacheObserverCallback([this](auto&) { OnCacheChanged(); }));
  _observers.push_back(caches.ShopCache->AddCacheObserverCallback([this](auto&) { OnCacheChanged(); }));
  UpdateContent();
  _shared.Clients.GetMetagameShopClient().FetchProductsData();
}

void OfferPopupViewController::UpdateContent() {
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  ShopCurrency price, owned;
  price.Gold = _missing.PriceGold;
  price.Gems = _missing.PriceGems;
  owned.Gold = caches.PlayerCache->Gold;
  owned.Gems = caches.PlayerCache->Gems;
  _content = FindOfferContent(price, owned, _shared.Clients.Config->PlayerConfig);
  if (_content.Offered == OfferContent::Way::Exchange)
    _view->SetupExchange(_content.Gems, _content.MissingGold, [this] { ExchangeCurrencyClick(); });
  if (_content.Offered == OfferContent::Way::Packs)
    _view->SetupOffers(*_shared.Data.MetagameItems, *caches.ShopCache,
                       caches.ShopCache->IapOfferForMissingGems(_content.Gems), _content.MissingGold > 0,
                       [this](const ShopProduct& product) { OfferClick(product); });
}

// Called when the store's prices arrive, or when a reload has brought what was missing.
void OfferPopupViewController::OnCacheChanged() {
  if (!_view || _view->Wait().IsWaiting()) return;
  UpdateContent();
  // Wait until all others have been informed of the change.
  if (_content.Offered == OfferContent::Way::None)
    _view->GetWorld().Dispatcher.Dispatch(_lifetime.Bind([this] { Close(); }));
}

void OfferPopupViewController::ExchangeCurrencyClick() {
  if (_view->Wait().IsWaiting()) return;
  _view->Wait().Begin();
  const auto exchanged = [&analytics = _shared.Analytics, content = _content,
                          then = _lifetime.Bind([this] { GoOn(); })]() mutable {
    analytics.HardVariation(-content.Gems);
    analytics.SoftVariation(content.MissingGold);
    then();
  };
  _shared.Clients.GetPlayerClient().ExchangeCurrency(_content.Gems, _content.MissingGold, exchanged,
                                                     WhenFailed());
  if (!_missing.WaitForConfirmation) GoOn();
}

void OfferPopupViewController::OfferClick(const ShopProduct& product) {
  if (_view->Wait().IsWaiting()) return;
  _view->Wait().Begin();
  const auto bought = _lifetime.Bind([this](const auto&, const auto&) { GoOn(); });
  _shared.Clients.GetMetagameShopClient().Purchase("offerPopup:" + _missing.Location, product, bought,
                                                   WhenFailed());
}

CodeCallback OfferPopupViewController::WhenFailed() {
  return WhenPurchaseFails(_shared.Wireframe, _lifetime.Bind([this] { return StopWaiting(); }));
}

bool OfferPopupViewController::StopWaiting() {
  if (!_view) return false;
  _view->Wait().End();
  UpdateContent();
  return true;
}

void OfferPopupViewController::GoOn() {
  if (StopWaiting() && _content.Offered == OfferContent::Way::None) DismissAndDestroy(_missing.Success);
}

void OfferPopupViewController::Close() {
  if (_view && !_view->Wait().IsWaiting()) DismissAndDestroy(_missing.Rejected);
}

}  // namespace Skelder
