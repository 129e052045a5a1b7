#include "screens/road/TrophyRoadItemLeagueView.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

#include "engine/CodeNeeds.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void TrophyRoadItemLeagueView::Bind(Elements& elements) {
  TrophyRoadItemView::Bind(elements);
  elements.Find("HeaderText", _headerText);
  elements.Find("SubHeaderText", _subHeaderText);
  elements.Find("ItemsText", _itemsText);
  elements.Find("ItemsComingSoon", _itemsComingSoonText);
  elements.Find("ItemsContainer", _itemsContainer);
  elements.Find("ItemsBackground", _itemsBackground);
  elements.Find("Header", _header);
  elements.Find("Base", _base);
  elements.Find("Overlay", _overlay);
  elements.Find("Overlay2", _overlay2);
  elements.Find("Veil", _veil);
  elements.Find("Characters", _character3d);
  elements.Find("CharactersComingSoon", _charComingSoonContainer);
}

void TrophyRoadItemLeagueView::SetupEnvironment(const LeagueTrophyRoadInfo& look) {
  _header->Sprite = look.LeagueTitleSprite;
  _base->Sprite = look.LeaguePlatformSprite;
  const auto overlay = [](Image& image, const std::string& sprite) {
    image.Sprite = sprite;
    image.GetObject().SetActive(!sprite.empty());
  };
  overlay(*_overlay, look.LeaguePlatformOverlaySprite);
  overlay(*_overlay2, look.LeaguePlatformOverlay2Sprite);
  _itemsBackground->Color = look.ItemBackgroundColor;
  _veil->Color = look.BackgroundColor;
  _veil->Color.a = 0.55f;
}

void TrophyRoadItemLeagueView::SetupHeader(int32_t league, Color headerColor, Color subHeaderColor) {
  const auto byte = [](float part) {
    return static_cast<int>(std::lround(std::clamp(part, 0.f, 1.f) * 255));
  };
  std::array<char, 64> number{};
  std::snprintf(number.data(), number.size(), "<color=#%02x%02x%02x>%d</color>", byte(subHeaderColor.r),
                byte(subHeaderColor.g), byte(subHeaderColor.b), league);
  _headerText->Value = Localized(GetWorld(), "league_n", {number.data()});
  _headerText->Color = headerColor;
  _subHeaderText->Color = subHeaderColor;
}

void TrophyRoadItemLeagueView::SetupChars(const std::vector<const CharacterObject*>& characters) {
  _hasChars = !characters.empty();
  _charComingSoonContainer->SetActive(!_hasChars);
  _character3d->GetObject().SetActive(_hasChars);
  if (_hasChars) _character3d->Setup(characters, {.HasSound = false});
}

void TrophyRoadItemLeagueView::SetupItems(const std::vector<Item>& items, Color textColor,
                                          bool showMoreItems) {
  const auto show = [&](Text& text, bool isShown) {
    text.GetObject().SetActive(isShown);
    text.Color = textColor;
  };
  show(*_itemsText, !items.empty());
  show(*_itemsComingSoonText, items.empty() && showMoreItems);
  _itemsBackground->GetObject().SetActive(!items.empty() || showMoreItems);
  constexpr float least = 1100, ofEight = 1700;
  _itemsBackground->Get<RectTransform>()->SetWidth(
      std::max(least, static_cast<float>(items.size()) * ofEight / 8));

  while (_itemCells.size() < items.size())
    _itemCells.push_back(&CreateObject<"ui/EquippedLoadoutItemCell", EquippedLoadoutItemCell>(
        GetWorld().Service<TemplateLibrary>(), _itemsContainer.Get()));
  for (size_t i = 0; i < _itemCells.size(); i++) {
    _itemCells[i]->GetObject().SetActive(i < items.size());
    if (i < items.size()) _itemCells[i]->Setup(items[i].Sprite, items[i].Rarity);
  }
}

// The bar lies behind the platform, and would shine through it if the content were dimmed like a reward.
void TrophyRoadItemLeagueView::SetEnabled(bool isEnabled) {
  _veil->GetObject().SetActive(!isEnabled);
  if (_hasChars) _character3d->SetStoreAnimation(isEnabled);
}

void TrophyRoadItemLeagueView::SetSeen(bool isSeen) {
  _character3d->GetObject().SetActive(isSeen && _hasChars);
}

}  // namespace Skelder
