#include "screens/options/RatingController.h"

#include <algorithm>
#include <array>

#include "screens/Popups.h"
#include "services/BuildInfo.h"

namespace Skelder {

void RatingController::CheckForRating() {
  if (!ShouldPresentRating()) return;
  _shared.Popups.Add("rating", [self = *this]() -> std::shared_ptr<IViewController> {
    return self.ShouldPresentRating() ? self.CreateAndSetupRatingViewController() : nullptr;
  });
}

bool RatingController::ShouldPresentRating() const {
  constexpr std::array<int32_t, 4> matchesToAskForRating{4, 8, 12, 16};
  constexpr int32_t poorRank = 20;
  const bool isDue = std::ranges::count(matchesToAskForRating, _preferences.NumberOfMatchesPlayed.Get()) > 0;
  if (!isDue && _preferences.MatchDeniedRating) _preferences.MatchDeniedRating = false;
  return isDue && !_preferences.AskedForRating && _preferences.LastMatchRank < poorRank &&
         !_preferences.MatchDeniedRating;
}

std::shared_ptr<IViewController> RatingController::CreateAndSetupRatingViewController() const {
  _shared.Analytics.ShowRatingPopupQuestion();
  auto popup = _shared.BasicScreens.CreateGenericPopupViewController();
  const auto decline = [popup, self = *this] {
    popup->DismissAndDestroy([&] { self._preferences.MatchDeniedRating = true; });
  };
  const auto accept = [popup, self = *this] { popup->DismissAndDestroy([&] { self.GoToRealRating(); }); };
  popup->SetupTwoButtons("popup_rating_title", "", "popup_rating_description", "popup_button_no",
                         "popup_button_yes", GlobalButtonType::Cancel, GlobalButtonType::Accept, decline,
                         accept, decline);
  return popup;
}

void RatingController::GoToRealRating() const {
  _shared.Analytics.ShowRatingPopup();
  _shared.App.OpenPage(BuildInfo::StorePage(_shared.Templates.GetWorld()));
  _preferences.AskedForRating = true;
}

}  // namespace Skelder
