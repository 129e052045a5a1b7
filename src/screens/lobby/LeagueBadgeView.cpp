#include "screens/lobby/LeagueBadgeView.h"

namespace Skelder {

void LeagueBadgeView::Bind(Elements& elements) {
  elements.FindIfAny("LeagueImage", _leagueImage);
  elements.FindIfAny("LeagueNumber", _leagueNumberLabel);
}

void LeagueBadgeView::Setup(int32_t league, const std::string& sprite) {
  if (_leagueImage) _leagueImage->Sprite = sprite;
  if (_leagueNumberLabel) _leagueNumberLabel->Value = std::to_string(league);
}

}  // namespace Skelder
