#include "screens/chests/ChestCellView.h"

namespace Skelder {

void ChestCellView::Bind(Elements& elements) {
  elements.Find("EmptySlot", _panelEmptySlot);
}

void ChestCellView::Bound() {
  GetObject().GetOrAdd<Button>().OnClick.ConnectForever([this] {
    if (const auto click = OnClick) click(*this, _chest);
  });
}

void ChestCellView::Setup(const MetagameChest& chest, const MetagameChestConfig&,
                          const MetagameItemDataMap&) {
  _chest = chest;
}

void ChestCellView::TapToUnlock(bool) {}

}  // namespace Skelder
