#pragma once

#include "characters/Hit.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

// Plays a sound when a thing in the arena is hit.
class HitObjectSound final : public Component, public IHit {
public:
  // The pellets of a shot arrive one after another, but are heard as one hit.
  void OnReceiveHit(const HitData& hit) override {
    const bool isKnown = std::exchange(_lastHit, hit.HitId) == hit.HitId;
    if (!isKnown || hit.HitId == HitData::NoHitId) SoundEvents::Play(_soundEvent, GetObject());
  }

private:
  SoundEvent _soundEvent;
  int32_t _lastHit = HitData::NoHitId;

public:
  static constexpr auto Fields = FieldList(Field("Event", &HitObjectSound::_soundEvent));
};

}  // namespace Skelder
