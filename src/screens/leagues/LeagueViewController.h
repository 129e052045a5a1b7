#pragma once

#include "screens/leagues/LeagueView.h"

namespace Skelder {

// The list of all leagues.
class LeagueViewController final : public MenuViewController<LeagueView> {
public:
  explicit LeagueViewController(const ViewControllerFactory& screens);

protected:
  void SetupView() override;
  void OnBackPressed() override { OpenMainMenu(); }

private:
  void UpdateCells();
  CellView& CreateLeagueCellView(int32_t league);

  CellCollectionController _cellController;
};

}  // namespace Skelder
