#pragma once

#include <functional>
#include <vector>

#include "engine/canvas/Elements.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/Text.h"
#include "screens/lobby/LeagueBadgeView.h"
#include "screens/road/TrophyRoadPlan.h"

namespace Skelder {

// "objects/ui/TrophyRoadProgressBar.json": the bar from one step of the trophy road to the next. Shows the
// mark and the trophies of the next step, the player's trophies, and friends who are between the steps.
class TrophyRoadProgressBarView final : public BoundComponent, public IPointerClick {
public:
  struct Colors {
    Color Bar, Shadow;
  };
  struct Friend {
    float Share = 0;  // as a share of the way up
    std::function<void()> OnTap;
  };
  struct Setting {
    int32_t Trophies = 0, PlayerTrophies = 0;  // Trophies are those of the next step.
    RoadStretch Stretch;
    Colors Here, Next;  // if the next step is in another league, the upper end has the colours of that league
    std::vector<Friend> Friends;
  };
  void Setup(Setting setting);
  void SetActive(bool active);
  // Draws the balloon with the player's trophies above everything else in the entry.
  void RaiseBalloon(SceneObject& entry) { _ballonTrophies->GetObject().SetParent(&entry, false); }

  // The ends of the bar, relative to its entry.
  Vec3 GetTopPosition() const { return Get<RectTransform>()->LocalPosition() + At(1); }
  Vec3 GetBottomPosition() const { return Get<RectTransform>()->LocalPosition() + At(0); }

  // Selects the friend who is nearest to the finger.
  void OnPointerClick(const PointerEvent& event) override;

protected:
  void Bind(Elements& elements) override;

private:
  Vec3 At(float share) const;
  void PlaceBars();
  void PlaceMark();
  void PlaceBalloon();
  void PlaceFriends();

  Setting _setting;

  Ref<RectTransform> _maskBackground, _maskBackgroundOverlay, _maskAchieved, _maskMaxAchieved;
  Ref<Image> _barAchieved, _barMaxAchieved, _barBackground, _barShadow, _barBackgroundOverlay,
      _barShadowOverlay;
  Ref<RectTransform> _border;  // the mark of the next step
  Ref<SceneObject> _borderSquare, _borderCircle;
  Ref<Image> _borderSquareColor, _borderSquareInner, _borderCircleColor;
  Ref<Text> _trophiesText, _ballonTrophiesText;
  Ref<RectTransform> _ballonTrophies, _ballonBubble;
  Ref<RectTransform> _ballonTailBelow, _ballonTailAbove;
  Ref<SceneObject> _touchArea;
  std::vector<Ref<Image>> _dividers;  // one for each friend

  // Set by the template.
  float _barWidth = 58;
  Color _colorAchieved, _colorMaxAchieved;
  Vec2 _shadowDistance{0, -14};

public:
  static constexpr auto Fields =
      FieldList(Field("BarWidth", &TrophyRoadProgressBarView::_barWidth),
                Field("ColorAchieved", &TrophyRoadProgressBarView::_colorAchieved),
                Field("ColorMaxAchieved", &TrophyRoadProgressBarView::_colorMaxAchieved),
                Field("ShadowDistance", &TrophyRoadProgressBarView::_shadowDistance));
};

// "objects/ui/TrophyRoadLeagueBadge.json": marks the beginning of a league.
class TrophyRoadLeagueBadgeView final : public BoundComponent {
public:
  void Setup(int32_t league, int32_t trophies, const std::string& sprite, Vec3 position);
  void SetActive(bool active) { GetObject().SetActive(active); }

protected:
  void Bind(Elements& elements) override;

private:
  Ref<LeagueBadgeView> _badgeView;
  Ref<Text> _trophiesText;
};

}  // namespace Skelder
