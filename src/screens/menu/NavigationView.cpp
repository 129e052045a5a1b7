#include "screens/menu/NavigationView.h"

#include "ui/LocalizedText.h"

namespace Skelder {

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

void NavigationView::Bind(Elements& elements) {
  elements.Find("HomeButton", _buttons[0]);
  elements.Find("SelectCharButton", _buttons[1]);
  elements.Find("FriendsButton", _buttons[2]);
  elements.Find("ShopButton", _buttons[3]);
  elements.FindAll("Divider", _dividers);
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
