#pragma once

#include <array>
#include <optional>

#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"
#include "screens/lobby/EquippedLoadoutView.h"

namespace Skelder {

// How an item of a loadout looks on the match's screen.
struct EquippedItemLook {
  std::string Picture;
  MetagameRarityType Rarity{};
  int32_t Level = 0;
  bool operator==(const EquippedItemLook&) const = default;
};

// The player who is watched, with its equipment. Pictures of empty slots are "".
struct SpectatedPlayer {
  std::string Photo, Name;
  std::string CharacterName;  // key of a text
  int32_t Trophies = 0;
  // The same for everybody, because no server stores these numbers for other players yet.
  int32_t MatchesWon = 24, TotalKills = 112;
  std::string FavoritePrey = "Nix";
  std::array<std::string, 3> Weapons;
  std::array<std::string, 2> Consumables;
  std::string Potion;
  std::vector<EquippedItemLook> Items;
  bool operator==(const SpectatedPlayer&) const = default;
};

// Shown in place of the controls when the player is out of the match.
class GameplaySpectateView final : public BoundComponent {
public:
  Signal<> OnExit;
  Signal<bool> OnChangePlayer;  // true for the previous player, false for the next

  // A player who is only knocked down can't leave.
  void Setup(bool showExitButton);
  void Hide();
  bool Visible() const { return GetObject().IsActiveInHierarchy(); }
  // Does nothing if `player` hasn't changed.
  void SetupCharacter(const SpectatedPlayer& player);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<Image> _characterIcon;
  Ref<Text> _playerName, _characterName, _characterTrophies, _matchesWon, _totalKills, _favoritePrey;
  std::vector<Ref<Image>> _weaponSlots, _consumableSlots;
  Ref<Image> _potionSlot;
  std::vector<Ref<EquippedLoadoutItemCell>> _equippedItems;
  Ref<Button> _exitButton, _previousButton, _nextButton;
  std::optional<SpectatedPlayer> _shown;
};

}  // namespace Skelder
