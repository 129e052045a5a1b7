#pragma once

#include "engine/Routine.h"
#include "engine/SceneObject.h"
#include "engine/Signal.h"

namespace Skelder {

class CharacterRenderer;
struct CharacterObject;

// The voice of a character that stands on a screen of the lobby.
class CharacterLobbySoundController final : public Component {
public:
  // It speaks from the view's object. The first voice can be left out, for a screen that opens with the
  // character already there.
  void Setup(SceneObject& view, CharacterRenderer& renderer, const CharacterObject& character,
             bool firstSoundDisabled);
  // Now, and then every 6 to 12 seconds. Characters whose reactions are clips speak with them instead.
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
