#include "hud/GameplaySpectateView.h"

#include "presentation/sound/SoundsManager.h"
#include "ui/LocalizedText.h"

namespace Skelder {

namespace {
void ShowPicture(Image& image, const std::string& picture) {
  image.Sprite = picture;
  image.GetObject().SetActive(!picture.empty());
}
}  // namespace

void GameplaySpectateView::Bind(Elements& elements) {
  elements.Find("CharacterIcon", _characterIcon);
  elements.Find("PlayerName", _playerName);
  elements.Find("CharacterName", _characterName);
  elements.Find("CharacterTrophies", _characterTrophies);
  elements.Find("MatchesWon", _matchesWon);
  elements.Find("TotalKills", _totalKills);
  elements.Find("FavoritePrey", _favoritePrey);
  elements.FindAll("WeaponIcon", _weaponSlots);
  elements.FindAll("ConsumableIcon", _consumableSlots);
  elements.Find("PotionIcon", _potionSlot);
  elements.FindAll("Item", _equippedItems);
  elements.Find("Exit", _exitButton);
  elements.Find("Previous", _previousButton);
  elements.Find("Next", _nextButton);
}

void GameplaySpectateView::Bound() {
  auto heard = [this](auto&& call) {
    return [this, call] {
      SoundsManager::Play(SoundType::ButtonCommon, GetObject());
      call();
    };
  };
  _exitButton->OnClick.ConnectForever(heard([this] { OnExit(); }));
  _previousButton->OnClick.ConnectForever(heard([this] { OnChangePlayer(true); }));
  _nextButton->OnClick.ConnectForever(heard([this] { OnChangePlayer(false); }));
  SetupCharacter({});
}

void GameplaySpectateView::Setup(bool showExitButton) {
  GetObject().SetActive(true);
  _exitButton->GetObject().SetActive(showExitButton);
}

void GameplaySpectateView::Hide() {
  GetObject().SetActive(false);
}

void GameplaySpectateView::SetupCharacter(const SpectatedPlayer& player) {
  if (_shown == player) return;
  _shown = player;
  const World& world = GetWorld();
  ShowPicture(*_characterIcon, player.Photo);
  _playerName->Value = player.Name;
  _characterName->Value =
      Localized(world, "spectate_character_name", {Localized(world, player.CharacterName)});
  _characterTrophies->Value = std::to_string(player.Trophies);
  _matchesWon->Value = std::to_string(player.MatchesWon);
  _totalKills->Value = std::to_string(player.TotalKills);
  _favoritePrey->Value = player.FavoritePrey;
  for (size_t i = 0; i < std::min(_weaponSlots.size(), player.Weapons.size()); i++)
    ShowPicture(*_weaponSlots[i], player.Weapons[i]);
  for (size_t i = 0; i < std::min(_consumableSlots.size(), player.Consumables.size()); i++)
    ShowPicture(*_consumableSlots[i], player.Consumables[i]);
  ShowPicture(*_potionSlot, player.Potion);
  for (size_t i = 0; i < _equippedItems.size(); i++) {
    EquippedLoadoutItemCell& cell = *_equippedItems[i];
    cell.GetObject().SetActive(i < player.Items.size());
    if (i >= player.Items.size()) continue;
    cell.Setup(player.Items[i].Picture, player.Items[i].Rarity);
    cell.SetLevel(player.Items[i].Level, true);
    cell.SetSelected(false);
  }
}

}  // namespace Skelder
