#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/canvas/Controls.h"
#include "metagame/TeamController.h"
#include "screens/lobby/Character3dView.h"

namespace Skelder {

// "objects/ui/TeamSlot.json": the place for a team-mate beside the player's animal.
class TeamSlot final : public BoundComponent {
public:
  using Action = std::function<void()>;

  void SetDisabled() { GetObject().SetActive(false); }
  // Offers to invite somebody, for example the friend who is online. Without an action, it doesn't react.
  void SetAddEnabled(Action add, const std::optional<std::string>& onlineFriend);
  // Waits for the answer of an invited player.
  void SetWaiting(const std::string& invited, Action cancel);
  void SetMember(const TeamMember& member, const CharacterObject* character);

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  // Shows these of its elements, and hides the others.
  void Show(const std::vector<SceneObject*>& parts);

  Ref<Button> _addButton, _cancelButton;
  Ref<SceneObject> _addView, _balloon, _friendSuggestion, _friendWaiting, _charStats, _readyStatus;
  Ref<Text> _friendSuggestionName, _friendWaitingName, _playerName, _charName, _charTrophies, _charLevel;
  Ref<Character3dView> _char3dView;
  Action _add, _cancel;
};

// Shows the player's own animal, and its team beside it.
class CharsPanel final : public BoundComponent {
public:
  void SetPlayerChar(const CharacterObject& character, bool disableFirstSound);
  Signal<>& OnPlayerCharClick() const { return _player->OnClick; }

  struct Invitation {
    TeamSlot::Action Add;
    std::optional<std::string> OnlineFriend;
  };
  // Shows only the player, and a place to invite somebody if there is an invitation.
  void ResetTeam(const std::optional<Invitation>& invitation);
  // The next free place offers the invitation. Ignored if there is no such place.
  void AddTeamMember(size_t place, const TeamMember& member, const CharacterObject* character,
                     const Invitation& next, TeamSlot::Action cancelInvite);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Character3dView> _player;
  std::vector<Ref<TeamSlot>> _teamSlots;
};

}  // namespace Skelder
