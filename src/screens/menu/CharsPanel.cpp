#include "screens/menu/CharsPanel.h"

#include <algorithm>

#include "core/CharactersConfigObject.h"
#include "ui/LocalizedText.h"

namespace Skelder {

void TeamSlot::Bind(Elements& elements) {
  elements.Find("AddButton", _addButton);
  elements.Find("CancelButton", _cancelButton);
  elements.Find("AddView", _addView);
  elements.Find("Balloon", _balloon);
  elements.Find("FriendSuggestion", _friendSuggestion);
  elements.Find("FriendSuggestionName", _friendSuggestionName);
  elements.Find("FriendWaiting", _friendWaiting);
  elements.Find("FriendWaitingName", _friendWaitingName);
  elements.Find("CharStats", _charStats);
  elements.Find("PlayerName", _playerName);
  elements.Find("CharName", _charName);
  elements.Find("CharTrophies", _charTrophies);
  elements.Find("CharLevel", _charLevel);
  elements.Find("ReadyStatus", _readyStatus);
  elements.Find("Char3dView", _char3dView);
}

void TeamSlot::Bound() {
  _addButton->OnClick.ConnectForever([this] {
    if (const Action add = _add) add();
  });
  _cancelButton->OnClick.ConnectForever([this] {
    if (const Action cancel = _cancel) cancel();
  });
  SetDisabled();
}

void TeamSlot::Show(const std::vector<SceneObject*>& parts) {
  GetObject().SetActive(true);
  for (SceneObject* part : {_addView.Get(), _balloon.Get(), _friendSuggestion.Get(), _friendWaiting.Get(),
                            _charStats.Get(), _readyStatus.Get(), &_char3dView->GetObject()})
    part->SetActive(std::ranges::count(parts, part) > 0);
  _add = _cancel = nullptr;
}

void TeamSlot::SetAddEnabled(Action add, const std::optional<std::string>& onlineFriend) {
  if (onlineFriend) {
    Show({_addView.Get(), _balloon.Get(), _friendSuggestion.Get()});
    _friendSuggestionName->Value = *onlineFriend;
  } else {
    Show({_addView.Get()});
  }
  _addButton->Interactable = add != nullptr;
  _add = std::move(add);
}

void TeamSlot::SetWaiting(const std::string& invited, Action cancel) {
  Show({_addView.Get(), _balloon.Get(), _friendWaiting.Get()});
  _friendWaitingName->Value = invited;
  _addButton->Interactable = false;
  _cancel = std::move(cancel);
}

void TeamSlot::SetMember(const TeamMember& member, const CharacterObject* character) {
  Show({_charStats.Get(), character ? &_char3dView->GetObject() : nullptr,
        member.Status == TeamMemberStatus::Ready ? _readyStatus.Get() : nullptr});
  if (character) _char3dView->Setup(*character, {});
  _playerName->Value = member.Name;
  _charName->Value = character ? Localized(GetWorld(), character->Name) : "";
  _charTrophies->Value = std::to_string(member.ActiveCharScore);
  _charLevel->Value = Localized(GetWorld(), "char_level", {std::to_string(member.ActiveCharLevel + 1)});
}

void CharsPanel::Bind(Elements& elements) {
  elements.Find("PlayerChar", _player);
  elements.FindAll("TeamSlot", _teamSlots);
}

void CharsPanel::SetPlayerChar(const CharacterObject& character, bool disableFirstSound) {
  _player->Setup(character, {.IsFirstSoundDisabled = disableFirstSound});
}

void CharsPanel::ResetTeam(const std::optional<Invitation>& invitation) {
  for (const auto& slot : _teamSlots) slot->SetDisabled();
  if (invitation) _teamSlots[0]->SetAddEnabled(invitation->Add, invitation->OnlineFriend);
}

void CharsPanel::AddTeamMember(size_t place, const TeamMember& member, const CharacterObject* character,
                               const Invitation& next, TeamSlot::Action cancelInvite) {
  if (place >= _teamSlots.size()) return;
  if (member.Status == TeamMemberStatus::Invited)
    return _teamSlots[place]->SetWaiting(member.Name, std::move(cancelInvite));
  _teamSlots[place]->SetMember(member, character);
  if (place + 1 < _teamSlots.size()) _teamSlots[place + 1]->SetAddEnabled(next.Add, next.OnlineFriend);
}

}  // namespace Skelder
