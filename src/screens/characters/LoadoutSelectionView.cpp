/*
 * Shows a character's items in three grids and reports clicks on the background and the close
 * button. The owner fills the cells of the grids and then calls HideEmptyGrids. To present one
 * item, SnapTo scrolls its cell to the top of the window and centres the overlay on it, while
 * SetScrollEnabled decides whether the list scrolls or the overlay shows.
 */
#include "screens/characters/LoadoutSelectionView.h"

#include "ui/LocalizedText.h"

namespace Skelder {

void LoadoutItemDescriptor::Bind(Elements& elements) {
  elements.Find("ItemName", _nameLabel);
  elements.Find("ItemDescription", _descriptionLabel);
}

void LoadoutItemDescriptor::Setup(const std::string& name, const std::string& description) {
  _nameLabel->Value = name;
  _descriptionLabel->Value = description;
}

void LoadoutSelectionView::Bind(Elements& elements) {
  elements.Find("CharIcon", _charIcon);
  elements.Find("ItemsLabel", _itemsLabel);
  elements.Find("ItemCount", _itemCountLabel);
  elements.Find("Scroll", _scrollRect);
  elements.Find("Overlay", _overlay);
  elements.Find("Close", _closeButton);
  elements.Find("LabelCollected", Collected.Label);
  elements.Find("GridCollected", Collected.Cells);
  elements.Find("LabelCantEquip", CantEquip.Label);
  elements.Find("GridCantEquip", CantEquip.Cells);
  elements.Find("LabelNotFound", NotFound.Label);
  elements.Find("GridNotFound", NotFound.Cells);
  elements.FindAll("Descriptor", _itemDescriptors);
  elements.FindAll("Background", _bgInputListeners);
}

void LoadoutSelectionView::Bound() {
  for (const auto& listener : _bgInputListeners)
    listener->ClickCallback = [this] {
      // Checked at the click, so the owner can set or clear the callback at any time after
      // binding.
      if (BackgroundClicked) BackgroundClicked();
    };
  _closeButton->OnClick.ConnectForever([this] {
    if (Closed) Closed();
  });
}

void LoadoutSelectionView::Setup(int32_t amountItemsOwned, int32_t totalItems) {
  _itemCountLabel->Value = std::to_string(amountItemsOwned) + "/" + std::to_string(totalItems);
}

void LoadoutSelectionView::Show(const std::string& charNameKey, const std::string& charIcon) {
  // The name is translated first, because it is inserted into another translated text.
  _itemsLabel->Value = Localized(GetWorld(), "chars_items", {Localized(GetWorld(), charNameKey)});
  _charIcon->Sprite = charIcon;
  GetObject().SetActive(true);
}

// Looks at the children that exist now, so it has to run again after cells are added or removed.
void LoadoutSelectionView::HideEmptyGrids() {
  for (const Grid* grid : {&Collected, &CantEquip, &NotFound}) {
    const bool hasCells = !grid->Cells->GetObject().Children().empty();
    grid->Label->SetActive(hasCells);
    grid->Cells->GetObject().SetActive(hasCells);
  }
}

void LoadoutSelectionView::SetScrollEnabled(bool isEnabled) {
  _scrollRect->Vertical = isEnabled;
  // The overlay is visible exactly while scrolling is off.
  _overlay->GetObject().SetActive(!isEnabled);
}

void LoadoutSelectionView::SnapTo(RectTransform& cell) {
  Canvas& canvas = *GetObject().GetInParents<Canvas>();
  // Cells that were just added or shown have no valid position before a layout, and the
  // measurement below relies on it.
  canvas.LayOut();
  constexpr float fromTop = 10;  // leaves room for the item's popup below it
  const RectTransform& window = *_scrollRect->Get<RectTransform>();
  const float top = window.GetObject().ToLocal(cell.At({0.5f, 1})).y;
  RectTransform& content = *_scrollRect->Content;
  // Moves the content by what the cell's top lacks. With the window's top at 300 and the cell's at
  // 120, it moves up by 170, and the cell's top ends at 290.
  content.SetAnchoredPosition(content.AnchoredPosition() + Vec2{0, window.Rect().Top() - fromTop - top});
  // The content has moved, so the cell must be laid out again before its middle is measured.
  canvas.LayOut();
  const Vec3 middle = window.GetObject().ToLocal(cell.At({0.5f, 0.5f}));
  // The overlay's centre is an offset from the middle of the window, not from its origin.
  _overlay->Center = Vec2{middle.x, middle.y} - window.Rect().Center();
}

}  // namespace Skelder
