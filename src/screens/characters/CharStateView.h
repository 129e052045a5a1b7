#pragma once

#include "engine/canvas/Elements.h"
#include "engine/canvas/Text.h"

namespace Skelder {

class LeagueBadgeView;

// What is shown below a character on the ring.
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
