/*
 * Ends a player's aim by telling each of its aim weapons and hint weapons.
 */
#include "skills/Aim.h"

#include "engine/SceneObject.h"

namespace Skelder {

void StopAiming(SceneObject& player) {
  player.Each<IAimWeapon>([](IAimWeapon& weapon) { weapon.StopAimRotation(); });
  player.Each<IHintWeapon>([](IHintWeapon& hints) { hints.HideAllHints(); });
}

}  // namespace Skelder
