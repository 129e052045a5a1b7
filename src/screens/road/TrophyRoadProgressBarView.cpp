/*
 * Draws a slanted piece of the bar up to the next stop, with its mark, the player's balloon and
 * the friends on the way. Setup stores the setting, and the Place methods then turn its shares
 * into positions through At, so everything on the bar lies on the same line. Taps go the opposite
 * way: OnPointerClick compares the height of the finger with the heights of the friends and calls
 * the nearest one's OnTap.
 */
#include "screens/road/TrophyRoadProgressBarView.h"

#include <algorithm>
#include <cmath>

#include "engine/CodeNeeds.h"
#include "engine/World.h"
#include "engine/canvas/Canvas.h"

namespace Skelder {

void TrophyRoadProgressBarView::Bind(Elements& elements) {
  elements.Find("MaskBackground", _maskBackground);
  elements.Find("MaskBackgroundOverlay", _maskBackgroundOverlay);
  elements.Find("MaskAchieved", _maskAchieved);
  elements.Find("MaskMaxAchieved", _maskMaxAchieved);
  elements.Find("BarAchieved", _barAchieved);
  elements.Find("BarMaxAchieved", _barMaxAchieved);
  elements.Find("BarBackground", _barBackground);
  elements.Find("BarShadow", _barShadow);
  elements.Find("BarBackgroundOverlay", _barBackgroundOverlay);
  elements.Find("BarShadowOverlay", _barShadowOverlay);
  elements.Find("Border", _border);
  elements.Find("BorderSquare", _borderSquare);
  elements.Find("BorderCircle", _borderCircle);
  elements.Find("SquareColor", _borderSquareColor);
  elements.Find("SquareInner", _borderSquareInner);
  elements.Find("CircleColor", _borderCircleColor);
  elements.Find("TrophiesText", _trophiesText);
  elements.Find("Balloon", _ballonTrophies);
  elements.Find("Bubble", _ballonBubble);
  elements.Find("BalloonTrophies", _ballonTrophiesText);
  elements.Find("TailBelow", _ballonTailBelow);
  elements.Find("TailAbove", _ballonTailAbove);
  elements.Find("TouchArea", _touchArea);
}

// Measures x from the middle of the bar and y from its lower end. With a width of 1000, a height
// of 400 and ends at 0.35 and 0.65, share 0 is at {-150, 0} and share 0.5 at {0, 200}.
Vec3 TrophyRoadProgressBarView::At(float share) const {
  const RoadStretch& stretch = _setting.Stretch;
  const float across = Lerp(stretch.Bottom, stretch.Top, share) - 0.5f;
  return {across * Get<RectTransform>()->Size().x, share * stretch.Height, 0};
}

void TrophyRoadProgressBarView::Setup(Setting setting) {
  // Has to come first, because At and the Place methods read the stored setting. PlaceFriends also
  // needs PlaceBars before it, as it copies the rotation of a bar.
  _setting = std::move(setting);
  Get<RectTransform>()->SetHeight(_setting.Stretch.Height);
  PlaceBars();
  PlaceMark();
  PlaceBalloon();
  PlaceFriends();
}

// Each colour is a bar that is too long at both ends. A mask shows the part that has been reached.
void TrophyRoadProgressBarView::PlaceBars() {
  const RoadStretch& stretch = _setting.Stretch;
  const float height = stretch.Height;
  // The two backgrounds share the height: with 420 units, 120 of them in the next league, the
  // lower mask gets 300 and the upper one 120.
  _maskBackground->SetHeight((1 - stretch.ShareInNextLeague) * height);
  _maskBackgroundOverlay->SetHeight(stretch.ShareInNextLeague * height);
  _maskAchieved->SetHeight(stretch.Achieved * height);
  _maskMaxAchieved->SetHeight(stretch.BestEver * height);

  const Vec3 bottom = At(0), top = At(1), way = top - bottom;
  // The angle is measured from straight up, and a turn to the right is negative. A way of {300,
  // 400} gives about -37 degrees.
  const Quat turn = Quat::Euler({0, 0, std::atan2(-way.x, way.y) / DegToRad});
  const auto place = [&](Image& bar, Color color, Vec3 position) {
    bar.Color = color;
    auto& rect = *bar.Get<RectTransform>();
    rect.SetSize({_barWidth, 3 * height});
    rect.SetLocalPosition(position);
    bar.GetObject().SetLocalRotation(turn);
  };
  const Vec3 shadow{_shadowDistance.x, _shadowDistance.y, 0};
  place(*_barAchieved, _colorAchieved, bottom);
  place(*_barMaxAchieved, _colorMaxAchieved, bottom);
  place(*_barBackground, _setting.Here.Bar, bottom);
  place(*_barShadow, _setting.Here.Shadow, bottom + shadow);
  // The mask hangs from the top.
  const Vec3 hanging{top.x, 0, 0};
  place(*_barBackgroundOverlay, _setting.Next.Bar, hanging);
  place(*_barShadowOverlay, _setting.Next.Shadow, hanging + shadow);
}

void TrophyRoadProgressBarView::PlaceMark() {
  const RoadStretch& stretch = _setting.Stretch;
  const bool isInNextLeague = stretch.ShareInNextLeague > 0;
  // The mark is at the upper end, so it takes the next league's colour as soon as any of the bar
  // is in that league.
  const auto& colors = isInNextLeague ? _setting.Next : _setting.Here;
  // The shares are limited to 1, so they get there only when the next stop's trophies are reached.
  const bool isReached = stretch.Achieved >= 1, wasReached = stretch.BestEver >= 1;
  const Color color = isReached ? _colorAchieved : wasReached ? _colorMaxAchieved : colors.Bar;
  _borderSquareColor->Color = _borderCircleColor->Color = color;
  _borderSquareInner->Color = isReached || wasReached ? Color{} : Color{1, 1, 1, 0.55f};
  _borderSquare->SetActive(!stretch.EndsAtLeague);
  _borderCircle->SetActive(stretch.EndsAtLeague);
  _border->SetLocalPosition(At(1));
  // At a league, the badge has a text for the trophies, so the mark leaves its own out.
  _trophiesText->GetObject().SetActive(!stretch.EndsAtLeague);
  _trophiesText->Value = std::to_string(_setting.Trophies);
}

// The balloon points at the player's place from above. If it would cover the trophies of the next step, it is
// below, and keeps away from that step's rewards. It also keeps away from a league's badge.
void TrophyRoadProgressBarView::PlaceBalloon() {
  const RoadStretch& stretch = _setting.Stretch;
  _ballonTrophies->GetObject().SetActive(stretch.HasPlayer);
  if (!stretch.HasPlayer) return;
  constexpr float away = 98, balloon = 160, tail = 36, mirroredTail = 138, badge = 100;
  // The balloon needs its own 160 units plus those taken at the top, 200 for a step and 310 for a
  // league. With 210 units left, it is above the player before a step, but below before a league.
  const float takenAtTop = stretch.EndsAtLeague ? 150 : 40, toTop = (1 - stretch.Achieved) * stretch.Height;
  const bool isAbove = toTop >= balloon + takenAtTop;
  const float aside = stretch.EndsAtLeague && toTop < badge ? 170 : 50;
  // Above the player, the balloon stays on the right. Below, it goes to the side opposite the
  // upper end of the bar.
  const bool isOnTheLeft = !isAbove && stretch.Top > 0.5f;
  const float side = isOnTheLeft ? -1 : 1;
  // RaiseBalloon made the balloon a child of the entry, so the bar's own position has to be added
  // to the place on the bar.
  _ballonTrophies->SetLocalPosition(Get<RectTransform>()->LocalPosition() + At(stretch.Achieved) +
                                    Vec3{side * aside, 0, 0});
  _ballonBubble->SetLocalPosition({side * 60, isAbove ? away : -away, 0});
  _ballonTailBelow->GetObject().SetActive(isAbove);
  _ballonTailAbove->GetObject().SetActive(!isAbove);
  _ballonTailAbove->SetAnchoredPosition(
      {isOnTheLeft ? mirroredTail : tail, _ballonTailAbove->AnchoredPosition().y});
  _ballonTrophiesText->Value = std::to_string(_setting.PlayerTrophies);
}

void TrophyRoadProgressBarView::SetActive(bool active) {
  GetObject().SetActive(active);
  // The balloon is no longer a child of the bar and would stay visible without it. Turning the bar
  // on doesn't bring the balloon back; that is left to Setup.
  if (!active) _ballonTrophies->GetObject().SetActive(false);
}

void TrophyRoadProgressBarView::PlaceFriends() {
  const auto& friends = _setting.Friends;
  _touchArea->SetActive(!friends.empty());
  // Keeps one divider for each friend, so that both lists can share an index below. Each surplus
  // object is destroyed while the list still refers to it, then its entry is removed.
  for (; _dividers.size() > friends.size(); _dividers.pop_back())
    GetWorld().Destroy(&_dividers.back()->GetObject());
  while (_dividers.size() < friends.size()) {
    auto& made = CreateObject<"ui/TrophyRoadFriend", Image>(GetWorld().Service<TemplateLibrary>(),
                                                            _touchArea->Parent());
    made.GetObject().SetSiblingIndex(_touchArea->SiblingIndex());  // draw it below the marks of the steps
    _dividers.push_back(&made);
  }
  for (size_t i = 0; i < friends.size(); i++) {
    _dividers[i]->Get<RectTransform>()->SetLocalPosition(At(friends[i].Share));
    _dividers[i]->GetObject().SetLocalRotation(_barAchieved->GetObject().LocalRotation());
  }
}

void TrophyRoadProgressBarView::OnPointerClick(const PointerEvent& event) {
  // Without friends there is no nearest one, and the result of min_element could not be read.
  if (_setting.Friends.empty()) return;
  const auto& camera = GetObject().GetInParents<Canvas>()->Camera();
  // The tap is converted to the bar's own space, where At gives its positions. Only the height
  // counts, so a tap beside the slanted bar can still select a friend.
  const float height = GetObject().ToLocal(camera.ScreenToWorld({event.Position.x, event.Position.y, 0})).y;
  const auto distance = [&](const Friend& mark) { return std::abs(At(mark.Share).y - height); };
  // A copy, because OnTap may lead to a new Setup, which replaces the list while the function is
  // still running.
  const Friend nearest = *std::ranges::min_element(_setting.Friends, {}, distance);
  constexpr float fingerTip = 60;
  // With friends at heights 100 and 200, a tap at 130 selects the first, 30 units away. A tap at
  // 350 is 150 units from the nearest and does nothing.
  if (distance(nearest) <= fingerTip) nearest.OnTap();
}

void TrophyRoadLeagueBadgeView::Bind(Elements& elements) {
  elements.Find("LeagueBadge", _badgeView);
  elements.Find("Trophies", _trophiesText);
}

void TrophyRoadLeagueBadgeView::Setup(int32_t league, int32_t trophies, const std::string& sprite,
                                      Vec3 position) {
  _badgeView->Setup(league, sprite);
  _trophiesText->Value = std::to_string(trophies);
  // The position is relative to the badge's parent. GetTopPosition and GetBottomPosition give
  // values relative to the entry, so they fit a badge that is directly in the entry.
  Get<RectTransform>()->SetLocalPosition(position);
}

}  // namespace Skelder
