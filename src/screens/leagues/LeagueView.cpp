#include "screens/leagues/LeagueView.h"

#include "engine/CodeNeeds.h"
#include "ui/IconCell.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void LeagueCellView::Bind(Elements& elements) {
  elements.Find("LeagueTitle", _leagueTitle);
  elements.Find("Trophies", _trophiesRangeText);
  elements.Find("LeagueBadge", _leagueBadge);
  elements.Find("CharacterPanel", _unlockedCharPanel);
  elements.Find("ItemPanel", _itemPanel);
  elements.Find("MiddlePosition", _middlePos);
}

void LeagueCellView::Setup(const League& league) {
  _leagueTitle->Value = Localized(GetWorld(), league.Name);
  _leagueBadge->Setup(league.Number, league.Badge);
  _trophiesRangeText->Value = std::to_string(league.Trophies) + "+";
  const bool hasCharacters = !league.Characters.empty() && !league.Characters.front().empty();
  if (hasCharacters) AddIcons(_unlockedCharPanel->GetObject(), league.Characters);
  AddIcons(_itemPanel->GetObject(), league.Items);
  if (league.Items.empty()) _unlockedCharPanel->SetLocalPosition(_middlePos->LocalPosition());
  if (!hasCharacters) _itemPanel->SetLocalPosition(_middlePos->LocalPosition());
}

void LeagueCellView::AddIcons(SceneObject& panel, const std::vector<std::string>& sprites) {
  auto& templates = GetWorld().Service<TemplateLibrary>();
  for (const std::string& sprite : sprites)
    CreateObject<"ui/LeagueUnlock", IconCell>(templates, &panel).SetIcon(sprite);
}

void LeagueView::Bind(Elements& elements) {
  MenuView::Bind(elements);
  elements.Find("LeagueGrid", _itemGrid);
}

}  // namespace Skelder
