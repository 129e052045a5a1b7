#pragma once

#include <string>

#include "core/CharactersConfigObject.h"
#include "core/GameBehaviour.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

struct HitData;
struct SpecialProperties;
enum class ChangeHealthOrigin : uint8_t;

// Plays the voice and the body sounds of a player's character. Some animals have a derived class.
class CharacterSoundController : public GameBehaviour {
public:
  // Adds the right class for the character, which speaks at once.
  static CharacterSoundController& Add(SceneObject& player, const CharacterObject& character);

  void PlayCharacterSound(SoundType type) { Say(type); }
  SoundEvent CharacterSoundEvent(SoundType type) const { return _characterObject->GetSoundEvent(type); }
  void OnHeal(ChangeHealthOrigin origin);

  virtual void StartSpecial(const SpecialProperties& special);
  virtual void StopSpecial(const SpecialProperties& special);
  virtual void OnStartPassiveSkillEffect();
  virtual void OnStopPassiveSkillEffect() {}
  virtual void OnReceiveHit(const HitData& hit);
  virtual void HandleAnimationEvent(const std::string& event);
  virtual void OnDied();

protected:
  PlayingId Say(SoundType type) { return SoundEvents::Play(CharacterSoundEvent(type), GetObject()); }

private:
  const CharacterObject* _characterObject = nullptr;
};

}  // namespace Skelder
