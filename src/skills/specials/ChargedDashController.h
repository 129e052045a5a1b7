#pragma once

#include "skills/specials/LastingSpecial.h"

namespace Skelder {

// The player stands still and charges until the button is released, then dashes: the longer, the further.
class ChargedDashController final : public LastingSpecial {
public:
  // `held` is the client's word. No more counts than has passed here since the press.
  void Release(Skelder::Tick at, Vec2 direction, Ticks held);
  // The button has to hear of its release.
  bool IsInUse(SkillSubCategory) const override { return false; }

protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  Ticks DurationOf(const SkillProfile&) const override { return Ticks(32767); }
  void OnBegin(const SkillProfile& skill) override;
};

}  // namespace Skelder
