#include "screens/characters/CharStateView.h"

#include "screens/lobby/LeagueBadgeView.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void CharStateView::Bind(Elements& elements) {
  elements.Find("Locked", _lockedPanel);
  elements.Find("LockedAt", _lockedAtLabel);
  elements.Find("LeagueBadge", _leagueBadgeView);
  elements.Find("New", _newPanel);
  elements.Find("Upgrade", _upgradePanel);
}

void CharStateView::Show(const CharState& state) {
  _lockedPanel->SetActive(!state.IsOwned);
  _newPanel->SetActive(state.IsOwned && state.IsNew);
  _upgradePanel->SetActive(state.IsOwned && state.CanUpgrade);
  if (state.IsOwned) return;
  const World& world = GetWorld();
  _lockedAtLabel->Value = state.IsLeagueReached
                              ? Localized(world, "not_found")
                              : Localized(world, "unlocks_at") + "\n" +
                                    Localized(world, "league_n", {std::to_string(state.League)});
  _leagueBadgeView->Setup(state.League, state.LeagueSprite);
}

}  // namespace Skelder
