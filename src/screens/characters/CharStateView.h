#pragma once

#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

class LeagueBadgeView;

// Whether the player has a character, or where it can be found. Shown below the character and on its card.
struct CharState {
  bool IsOwned = false;
  bool IsNew = false, CanUpgrade = false;  // only for characters that the player owns
  int32_t League = 0;                      // the league from which on it can be found
  std::string LeagueSprite;
  bool IsLeagueReached = false;
  bool operator==(const CharState&) const = default;
};

// "objects/ui/CharStateView.json"
class CharStateView final : public BoundComponent {
public:
  void Show(const CharState& state);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<SceneObject> _lockedPanel, _newPanel, _upgradePanel;
  Ref<Text> _lockedAtLabel;
  Ref<LeagueBadgeView> _leagueBadgeView;
};

}  // namespace Skelder
