#include "screens/lobby/Celebrations.h"

#include <algorithm>

#include "engine/canvas/CanvasSystem.h"

namespace Skelder {

void CelebrationPopup::Show(double seconds) {
  // The same button offers the next upgrade now. Players who tap on haven't seen that yet.
  constexpr double toNotice = 0.7;
  GetWorld().Service<CanvasSystem>().WaitForPause(toNotice);
  if (_closeTrigger) _closeTrigger->SetActive(false);
  GetObject().SetActive(true);
  _animation.Kill();
  _content->SetLocalScale({0.5f, 0.5f, 1});
  _animation = NewSequence(GetObject());
  constexpr double growing = 0.25;
  _animation.Append(ScaleTo(*_content, {1, 1, 1}, growing).SetEase(Ease::OutBack))
      .AppendInterval(std::max(seconds - growing, 0.))
      .AppendCallback([this] { Stop(); });
}

void CelebrationPopup::Stop() {
  _animation.Kill();
  if (_closeTrigger) return _closeTrigger->SetActive(true);
  _animation = NewSequence(GetObject());
  _animation.Append(ScaleTo(*_content, {0, 0, 1}, 0.2).SetEase(Ease::InBack)).AppendCallback([this] {
    GetObject().SetActive(false);
  });
}

void LevelUpCelebrationContent::Bind(Elements& elements) {
  elements.Find("OldLevel", _oldLevel);
  elements.Find("NewLevel", _newLevel);
  elements.Find("UpgradedIcon", _icon);
}

void LevelUpCelebrationContent::Setup(int32_t oldLevel, int32_t newLevel, const std::string& sprite) {
  _oldLevel->Value = std::to_string(oldLevel);
  _newLevel->Value = std::to_string(newLevel);
  _icon->Sprite = sprite;
}

}  // namespace Skelder
