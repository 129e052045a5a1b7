#pragma once

#include "screens/characters/CharStatAttributeCell.h"

namespace Skelder {

// "objects/ui/CharSkillTooltip.json": explains a skill, with the numbers of a special.
class CharSkillTooltipView final : public BoundComponent {
public:
  struct Attribute {
    std::string Sprite, Name, Value;
    SkillAttributeUnit Unit = SkillAttributeUnit::None;
  };
  // Shows it at this point, with as many attributes as it has rows.
  void Show(const RectTransform& attachPoint, const std::string& description,
            const std::vector<Attribute>& attributes);
  void Hide() { GetObject().SetActive(false); }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _descriptionLabel;
  std::vector<Ref<CharStatAttributeCell>> _attributeViews;
};

}  // namespace Skelder
