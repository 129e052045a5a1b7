#include "screens/characters/CharStatAttributeCell.h"

#include <cmath>

#include "ui/LocalizedText.h"

namespace Skelder {

void CharStatAttributeCell::Bind(Elements& elements) {
  elements.Find("Icon", _icon);
  elements.Find("AttributeName", _attributeNameLabel);
  elements.Find("AttributeValue", _attributeValueLabel);
  elements.Find("BackgroundPanel", _backgroundPanel);
}

void CharStatAttributeCell::Bound() {
  if (!_textKey.empty()) Setup(_sprite, Localized(GetWorld(), _textKey));
}

void CharStatAttributeCell::Setup(const std::string& sprite, const std::string& name) {
  _icon->Sprite = sprite;
  _icon->GetObject().SetActive(!sprite.empty());
  _attributeNameLabel->Value = name;
}

void CharStatAttributeCell::SetupValue(const std::string& value, SkillAttributeUnit unit) {
  constexpr float small = 0.75f;
  auto [letters, isSmall] = SkillAttributeUnitExtension::UnitToString(unit);
  if (isSmall) {
    const int size = static_cast<int>(std::ceil(_attributeValueLabel->Size * small));
    letters = "<size=" + std::to_string(size) + ">" + letters + "</size>";
  }
  _attributeValueLabel->Value = value + letters;
}

void CharStatAttributeCell::SetBackgroundFlip(bool isFlipped) {
  Vec3 scale = _backgroundPanel->LocalScale();
  scale.y = isFlipped ? -std::abs(scale.y) : std::abs(scale.y);
  _backgroundPanel->SetLocalScale(scale);
}

}  // namespace Skelder
