#pragma once

#include "core/PlayerPreferences.h"
#include "screens/ViewControllerFactory.h"

namespace Skelder {

// Asks players who have just done well to rate the game in the device's store. The main menu checks a moment
// after it is shown.
class RatingController {
public:
  explicit RatingController(const ViewControllerFactory& screens)
      : _shared(screens.Shared), _preferences(_shared.Templates.GetWorld().Service<PlayerPreferences>()) {}

  // The prompt waits its turn among the other popups.
  void CheckForRating();

private:
  bool ShouldPresentRating() const;
  std::shared_ptr<IViewController> CreateAndSetupRatingViewController() const;
  void GoToRealRating() const;

  const SharedObjects& _shared;
  PlayerPreferences& _preferences;
};

}  // namespace Skelder
