#pragma once

#include "engine/Names.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"
#include "skills/SkillObject.h"

namespace Skelder {

// A line of a tooltip: a picture, a name and a value.
class CharStatAttributeCell final : public BoundComponent {
public:
  void Setup(const std::string& sprite, const std::string& name);
  // The unit is written after the value, in a smaller font if it is a letter.
  void SetupValue(const std::string& value, SkillAttributeUnit unit = SkillAttributeUnit::None);
  void SetBackgroundFlip(bool isFlipped);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  // Set by templates in which the line always has the same picture and name.
  PictureName _sprite;
  TextKey _textKey;
  Ref<Image> _icon;
  Ref<Text> _attributeNameLabel, _attributeValueLabel;
  Ref<SceneObject> _backgroundPanel;

public:
  static constexpr auto Fields = FieldList(Field("Sprite", &CharStatAttributeCell::_sprite),
                                           Field("TextKey", &CharStatAttributeCell::_textKey));
};

}  // namespace Skelder
