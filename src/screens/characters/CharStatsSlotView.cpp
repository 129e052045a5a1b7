#include "screens/characters/CharStatsSlotView.h"

#include "engine/CodeNeeds.h"

namespace Skelder {

const Needs<CharStatsSlotView, RectTransform> statNeeds;
const Needs<CharSkillSlotView, RectTransform> skillNeeds;

void CharStatsSlotView::Bind(Elements& elements) {
  elements.FindAll("Background", _backgrounds);
  elements.FindIfAny("Icon", _icon);
  elements.Find("StatName", _name);
  elements.Find("Value", _value);
  elements.Find("ValueUpgrade", _valueUpgradePanel);
  elements.Find("ValueUpgradeLabel", _valueUpgrade);
  elements.FindIfAny("TooltipAttachPoint", _tooltipAttachPoint);
}

void CharStatsSlotView::Bound() {
  if (auto* button = Get<Button>()) button->OnClick.ConnectForever([this] { SlotClicked(); });
}

void CharStatsSlotView::Setup(const std::string& statName, int32_t value) {
  _upgradeTween.Kill();
  GetObject().SetLocalScale({1, 1, 1});
  _name->Value = statName;
  _value->Value = std::to_string(value);
  _valueUpgradePanel->SetActive(false);
  SetBackgroundColor(_bgDefault);
}

void CharStatsSlotView::SetIcon(const std::string& sprite, float scale) {
  if (!_icon) return;
  _icon->Sprite = sprite;
  _icon->GetObject().SetLocalScale({scale, scale, scale});
}

void CharStatsSlotView::PreviewUpgrade(int32_t increase, double delay) {
  Get<RectTransform>()->CenterPivot();
  _upgradeTween = PunchScale(GetObject(), {-0.1f, -0.1f, -0.1f}, 0.12, 10, 1);
  _upgradeTween.SetEase(Ease::InOutElastic).SetDelay(delay);
  _valueUpgradePanel->SetActive(true);
  _valueUpgrade->Value = "+" + std::to_string(increase);
  SetBackgroundColor(_bgUpgrade);
}

void CharStatsSlotView::SetBackgroundColor(Color color) {
  for (const auto& background : _backgrounds) background->Color = color;
}

void CharSkillSlotView::Bind(Elements& elements) {
  elements.Find("Icon", _icon);
  elements.Find("TypeLabel", _typeLabel);
  elements.Find("SpecialName", _specialName);
  elements.FindIfAny("TooltipAttachPoint", _tooltipAttachPoint);
}

void CharSkillSlotView::Bound() {
  if (auto* button = Get<Button>()) button->OnClick.ConnectForever([this] { SlotClicked(); });
}

void CharSkillSlotView::Setup(const std::string& icon, const std::string& typeName,
                              const std::string& skillName) {
  _icon->Sprite = icon;
  _typeLabel->Value = typeName;
  _specialName->Value = skillName;
}

}  // namespace Skelder
