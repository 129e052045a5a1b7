#include "screens/ranking/RankingView.h"

#include "core/CharactersConfigObject.h"
#include "core/MathExtensions.h"
#include "engine/CodeNeeds.h"
#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"
#include "ui/ScreenSettings.h"

namespace Skelder {

// Rows

const Needs<RankingItem, Image> itemNeeds;
const Needs<RankingCharButton, Toggle> tabNeeds;

void RankingItem::Bind(Elements& elements) {
  _bg = Get<Image>();
  elements.Find("Medal", _medal);
  elements.Find("Position", _position);
  elements.Find("PlayerName", _playerName);
  elements.Find("Points", _points);
}

void RankingItem::Setup(const RankingRow& row, bool light, bool localPlayer) {
  const Color medals[] = {_firstColorBg, _secondColorBg, _thirdColorBg};
  const bool hasMedal = row.Rank >= 1 && row.Rank <= 3;
  _medal->SetActive(hasMedal);
  if (hasMedal) _position->Color = medals[row.Rank - 1];
  _position->Value = row.Rank < 1
                         ? "---"
                         : Localized(GetWorld(), "ranking_place",
                                     {Utils::ConvertToOrdinaryString(row.Rank), std::to_string(row.Rank)});
  _playerName->Value = row.Name;
  _points->Value = std::to_string(row.Points);
  _bg->Color = localPlayer ? _playerColorBg : light ? _lightColorBg : _darkColorBg;
}

// Tabs

void RankingCharButton::Bind(Elements& elements) {
  _toggle = Get<Skelder::Toggle>();
  elements.FindAll("CharIcon", _charIcon);
}

void RankingCharButton::Setup(const std::string& icon, const std::string& key) {
  for (const auto& image : _charIcon) image->Sprite = icon;
  CharKey = key;
}

void RankingView::SetupButtons(const std::string& active,
                               const std::vector<const CharacterObject*>& characters) {
  auto& templates = GetWorld().Service<TemplateLibrary>();
  const auto add = [&](const RankingCharButton& tab) {
    tab.Toggle().SetGroup(_subHeader.Get());
    tab.Toggle().SetIsOn(tab.CharKey == active, false);
    tab.Toggle().OnChanged.ConnectForever([this, key = tab.CharKey](bool isOn) {
      if (!isOn) return;
      SoundsManager::Play(SoundType::ButtonCommon, GetObject());
      OnRankingChange(key);
    });
  };
  add(*_allPlayers);
  for (const CharacterObject* character : characters) {
    auto& tab = CreateObject<"ui/RankingCharButton", RankingCharButton>(templates, &_subHeader->GetObject());
    tab.Setup(character->charIcon, character->Key);
    add(tab);
  }
}

// The list

void RankingView::Bind(Elements& elements) {
  elements.Find("CloseButton", CloseButton);
  elements.Find("List", _scroll);
  elements.Find("Rows", _content);
  elements.Find("LoadingIcon", _loadingIcon);
  elements.Find("SubHeader", _subHeader);
  elements.Find("AllPlayers", _allPlayers);
}

void RankingView::Loading() {
  DestroyAllChildren(*_content);
  _loadingIcon->SetActive(true);
}

void RankingView::Setup(const std::string& currentPlayerId, const RankingRows& rows) {
  _loadingIcon->SetActive(false);
  DestroyAllChildren(*_content);
  const size_t own = FindPlayer(rows, currentPlayerId);
  auto& templates = GetWorld().Service<TemplateLibrary>();
  for (size_t i = 0; i < rows.size(); i++)
    CreateObject<"ui/RankingItem", RankingItem>(templates, _content.Get())
        .Setup(rows[i], i % 2 == 1, i == own);
  Canvas().LayOut();
  _scroll->Velocity = {};
  _scroll->SetVerticalPosition(ScrollPositionOf(own, rows.size()));
}

}  // namespace Skelder
