#pragma once

#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "engine/Signal.h"

namespace Skelder {

class CharacterRenderer;
struct CharacterObject;

// The voice of a character on the screens of the menu.
class CharacterLobbySoundController final : public Component {
public:
  // The sounds come from `view`. `firstSoundDisabled` leaves out the first one, for a screen that opens with
  // the character already there.
  void Setup(SceneObject& view, CharacterRenderer& renderer, const CharacterObject& character,
             bool firstSoundDisabled);
  // Plays a voice now, and then every 6 to 12 seconds. Does nothing for characters whose animations have
  // their own voices.
  void StartRandomSound();
  void StopSound();

private:
  void PlayLobbyAnimationSound();
  Routine Repeat();

  Ref<SceneObject> _view;
  const CharacterObject* _characterObject = nullptr;
  bool _disableSound = false, _hasReactionAnimation = false;
  RoutineHandle _randomSound;
  Connection _reactions;
};

}  // namespace Skelder
