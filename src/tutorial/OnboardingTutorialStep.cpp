/*
 * Holds what the steps have in common: showing their text, finishing, cleaning up and finding
 * markers in the arena. Finished just sets a flag and removes the text; the ruler sees the flag in
 * a fixed update and then calls End, which destroys the sheet.
 */
#include "tutorial/OnboardingTutorialStep.h"

#include "core/GameConfig.h"
#include "skills/drops/DroppableController.h"

namespace Skelder {

void OnboardingTutorialStep::Start() {
  if (!_showDialog || _dialogText.IsEmpty()) return;
  ShowStartDialog();
  if (_hideDialogAfterSeconds > 0)
    DelayedCall(Sheet(), _hideDialogAfterSeconds, [this] {
      // The sheet outlives Finished until End is called, so this call can still come after the
      // step has removed its text.
      if (!_isFinished) _screen->Hush();
    });
}

void OnboardingTutorialStep::ShowStartDialog() const {
  _screen->Say(_showDialog ? _dialogText : SteeringText());
}

void OnboardingTutorialStep::Finished() {
  // Only the first call has an effect. A late second one can't remove a text that is shown by
  // then.
  if (std::exchange(_isFinished, true)) return;
  _screen->Hush();
}

void OnboardingTutorialStep::End() {
  if (_sheet) GetWorld().Destroy(_sheet.Get());
}

std::vector<SceneObject*> OnboardingTutorialStep::Markers(const std::string& name) const {
  std::vector<SceneObject*> found;
  // A std::function, because the lambda has to call itself. It goes depth first and adds an object
  // before its children, which gives the order of the result.
  const std::function<void(const std::vector<SceneObject*>&)> collect = [&](const auto& objects) {
    for (SceneObject* object : objects) {
      if (object->Name == name) found.push_back(object);
      collect(object->Children());
    }
  };
  collect(Player().GetScene().Roots());
  // Callers rely on a result that isn't empty and use front() directly.
  if (found.empty()) throw ContentError("the lesson's arena has no " + name);
  return found;
}

SceneObject& SpawnItem(World& world, SkillCategory category, SkillRarity rarity, Vec3 place) {
  const SkillObject& item =
      GameCore::Of(world).Match.GameConfig->SkillsConfig.GetFirstSubCategorySkillObject(category);
  return SpawnDroppable(world, item.GetSkillProfile(rarity).value(), place);
}

}  // namespace Skelder
