#pragma once

#include "characters/PlayerProfile.h"

namespace Skelder {

class SceneObject;

// Turns the items of a loadout into what they do to their player. Asked on the server and on every client.
class IGameplayAttributesFactory {
public:
  virtual ~IGameplayAttributesFactory() = default;
  virtual void Inject(const std::vector<PlayerProfile::Item>& items, SceneObject& player) = 0;
};

}  // namespace Skelder
