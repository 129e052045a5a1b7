#pragma once

#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "engine/canvas/Text.h"
#include "net/NetworkData.h"

// Compares a weapon with the one that it would replace.
namespace Skelder {

// The weapon's name and rarity, and how much better it is.
class WeaponStatsHeaderView final : public BoundComponent {
public:
  bool ShowHud = true;  // false keeps it hidden
  void Setup(Color rarityColor, const std::string& rarity, const std::string& weaponName, int overallDelta);
  void SetVisible(bool visible) { GetObject().SetActive(visible && ShowHud); }

  Color PositiveColor, NegativeColor, NeutralColor;
  static constexpr auto Fields = FieldList(Field("PositiveColor", &WeaponStatsHeaderView::PositiveColor),
                                           Field("NegativeColor", &WeaponStatsHeaderView::NegativeColor),
                                           Field("NeutralColor", &WeaponStatsHeaderView::NeutralColor),
                                           Field("ShowHud", &WeaponStatsHeaderView::ShowHud));

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Text> _rarityText, _weaponText, _overallText;
  Ref<Image> _rarityLine;
};

struct WeaponStat {
  NetworkDataType Type{};
  std::string Picture;
  float Max = 1, Current = 0, Target = 0;
  bool LessIsBetter = false;
  bool TargetOnly = false;  // there is no weapon to compare it with
};

// One attribute as a bar, with the difference in another colour.
class WeaponStatsView final : public BoundComponent {
public:
  void Setup(const WeaponStat& stat);
  void SetVisible(bool visible) { GetObject().SetActive(visible); }

  Color PositiveDeltaColor, NegativeDeltaColor;
  static constexpr auto Fields = FieldList(Field("PositiveDeltaColor", &WeaponStatsView::PositiveDeltaColor),
                                           Field("NegativeDeltaColor", &WeaponStatsView::NegativeDeltaColor));

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _statsIcon, _currentBar, _deltaBar;
  Ref<Text> _statName;
};

}  // namespace Skelder
