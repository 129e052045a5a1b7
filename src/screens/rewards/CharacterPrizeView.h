#pragma once

#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// "objects/ui/CharacterPrizeView.json": cards for a character that the player can win.
class CharacterPrizeView final : public BoundComponent {
public:
  void Setup(const std::string& characterSprite, int32_t amount) {
    GetObject().SetActive(true);
    _imageCharacter->Sprite = characterSprite;
    _labelAmount->Value = "x " + std::to_string(amount);
  }
  void Hide() { GetObject().SetActive(false); }

protected:
  void Bind(Elements& elements) override {
    elements.Find("Character", _imageCharacter);
    elements.Find("Amount", _labelAmount);
  }

private:
  Ref<Image> _imageCharacter;
  Ref<Text> _labelAmount;
};

}  // namespace Skelder
