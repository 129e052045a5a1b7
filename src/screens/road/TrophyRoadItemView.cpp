/*
 * Draws the landscape of an entry, with varied pictures that come out the same each time. Setup
 * seeds the random numbers from the index, and SetupBackground and Pick then use them up in the
 * order of their calls, so Setup has to come first and a changed order changes the pictures. Setup
 * also drops the callback from SetupAnimation, so Reveal does nothing until a new one is given.
 */
#include "screens/road/TrophyRoadItemView.h"

#include <algorithm>

#include "engine/CodeNeeds.h"
#include "engine/canvas/CanvasSystem.h"

namespace Skelder {

namespace {
Color Darker(Color color) {
  constexpr float shade = 0.8f;
  return {color.r * shade, color.g * shade, color.b * shade, 1};
}
}  // namespace

const Needs<TrophyRoadItemView, RectTransform> needs;

void TrophyRoadItemView::Bind(Elements& elements) {
  elements.Find("ProgressBar", _progressBarView);
  elements.Find("RoadBadge", _leagueBadgeView);
  elements.Find("ContentPanel", _contentPanel);
  elements.Find("Background", _backgroundImg);
  elements.FindAll("BorderTop", _bordersTop);
  elements.FindAll("BorderBottom", _bordersBottom);
  elements.Find("BorderTopBank", _bankTop);
  elements.Find("BorderBottomBank", _bankBottom);
  elements.FindAll("BorderSide", _bordersSide);
  elements.FindAll("BorderDark", _bordersDark);
  elements.FindAll("Decoration", _decorations);
  elements.FindAll("DecorationDark", _decorationsDark);
  elements.FindAll("DecorationTop", _decorationsTop);
}

void TrophyRoadItemView::Setup(size_t index) {
  GetObject().Name = std::to_string(index);
  _scatter = Random(index + 1);
  _animationCallback = nullptr;
  _animation.Kill(true);
}

// An empty list gives "" and uses up no random number. Otherwise the result can refer into the
// list, so use it only as long as the list exists.
const std::string& TrophyRoadItemView::Pick(const std::vector<PictureName>& pictures) {
  static const std::string none;
  return pictures.empty()
             ? none
             : pictures[static_cast<size_t>(_scatter.Range(0, static_cast<int32_t>(pictures.size())))];
}

void TrophyRoadItemView::SetupBackground(const LeagueTrophyRoadInfo& look, Edges edges) {
  _backgroundImg->Color = look.BackgroundColor;
  for (const auto& border : _bordersSide) border->Color = look.BackgroundBorderColor;
  for (const auto& border : _bordersDark) border->Color = Darker(look.BackgroundBorderColor);
  const auto edge = [&](const auto& borders, Image& bank, bool isShown, const std::string& sprite,
                        Color color) {
    bank.GetObject().SetActive(isShown);
    bank.Color = color;
    for (const auto& border : borders) {
      border->GetObject().SetActive(isShown);
      border->Sprite = sprite;
      border->Color = color;
    }
  };
  edge(_bordersTop, *_bankTop, edges.IsTopOfLeague, look.LeagueDecorationTop, look.BackgroundBorderColor);
  edge(_bordersBottom, *_bankBottom, edges.IsBottomOfLeague, look.LeagueDecorationBottom,
       Darker(look.BackgroundBorderColor));

  const auto decorate = [&](const auto& images, const std::vector<PictureName>& sprites, Color shade) {
    // Becomes the sign of the x scale, so every second picture is mirrored.
    float direction = 1;
    for (const auto& image : images) {
      SetupDecoration(*image, Pick(sprites), shade, direction);
      direction = -direction;
    }
  };
  decorate(_decorationsDark, look.LeagueDecorations, Darker({}));
  decorate(_decorations, look.LeagueDecorations, {});
  for (const auto& image : _decorationsTop) image->GetObject().SetActive(edges.HasTopDecorations);
  // Comes last because these pictures use up random numbers only when they are shown. Earlier,
  // they would change the other decorations.
  if (edges.HasTopDecorations) decorate(_decorationsTop, look.LeagueTopDecorations, {});
}

// Photographs keep their size, except for small variations. They can reach into the entry above.
void TrophyRoadItemView::SetupDecoration(Image& image, const std::string& sprite, Color shade,
                                         float direction) {
  image.Sprite = sprite;
  image.Color = shade;
  auto& rect = *image.Get<RectTransform>();
  constexpr float unitsOfPixel = 1.3f;
  // A texture of 100 by 80 pixels becomes 130 by 104 units. If none is found, the rectangle keeps
  // the size it had.
  if (const auto* photograph = GetWorld().Service<CanvasSystem>().Library().FindTexture(sprite))
    rect.SetSize(photograph->Size * unitsOfPixel);
  const float scale = _scatter.Range(0.8f, 1.2f);
  image.GetObject().SetLocalScale({direction * scale, scale, 1});
  // The pivot is at its foot.
  const Vec2 size = rect.Size() * scale;
  const float x = rect.AnchoredPosition().x, entry = Get<RectTransform>()->Size().y;
  // At most the upper half sticks out: in an entry 400 high, a picture 200 high stands between 0
  // and 300. One that is more than twice as high as the entry stays at 0.
  const float y = _scatter.Range(0.f, std::max(0.f, entry - size.y / 2));
  rect.SetAnchoredPosition({x, y});
  // A picture that reaches into the entry above moves outwards, so that it doesn't cover that reward's
  // button.
  constexpr float besideButton = 250;  // from the edge of the narrowest screen
  // At x = 300, a picture 200 wide reaches 400 units inwards, 150 too far, so its pivot becomes
  // 0.5 + 150 / 200 = 1.25. Mirrored pictures move the other way, so one formula serves both
  // sides.
  const float tooFar = y + size.y > entry ? std::max(0.f, std::abs(x) + size.x / 2 - besideButton) : 0;
  rect.SetPivot({0.5f + tooFar / size.x, 0});
}

void TrophyRoadItemView::SetEnabled(bool isEnabled) {
  _contentPanel->Alpha = isEnabled ? 1 : 0.5f;
}

void TrophyRoadItemView::Reveal() {
  if (!_animationCallback) return;
  // Empties the callback before calling it, so the content grows once even if the callback leads
  // back here.
  std::exchange(_animationCallback, nullptr)();
  _contentPanel->GetObject().SetLocalScale({0.1f, 0.1f, 1});
  _animation = ScaleTo(_contentPanel->GetObject(), {1, 1, 1}, 0.6).SetEase(Ease::OutBack);
}

}  // namespace Skelder
