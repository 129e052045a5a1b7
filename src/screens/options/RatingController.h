#pragma once

#include "core/PlayerPreferences.h"
#include "screens/ViewControllerFactory.h"

namespace Skelder {

// Asks players who have just played well to rate the game in the device's store. The main menu calls this
// shortly after it has opened.
class RatingController {
public:
  explicit RatingController(const ViewControllerFactory& screens)
      : _shared(screens.Shared), _preferences(_shared.Templates.GetWorld().Service<PlayerPreferences>()) {}

  // The question waits until no other popup is open.
  void CheckForRating();

private:
  bool ShouldPresentRating() const;
  std::shared_ptr<IViewController> CreateAndSetupRatingViewController() const;
  void GoToRealRating() const;

  const SharedObjects& _shared;
  PlayerPreferences& _preferences;
};

}  // namespace Skelder
