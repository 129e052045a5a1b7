#include "screens/leagues/LeagueViewController.h"

#include "engine/CodeNeeds.h"
#include "protocol/config_game_info.pb.h"
#include "screens/lobby/CanShow.h"

namespace Skelder {

LeagueViewController::LeagueViewController(const ViewControllerFactory& screens)
    : ViewControllerOf(screens.View<"ui/LeagueView">(), screens, Leagues),
      _cellController(-1, nullptr, _view->CellCollection()) {
  SetupView();
}

void LeagueViewController::SetupView() {
  MenuController::SetupView();
  UpdateCells();
}

void LeagueViewController::UpdateCells() {
  _cellController.Reset(
      std::vector<Cell>(static_cast<size_t>(_shared.Clients.Config->LeagueConfig.GetLeagues().size())),
      [this](const CellContext& context) -> CellView& { return CreateLeagueCellView(context.Index); },
      CellTransition::Scale);
}

CellView& LeagueViewController::CreateLeagueCellView(int32_t league) {
  const MetagameConfigCollection& config = *_shared.Clients.Config;
  LeagueCellView::League shown{
      .Number = league,
      .Badge = _shared.Data.LeagueSprite(league),
      .Trophies = static_cast<int32_t>(config.LeagueConfig.GetConfigForId(league).trophiesmin())};
  if (const LeagueObject* look = _shared.Data.LeaguesConfig->GetLeagueObject(league)) shown.Name = look->Name;
  const CharactersConfigObject& characters = _shared.GameConfig->CharactersConfig;
  const auto byLeague = config.CharacterConfig.GetCharsOrderedByLeague();
  if (const auto found = byLeague.find(league); found != byLeague.end())
    for (const auto* character : found->second)
      if (characters.IsEnabled(character->id()))
        shown.Characters.push_back(characters.GetCharIcon(character->id()));
  for (const auto* item : config.ItemConfig.GetItemsForLeague(league))
    if (CanShowItem(_shared, item->key()))
      shown.Items.push_back(_shared.Data.MetagameItems->GetItemSprite(item->key()));

  auto& cell = CreateObject<"ui/LeagueCellView", LeagueCellView>(_shared.Templates, &_view->GridContent());
  cell.Setup(shown);
  constexpr int32_t ofNobody = 0;
  cell.GetObject().SetActive(league != ofNobody);
  return cell;
}

}  // namespace Skelder
