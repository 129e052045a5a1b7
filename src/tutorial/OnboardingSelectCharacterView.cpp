/*
 * Connects the parts of one character card and switches it between its selected and unselected
 * looks. Clicks on the card and presses on the 3D character raise the same signal, while the
 * button has its own. The selection isn't stored in a field: the active state of the unselected
 * container is the record that SetSelected compares with.
 */
#include "tutorial/OnboardingSelectCharacterView.h"

namespace Skelder {

void OnboardingSelectCharacterElementView::Bind(Elements& elements) {
  elements.Find("Unselected", _unselectedContainer);
  elements.Find("Selected", _selectedContainer);
  elements.Find("CharacterName", _characterNameText);
  elements.Find("CharacterType", _characterTypeText);
  elements.Find("SelectButton", _selectGlobalButton);
  elements.Find("Card", _card);
  elements.Find("Character", _character3dView);
}

void OnboardingSelectCharacterElementView::Bound() {
  _selectedContainer->SetActive(false);
  _selectGlobalButton->OnClick().ConnectForever([this] { OnSelectButtonClicked(); });
  _card->OnClick.ConnectForever([this] { OnCharacterClicked(); });
  _character3dView->OnPointerDownCallback = [this] { OnCharacterClicked(); };
}

void OnboardingSelectCharacterElementView::Setup(const CharacterObject& character, const std::string& name,
                                                 const std::string& type) {
  _character3dView->Setup(character, {.HasSound = false});
  _character3dView->ScaleShadow(0.75f);
  _characterNameText->Value = name;
  _characterTypeText->Value = type;
}

// The animals that aren't selected become darker.
void OnboardingSelectCharacterElementView::SetSelected(bool isSelected) {
  constexpr float stepForward = 23;
  constexpr Color shade{0.6f, 0.6f, 0.6f, 1};
  // True only if the state changes. The position is moved relative to where it is, so without this
  // check a second SetSelected(true) would move the character from 23 to 46. The check must come
  // before the SetActive calls below, which change what IsUnselectedState returns.
  if (isSelected == IsUnselectedState()) {
    auto& rect = *_character3dView->Get<RectTransform>();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Vec2{0, isSelected ? stepForward : -stepForward});
  }
  _selectedContainer->SetActive(isSelected);
  _unselectedContainer->SetActive(!isSelected);
  _character3dView->CharTexture().Color = isSelected ? Color{} : shade;
}

}  // namespace Skelder
