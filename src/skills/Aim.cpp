#include "skills/Aim.h"

#include "engine/net/NetworkIdentity.h"

namespace Skelder {

void StopAiming(SceneObject& player) {
  player.Each<IAimWeapon>([](IAimWeapon& weapon) { weapon.StopAimRotation(); });
  if (player.Get<NetworkIdentity>()->IsLocalPlayer())
    player.Each<IHintWeapon>([](IHintWeapon& hints) { hints.HideAllHints(); });
}

}  // namespace Skelder
