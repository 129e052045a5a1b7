#pragma once

#include "engine/canvas/Controls.h"
#include "screens/menu/MenuViewController.h"
#include "screens/shop/ShopOfferView.h"
#include "ui/WaitOverlay.h"

namespace Skelder {

// "objects/ui/ShopCardView.json": a section with its products in a grid.
class ShopCardView final : public CellView {
public:
  void Setup(const std::string& titleId);
  SceneObject& GridContent() const { return *_gridContent; }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _title, _subtitle;
  Ref<SceneObject> _gridContent;
};

// "objects/ui/ShopView.json"
class ShopView final : public MenuView {
public:
  ShopOfferView& Offer() const { return *_offer; }
  CellGrid& CellCollection() const { return *_cellCollection; }
  WaitOverlay& Wait() const { return *_wait; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  // When something has scrolled under the status bar, shows the shadow below the wallet, and hides the
  // league's badge, which would cover the headings.
  void OnScrollChanged(Vec2 position);

  Ref<ShopOfferView> _offer;
  Ref<CellGrid> _cellCollection;
  Ref<ScrollView> _scroll;
  Ref<WaitOverlay> _wait;
};

}  // namespace Skelder
