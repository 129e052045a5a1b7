#pragma once

#include "skills/specials/LastingSpecial.h"

namespace Skelder {

// The player stands still and charges until it releases the button. Then it dashes; the longer it has
// charged, the further.
class ChargedDashController final : public LastingSpecial {
public:
  // `held` comes from the client. It counts at most as long as the time since the button was pressed here.
  void Release(Skelder::Tick at, Vec2 direction, Ticks held);
  // Always false, because the button must still react to its release.
  bool IsInUse(SkillSubCategory) const override { return false; }

protected:
  SpecialProperties Shown(const SkillProfile& skill) const override;
  Ticks DurationOf(const SkillProfile&) const override { return Ticks(32767); }
  void OnBegin(const SkillProfile& skill) override;
};

}  // namespace Skelder
