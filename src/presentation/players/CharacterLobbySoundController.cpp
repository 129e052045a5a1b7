#include "presentation/players/CharacterLobbySoundController.h"

#include "core/CharactersConfigObject.h"
#include "presentation/players/CharacterRenderer.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void CharacterLobbySoundController::Setup(SceneObject& view, CharacterRenderer& renderer,
                                          const CharacterObject& character, bool firstSoundDisabled) {
  _view = &view;
  _characterObject = &character;
  _disableSound = firstSoundDisabled;
  _hasReactionAnimation = renderer.HasLobbyReactionAnimation();
  _reactions = {};
  if (!_hasReactionAnimation) return;
  _reactions = renderer.AnimationEvents().Connect([this](const std::string& event) {
    if (event == "LobbyReaction") PlayLobbyAnimationSound();
  });
}

void CharacterLobbySoundController::StartRandomSound() {
  if (_hasReactionAnimation) return;
  PlayLobbyAnimationSound();
  _randomSound.Stop();
  _randomSound = StartRoutine(Repeat());
}

void CharacterLobbySoundController::StopSound() {
  if (!_hasReactionAnimation) _randomSound.Stop();
}

void CharacterLobbySoundController::PlayLobbyAnimationSound() {
  if (std::exchange(_disableSound, false) || !_view || !_characterObject) return;
  SoundEvents::Play(_characterObject->GetSoundEvent(SoundType::CharacterVOCharSelect), *_view);
}

Routine CharacterLobbySoundController::Repeat() {
  while (true) {
    co_await Seconds(GetWorld().Effects.Range(6.f, 12.f));
    if (!IsActiveAndEnabled()) co_return;
    PlayLobbyAnimationSound();
  }
}

}  // namespace Skelder
