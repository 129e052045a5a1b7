#pragma once

#include "core/GameBehaviour.h"
#include "core/GameConfig.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

struct MatchOnScreen;

void HearCrate(SceneObject& crate, const MatchOnScreen& screen);

// Plays the sound that the content has for this consumable.
inline void PlayConsumable(const GameBehaviour& placed, SkillSubCategory kind, SoundType type) {
  const GameSkillsConfig& skills = placed.Core().Match.GameConfig->SkillsConfig;
  if (skills.HasSkillObject(SkillCategory::Consumable, kind))
    SoundEvents::Play(skills.GetSkillObject(SkillCategory::Consumable, kind).GetSoundEvent(type),
                      placed.GetObject());
}

}  // namespace Skelder
