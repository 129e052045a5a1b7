#include "screens/menu/NavigationView.h"

#include "engine/CodeNeeds.h"
#include "ui/LocalizedText.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

const Needs<NavigationButtonView, RectTransform, Button> needs;

void NavigationButtonView::Bind(Elements& elements) {
  _button = Get<Skelder::Button>();
  elements.Find("DefaultView", _looks[0]);
  elements.Find("SelectedView", _looks[1]);
  elements.Find("DisableView", _looks[2]);
  elements.FindAll("Icon", _icons);
  elements.FindAll("Label", _labels);
}

void NavigationButtonView::Bound() {
  for (const auto& icon : _icons) icon->Sprite = _icon;
  for (const auto& label : _labels) label->GetObject().GetOrAdd<LocalizedText>().Show(_text);
  SetType(NavigationButtonType::Default);
}

void NavigationButtonView::SetType(NavigationButtonType type) {
  for (size_t look = 0; look < _looks.size(); look++)
    _looks[look]->SetActive(look == static_cast<size_t>(type));
}

void NavigationButtonView::SetReach(float reach) {
  const auto& bar = *Get<RectTransform>();
  auto& tab = *_looks[static_cast<size_t>(NavigationButtonType::Selected)]->Get<RectTransform>();
  tab.SetWidth(bar.Size().x + tab.AnchoredPosition().x + reach);
}

void NavigationView::Bind(Elements& elements) {
  elements.Find("Beyond", _beyond);
  elements.Find("HomeButton", _buttons[0]);
  elements.Find("SelectCharButton", _buttons[1]);
  elements.Find("FriendsButton", _buttons[2]);
  elements.Find("ShopButton", _buttons[3]);
  elements.FindAll("Divider", _dividers);
}

// The size of a window can change at any time.
void NavigationView::OnFrame() {
  // On a much wider monitor, the bar would fill a quarter of the screen.
  constexpr float widest = 200;
  const bool reachesSide = ScreenSettings::Of(GetWorld()).SideInset() < widest;
  _beyond->SetActive(reachesSide);
  for (const auto& button : _buttons) button->SetReach(reachesSide ? 500 : 30);
}

void NavigationView::SetMarker(MetagameTutorialStepType step, std::optional<Tab> current) {
  const auto look = [](bool isOpen) {
    return isOpen ? NavigationButtonType::Default : NavigationButtonType::Disabled;
  };
  const bool isComplete = step == MetagameTutorialStepType::Complete;
  Button(Tab::Home).SetType(NavigationButtonType::Default);
  Button(Tab::Characters).SetType(look(step > MetagameTutorialStepType::MatchBot1));
  Button(Tab::Friends).SetType(look(isComplete));
  Button(Tab::Shop).SetType(look(isComplete));
  if (current) Button(*current).SetType(NavigationButtonType::Selected);
  for (size_t i = 0; i < _dividers.size(); i++) {
    const bool touchesCurrent =
        current && (static_cast<size_t>(*current) == i || static_cast<size_t>(*current) == i + 1);
    _dividers[i]->SetActive(!touchesCurrent);
  }
}

}  // namespace Skelder
