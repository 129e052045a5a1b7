#include "screens/shop/ShopView.h"

#include <algorithm>

#include "ui/LocalizedText.h"

namespace Skelder {

void ShopCardView::Bind(Elements& elements) {
  elements.Find("Title", _title);
  elements.Find("Subtitle", _subtitle);
  elements.Find("Grid", _gridContent);
}

void ShopCardView::Setup(const std::string& titleId) {
  _title->Value = LocalizedIfKnown(GetWorld(), titleId);
  _subtitle->Value = LocalizedIfKnown(GetWorld(), titleId + "_subtitle");
  _subtitle->GetObject().SetActive(!_subtitle->Value.empty());
}

void ShopView::Bind(Elements& elements) {
  MenuView::Bind(elements);
  elements.Find("ShopOffer", _offer);
  elements.Find("Sections", _cellCollection);
  elements.Find("Scroll", _scroll);
  elements.Find("WaitOverlay", _wait);
}

void ShopView::Bound() {
  _scroll->OnChanged.ConnectForever([this](Vec2 position) { OnScrollChanged(position); });
  OnScrollChanged({0, 1});
}

void ShopView::OnScrollChanged(Vec2 position) {
  constexpr float fadesFrom = 0.95f;
  const float scrolled = std::clamp((1 - position.y) / (1 - fadesFrom), 0.f, 1.f);
  Status().FadeWalletShadows(scrolled);
  Status().FadeLeaguePanel(1 - scrolled);
}

}  // namespace Skelder
