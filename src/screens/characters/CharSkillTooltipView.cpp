#include "screens/characters/CharSkillTooltipView.h"

namespace Skelder {

void CharSkillTooltipView::Bind(Elements& elements) {
  elements.Find("Description", _descriptionLabel);
  elements.FindAll("Attribute", _attributeViews);
}

void CharSkillTooltipView::Show(const RectTransform& attachPoint, const std::string& description,
                                const std::vector<Attribute>& attributes) {
  _descriptionLabel->Value = description;
  for (size_t i = 0; i < _attributeViews.size(); i++) {
    CharStatAttributeCell& row = *_attributeViews[i];
    row.GetObject().SetActive(i < attributes.size());
    if (i >= attributes.size()) continue;
    row.Setup(attributes[i].Sprite, attributes[i].Name);
    row.SetupValue(attributes[i].Value, attributes[i].Unit);
    row.SetBackgroundFlip(i % 2 == 1);
  }
  GetObject().SetActive(true);
  GetObject().SetPosition(attachPoint.Position());
}

}  // namespace Skelder
