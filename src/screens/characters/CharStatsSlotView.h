#pragma once

#include "engine/Tween.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// A number of a character, such as health, speed or the damage of a weapon. A weapon's slot can be tapped.
class CharStatsSlotView final : public BoundComponent {
public:
  void Setup(const std::string& statName, int32_t value);
  // For weapons. Some pictures are drawn smaller.
  void SetIcon(const std::string& sprite, float scale);
  // Shows how much the number will increase. Ends with the next Setup.
  void PreviewUpgrade(int32_t increase, double delay);

  Signal<> SlotClicked;
  RectTransform& TooltipAttachPoint() const {
    return _tooltipAttachPoint ? *_tooltipAttachPoint : *Get<RectTransform>();
  }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void SetBackgroundColor(Color color);

  std::vector<Ref<Image>> _backgrounds;
  Ref<Image> _icon;
  Ref<Text> _name, _value, _valueUpgrade;
  Ref<SceneObject> _valueUpgradePanel;
  Ref<RectTransform> _tooltipAttachPoint;
  Color _bgDefault, _bgUpgrade;
  Tween _upgradeTween;

public:
  static constexpr auto Fields = FieldList(Field("Default", &CharStatsSlotView::_bgDefault),
                                           Field("Upgrade", &CharStatsSlotView::_bgUpgrade));
};

// A character's special or passive skill.
class CharSkillSlotView final : public BoundComponent {
public:
  void Setup(const std::string& icon, const std::string& typeName, const std::string& skillName);

  Signal<> SlotClicked;
  RectTransform& TooltipAttachPoint() const {
    return _tooltipAttachPoint ? *_tooltipAttachPoint : *Get<RectTransform>();
  }

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<Image> _icon;
  Ref<Text> _typeLabel, _specialName;
  Ref<RectTransform> _tooltipAttachPoint;
};

}  // namespace Skelder
