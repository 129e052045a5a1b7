#pragma once

#include <functional>

#include "engine/Random.h"
#include "engine/Tween.h"
#include "engine/canvas/Canvas.h"
#include "metagame/LeaguesConfigObject.h"
#include "metagame/MetagameItemDataMap.h"
#include "screens/road/TrophyRoadProgressBarView.h"

namespace Skelder {

// An entry of the trophy road: a part of a landscape, as wide as the screen, with its part of the bar. Its
// content can reach into the entry above, because lower entries are drawn later.
class TrophyRoadItemView : public BoundComponent {
public:
  virtual TrophyRoadItemType Type() const = 0;

  // The landscape for an index always looks the same.
  void Setup(size_t index);
  struct Edges {
    bool IsTopOfLeague = false, IsBottomOfLeague = false, HasTopDecorations = false;
  };
  void SetupBackground(const LeagueTrophyRoadInfo& look, Edges edges);
  // Makes the entry darker if it needs more trophies than the player has ever had.
  virtual void SetEnabled(bool isEnabled);

  // The content grows when the entry becomes visible for the first time. `shown` is called then.
  void SetupAnimation(std::function<void()> shown) { _animationCallback = std::move(shown); }
  void Reveal();
  // Animals outside the screen aren't drawn.
  virtual void SetSeen(bool /*isSeen*/) {}

  TrophyRoadProgressBarView& ProgressBar() const { return *_progressBarView; }
  TrophyRoadLeagueBadgeView& LeagueBadge() const { return *_leagueBadgeView; }

protected:
  void Bind(Elements& elements) override;
  void Bound() override { _progressBarView->RaiseBalloon(GetObject()); }
  const std::string& Pick(const std::vector<PictureName>& pictures);

private:
  void SetupDecoration(Image& image, const std::string& sprite, Color shade, float direction);

  Ref<TrophyRoadProgressBarView> _progressBarView;
  Ref<TrophyRoadLeagueBadgeView> _leagueBadgeView;
  Ref<AlphaGroup> _contentPanel;
  Ref<Image> _backgroundImg;
  std::vector<Ref<Image>> _bordersTop, _bordersBottom, _bordersSide, _bordersDark;
  Ref<Image> _bankTop, _bankBottom;  // with the borders on them
  // on the left and right in turn
  std::vector<Ref<Image>> _decorations, _decorationsDark, _decorationsTop;

  Random _scatter;
  std::function<void()> _animationCallback;
  Tween _animation;
};

class TrophyRoadItemMarginView final : public TrophyRoadItemView {
public:
  TrophyRoadItemType Type() const override { return TrophyRoadItemType::Margin; }
};

}  // namespace Skelder
