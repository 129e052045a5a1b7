#include "match/BiomeObjects.h"

#include "engine/World.h"
#include "match/BiomeManager.h"

namespace Skelder {

void BiomeIdentifier::StartCallback() {
  if (Core().BiomeManager) Core().BiomeManager->InjectObject(&GetObject(), BiomeType, Id);
  GetWorld().Destroy(this);
}

}  // namespace Skelder
