#include "presentation/Register.h"

#include "presentation/ArenaGround.h"
#include "presentation/LandSounds.h"
#include "presentation/SetMaterialParam.h"
#include "presentation/SimpleRotator.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void AddPresentationComponents(ComponentRegistry& registry) {
  registry.Add<ArenaGround>();
  registry.Add<LandSounds>();
  registry.Add<SetMaterialParam>();
  registry.Add<SimpleRotator>();
  RegisterSoundComponents(registry);
  AddMaterialActions(registry);
}

}  // namespace Skelder
