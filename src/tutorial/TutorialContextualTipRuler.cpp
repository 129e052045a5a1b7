/*
 * Chooses which contextual tip is on the screen. Setup reads the tips and must run before the
 * loops, which use the screen without checking for it. Each fixed step advances the clocks, lets
 * the active tip update itself, and looks for the best ready tip. An active tip keeps its place
 * until its hide delay is over, even if a more important one becomes ready meanwhile.
 */
#include "tutorial/TutorialContextualTipRuler.h"

namespace Skelder {

void TutorialContextualTipRuler::Setup(const ViewControllerFactory& screens, GameplayViewController& gameplay,
                                       ClientMatch& match) {
  _tips = TutorialContextualTips::Read(*screens.Shared.GameConfig);
  _screen.emplace(screens, gameplay, match, TemplateWith<"ui/TutorialContextualTipView", DialogView>.Name);
  for (auto& tip : _tips.Tips) {
    tip->Setup(*_screen);
    // An entry and a tip with the same index belong together. The random delays spread the checks
    // over different steps.
    _entries.push_back({.Delay = GetWorld().Effects.Range(0.3f, 0.5f)});
  }
  _screen->Conceal(*_screen->View.StickerContainer);
}

void TutorialContextualTipRuler::FixedUpdateLoop() {
  constexpr auto step = static_cast<float>(Clock::FixedStepSeconds);
  constexpr float fixedUpdateDelay = 0.3f;
  // End the tips when the player is out of the match. A spectator doesn't need them.
  if (!_screen->HasBegun() || _screen->View.MatchHasEnded() || _screen->View.IsSpectating()) {
    if (_activeTipIndex != None) Activate(None);
    return;
  }
  _showingTipCount += step;
  _fixedUpdateDelayCount += step;
  for (Entry& entry : _entries) entry.DelayCount += step;
  if (_activeTipIndex != None && _fixedUpdateDelayCount >= fixedUpdateDelay) {
    _tips.Tips[static_cast<size_t>(_activeTipIndex)]->OnFixedUpdate();
    _fixedUpdateDelayCount = 0;
  }
  const int best = BestTip();
  if (!IsActiveFinished()) return;
  // If no tip is ready, best is None and this ends the active one.
  if (best != _activeTipIndex) return Activate(best);
  // The same tip is still the most important one, but isn't shown again.
  if (std::exchange(_isSaid, false)) _screen->Hush();
}

int TutorialContextualTipRuler::BestTip() {
  int best = None;
  for (size_t i = 0; i < _entries.size(); i++) {
    const BaseTutorialContextualTip& tip = *_tips.Tips[i];
    if (Entry& entry = _entries[i]; entry.DelayCount >= entry.Delay) {
      entry.IsReady = tip.IsReadyToShow();
      entry.DelayCount = 0;
    }
    // IsReady is the result of the last check, not of this step. The comparison is strict, so of
    // two tips with equal priority the earlier one wins.
    if (_entries[i].IsReady &&
        (best == None || tip.Priority() > _tips.Tips[static_cast<size_t>(best)]->Priority()))
      best = static_cast<int>(i);
  }
  return best;
}

bool TutorialContextualTipRuler::IsActiveFinished() const {
  return _activeTipIndex == None ||
         _showingTipCount >=
             _tips.Tips[static_cast<size_t>(_activeTipIndex)]->HideDelay(_tips.HideDialogDelay);
}

void TutorialContextualTipRuler::Activate(int tip) {
  if (_activeTipIndex != None) _tips.Tips[static_cast<size_t>(_activeTipIndex)]->EndTip();
  _activeTipIndex = tip;
  _isSaid = tip != None;
  if (tip == None) return _screen->Hush();
  _showingTipCount = 0;
  BaseTutorialContextualTip& active = *_tips.Tips[static_cast<size_t>(tip)];
  active.StartTip();
  _screen->Say(active.Message());
}

}  // namespace Skelder
