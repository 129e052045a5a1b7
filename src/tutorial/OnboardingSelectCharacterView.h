/*
 * Declares a card for one character and the screen that holds the cards. A card reports clicks
 * through its signals and doesn't select itself; the code that connects to the signals decides and
 * calls SetSelected.
 */
#pragma once

#include "core/CharactersConfigObject.h"
#include "screens/lobby/Character3dView.h"
#include "ui/Buttons.h"
#include "ui/View.h"

namespace Skelder {

// One of the characters from which a new player can choose.
class OnboardingSelectCharacterElementView final : public BoundComponent {
public:
  void Setup(const CharacterObject& character, const std::string& name, const std::string& type);
  // May be called again with the same value: the character moves only when the state changes.
  void SetSelected(bool isSelected);
  void EnableSelectButton(bool enable) { _selectGlobalButton->SetInteractable(enable); }
  bool IsUnselectedState() const { return _unselectedContainer->IsActive(); }

  // The first is raised by the card and the 3D character, the second by the select button.
  Signal<> OnCharacterClicked, OnSelectButtonClicked;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<SceneObject> _unselectedContainer, _selectedContainer;
  Ref<Text> _characterNameText, _characterTypeText;
  Ref<PrimaryButton> _selectGlobalButton;
  Ref<Button> _card;
  Ref<Character3dView> _character3dView;
};

class OnboardingSelectCharacterView final : public CanvasView {
public:
  // The position in this list matters: the controller gives choice i the initial character i.
  const std::vector<Ref<OnboardingSelectCharacterElementView>>& Choices() const { return _elements; }

protected:
  void Bind(Elements& elements) override { elements.FindAll("Choice", _elements); }

private:
  std::vector<Ref<OnboardingSelectCharacterElementView>> _elements;
};

}  // namespace Skelder
