#include "hud/TextScrollerView.h"

#include <algorithm>
#include <span>

#include "engine/Tween.h"
#include "engine/World.h"
#include "engine/canvas/RectTransform.h"

namespace Skelder {

namespace {
constexpr float LineHeight = 30;
constexpr Vec2 FirstLine{8.2f, 60};

Tween FadeTo(Text& text, float alpha, double seconds) {
  return TweenTo<float>(
      text.GetObject(), [&text] { return text.Color.a; }, [&text](float a) { text.Color.a = a; }, alpha,
      seconds);
}
}  // namespace

double TextScrollerView::WaitInterval() const {
  return 1 - std::min(0.6, 0.04 * static_cast<double>(_showing.size()));
}

void TextScrollerView::AddTextToScroll(const std::string& line) {
  SceneObject& made = GetWorld().Service<TemplateLibrary>().Create(_line, &GetObject());
  made.Get<RectTransform>()->SetAnchoredPosition(FirstLine -
                                                 Vec2{0, LineHeight * static_cast<float>(_showing.size())});
  Text& text = *made.Get<Text>();
  text.Value = line;
  text.Color.a = 0;
  _showing.push_back(&text);
  FadeTo(text, 1, WaitInterval() * 0.2);
  if (!std::exchange(_isUpdating, true)) StartRoutine(UpdateStringList());
}

Routine TextScrollerView::UpdateStringList() {
  co_await Seconds(WaitInterval());
  while (!_showing.empty()) {
    Text& oldest = *_showing.front();
    FadeTo(oldest, 0, WaitInterval()).OnComplete([&oldest] {
      oldest.GetWorld().Destroy(&oldest.GetObject());
    });
    co_await Seconds(WaitInterval() * 0.8);
    for (const Ref<Text>& line : std::span(_showing).subspan(1)) {
      auto* rect = line->Get<RectTransform>();
      const Vec2 from = rect->AnchoredPosition();
      TweenValue<float>(line->GetObject(), 0, LineHeight, WaitInterval() * 0.2, [=](float up) {
        rect->SetAnchoredPosition(from + Vec2{0, up});
      }).SetEase(Ease::OutSine);
    }
    _showing.erase(_showing.begin());
    co_await Seconds(WaitInterval() * 0.5);
  }
  _isUpdating = false;
}

}  // namespace Skelder
