/*
 * Holds the steps that set up the arena and the screen, show hints and texts, and store that the
 * lesson is done. Each Start calls the base Start first, then finishes at once or leaves that to a
 * later callback. Delayed calls and tweens hang on the step's sheet or on the hint placed in it,
 * and the answers of the player client are bound to Life, so that they are tied to the step.
 */
#include "tutorial/OnboardingSceneSteps.h"

#include "engine/CodeNeeds.h"
#include "engine/Numbers.h"
#include "metagame/TutorialConstants.h"
#include "skills/specials/KangarooSpawnerController.h"
#include "tutorial/HoldDeviceLikeThisView.h"

namespace Skelder {

// The arena

void OnboardingSceneBootstrapStep::Start() {
  OnboardingTutorialStep::Start();
  const auto places = Markers("OnboardingWeapon");
  // The first slot goes to the first marker, and so on. The shorter list sets the limit: with 3
  // slots and 2 markers, the third weapon isn't spawned.
  for (size_t i = 0; i < WeaponSlots.size() && i < places.size(); i++)
    SpawnItem(GetWorld(), Inventory().GetSupportedCategory(WeaponSlots[i]), SkillRarity::Legendary,
              places[i]->Position());
  SetupPlayer();
  if (!_startGameBattleText.empty()) View().ShowBattleStartText(_startGameBattleText);
  Finished();
}

void OnboardingSceneBootstrapStep::SetupPlayer() {
  // Markers throws if it finds nothing, so front() has an element here.
  const SceneObject& start = *Markers("OnboardingPlayer").front();
  Player().SetPlace(start.Position(), start.Rotation());
  HealthController& health = Health();
  // The constant is used as a factor and isn't divided by 100: with 1.5, a maximum of 100 would
  // become 150.
  health.SetMaxHealth(
      Truncate(TutorialConstants::OnboardingPlayerLifePercent * static_cast<float>(health.MaxHealth())));
  auto* kangaroo = Player().Get<KangarooSpawnerController>();
  // Without this controller, the rest of the setup doesn't concern the player's character.
  if (!kangaroo) return;
  // The child must not take the weapons and the potion that the player should fetch.
  kangaroo->ScanDrops = false;
  // The fraction is copied into the callback, which therefore doesn't need this step. The step
  // finishes right after the setup, but children can still be spawned later.
  kangaroo->OnSpawnChildCallback = [reduced = _kangarooChildReduceDamagePercent](SceneObject& child) {
    child.GetOrAdd<OnboardingKangarooChildOverrideController>().DamageReducePercent = reduced;
  };
}

void OnboardingKangarooChildOverrideController::OnSkillAdded(const BaseSkillBehaviour* behaviour,
                                                             SkillProfile& skill) {
  using enum NetworkDataType;
  if (!behaviour) return;
  // This comes before the check for damage, so that a skill without damage loses its knockback
  // too.
  if (skill.Has<Knockback>()) skill.SkillData.Set<Knockback>(0);
  if (!skill.Has<Damage>()) return;
  const auto damage = static_cast<float>(skill.Get<Damage>());
  // The cast cuts off the fraction: with 0.5, a damage of 25 becomes 12.5 and is stored as 12.
  skill.SkillData.Set<Damage>(static_cast<int16_t>(damage - DamageReducePercent * damage));
}

// The screen

void OnboardingPrepareGameplayViewStep::Start() {
  OnboardingTutorialStep::Start();
  Screen().GameplayVC.DisableTextScroller = true;
  const GameplayView& view = View();
  for (SceneObject* unused :
       {&view.HealButton->GetObject(), &view.FirstConsumableButton->GetObject(),
        &view.SecondConsumableButton->GetObject(), view.StickerContainer.Get(), view.MiniMapContainer.Get(),
        &view.Close->GetObject(), &view.GameInfoBg->GetObject(), &view.KillFeed->GetObject()})
    Screen().Conceal(*unused);
  Finished();
}

void OnboardingShowDeviceLikeThisStep::Start() {
  OnboardingTutorialStep::Start();
  // The controls stay hidden until OnFinish reveals them. The ruler also calls OnFinish after a
  // failed Start, so they come back in that case as well.
  Screen().Conceal(*View().Controls);
  auto& hint = CreateObject<"ui/HoldDeviceLikeThisView", HoldDeviceLikeThisView>(
      Screen().Screens.Shared.Templates, &Sheet());
  hint.Show(Screen().IsSteeredByTouch());
  auto& group = hint.GetObject().GetOrAdd<AlphaGroup>();
  // The hint starts transparent, otherwise it would be visible during the first delay.
  group.Alpha = 0;
  const auto fade = [&group](float from, float to, double seconds) {
    return TweenValue<float>(group.GetObject(), from, to, seconds, [&group](float a) { group.Alpha = a; });
  };
  // The parts run one after another, and the last one finishes the step. With delays of 1 and 2
  // seconds and two fades of 0.5 seconds, that is after 4 seconds.
  NewSequence(hint.GetObject())
      .AppendInterval(_delayToStartShowAnimation)
      .Append(fade(0, 1, _showAnimationDuration))
      .AppendInterval(_delayToStartEndAnimation)
      .Append(fade(1, 0, _endAnimationDuration))
      .AppendCallback([this] { Finished(); });
}

// Speaking

void OnboardingDialogStep::Start() {
  OnboardingTutorialStep::Start();
  ShowDialogAndScheduleNext(0);
}

void OnboardingDialogStep::ShowDialogAndScheduleNext(size_t index) {
  // This ends the chain of calls. An empty list finishes the step at once.
  if (index >= _dialogs.size()) return Finished();
  Screen().Say(_dialogs[index].Text);
  // The next call comes after this text's own delay, so the last text also gets its full time:
  // texts of 2 and 3 seconds finish the step after 5 seconds.
  DelayedCall(Sheet(), _dialogs[index].DelayInSeconds,
              [this, index] { ShowDialogAndScheduleNext(index + 1); });
}

// The end

void OnboardingCompleteTutorialStep::Start() {
  OnboardingTutorialStep::Start();
  CompleteTutorialStep();
}

void OnboardingCompleteTutorialStep::CompleteTutorialStep() {
  Screen().Screens.Shared.Clients.GetPlayerClient().CompleteTutorialStep(
      Life.Bind([this] {
        // Clears the flag that an earlier failed attempt may have set.
        Screen().GameplayVC.IsBackendAway = false;
        DelayedCall(Sheet(), _endDelay, [this] { Finished(); });
      }),
      Life.Bind([this](const std::string& reason) {
        LogError("Failed to complete tutorial step. Reason: " + reason);
        Screen().GameplayVC.IsBackendAway = true;
        Screen().Screens.Shared.Clients.GetPlayerClient().ResetTutorialLocal();
        // The number of attempts has no limit, and the step stays unfinished until one succeeds.
        // The call hangs on the sheet, so it belongs to this step.
        DelayedCall(Sheet(), 1, [this] { CompleteTutorialStep(); });
      }));
}

}  // namespace Skelder
