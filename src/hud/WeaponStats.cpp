#include "hud/WeaponStats.h"

#include <cmath>
#include <map>

#include "engine/canvas/RectTransform.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {

constexpr Color Muted{1, 1, 1, 0.6f};

// Makes a colour readable on a dark ground.
Color Lightened(Color color) {
  auto part = [](float value) { return 1 - (1 - value) * 0.4f; };
  return {part(color.r), part(color.g), part(color.b), 0.9f};
}

// Shows the part of the bar between the two shares of its length.
void Span(Image& bar, float from, float to) {
  auto* rect = bar.Get<RectTransform>();
  rect->SetAnchors({from, 0}, {to, 1});
  rect->SetSizeDelta({0, 0});
  rect->SetAnchoredPosition({});
}

}  // namespace

void WeaponStatsHeaderView::Bind(Elements& elements) {
  elements.Find("Rarity", _rarityText);
  elements.Find("Weapon", _weaponText);
  elements.Find("Overall", _overallText);
  elements.Find("RarityLine", _rarityLine);
}

void WeaponStatsHeaderView::Setup(Color rarityColor, const std::string& rarity, const std::string& weaponName,
                                  int overallDelta) {
  _rarityText->Value = rarity;
  _weaponText->Value = weaponName;
  _rarityLine->Color = rarityColor.WithAlpha(1);
  _rarityText->Color = Lightened(rarityColor);
  _overallText->Value = (overallDelta < 0 ? "" : "+") + std::to_string(overallDelta);
  _overallText->Color = overallDelta < 0 ? NegativeColor : overallDelta > 0 ? PositiveColor : NeutralColor;
}

void WeaponStatsView::Bind(Elements& elements) {
  elements.Find("Icon", _statsIcon);
  elements.Find("Current", _currentBar);
  elements.Find("Delta", _deltaBar);
  elements.Find("Name", _statName);
}

void WeaponStatsView::Setup(const WeaponStat& stat) {
  static const std::map<NetworkDataType, std::string> names = {
      {NetworkDataType::Damage, "Damage"},      {NetworkDataType::Angle, "Angle"},
      {NetworkDataType::Speed, "Bullet Speed"}, {NetworkDataType::Duration, "Bomb Speed"},
      {NetworkDataType::Range, "Range"},        {NetworkDataType::Radius, "Radius"},
      {NetworkDataType::Cooldown, "Fire Rate"},
  };
  if (auto name = names.find(stat.Type); name != names.end())
    _statName->Value = Localized(GetWorld(), name->second);
  _statsIcon->Sprite = stat.Picture;

  const float max = std::max(stat.Max, 0.0001f);
  float current = stat.Current / max, target = stat.Target / max;
  if (stat.LessIsBetter) {
    target = 1 - target;
    current = stat.Current > 0 ? 1 - current : 0;
  }
  Span(*_currentBar, 0, current);
  const bool differs = stat.TargetOnly || std::abs(target - current) * max >= 0.0001f;
  const Color delta = stat.TargetOnly || target > current ? PositiveDeltaColor : NegativeDeltaColor;
  _deltaBar->SetEnabled(differs);
  _deltaBar->Color = delta;
  Span(*_deltaBar, stat.TargetOnly ? 0 : std::min(current, target),
       stat.TargetOnly ? target : std::max(current, target));
  _statName->Color = differs && !stat.TargetOnly ? Lightened(delta) : Muted;
}

}  // namespace Skelder
