#pragma once

#include <array>
#include <optional>

#include "engine/canvas/Controls.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// An item of a loadout as the screen of a match shows it.
struct EquippedItemLook {
  std::string Picture;
  Color Frame;
  int32_t Level = 0;
  bool operator==(const EquippedItemLook&) const = default;
};

// Who is watched, and what that player has. Pictures of empty slots are "".
struct SpectatedPlayer {
  std::string Photo, Name;
  std::string CharacterName;  // the key of a text
  int32_t Trophies = 0;
  // Nobody keeps a player's history for others yet.
  int32_t MatchesWon = 24, TotalKills = 112;
  std::string FavoritePrey = "Nix";
  std::array<std::string, 3> Weapons;
  std::array<std::string, 2> Consumables;
  std::string Potion;
  std::vector<EquippedItemLook> Items;
  bool operator==(const SpectatedPlayer&) const = default;
};

// Takes the place of the controls while the player is out of the match.
class GameplaySpectateView final : public BoundComponent {
public:
  Signal<> OnExit;
  Signal<bool> OnChangePlayer;  // to the previous one, instead of the next

  // Who is only down can't leave.
  void Setup(bool showExitButton);
  void Hide();
  bool Visible() const { return GetObject().IsActiveInHierarchy(); }
  // Touches nothing when it is the same as before.
  void SetupCharacter(const SpectatedPlayer& player);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  Ref<Image> _characterIcon;
  Ref<Text> _playerName, _characterName, _characterTrophies, _matchesWon, _totalKills, _favoritePrey;
  std::vector<Ref<Image>> _weaponSlots, _consumableSlots;
  Ref<Image> _potionSlot;
  std::vector<Ref<Image>> _equippedItems;  // their frames
  Ref<Button> _exitButton, _previousButton, _nextButton;
  std::optional<SpectatedPlayer> _shown;
};

}  // namespace Skelder
