#pragma once

#include "characters/Hit.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

// Plays a sound when a thing in the arena is hit.
class HitObjectSound final : public Component, public IHit {
public:
  void OnReceiveHit(const HitData&) override { SoundEvents::Play(_soundEvent, GetObject()); }

private:
  SoundEvent _soundEvent;

public:
  static constexpr auto Fields = FieldList(Field("Event", &HitObjectSound::_soundEvent));
};

}  // namespace Skelder
