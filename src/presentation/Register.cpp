#include "presentation/Register.h"

#include "presentation/ArenaGround.h"
#include "presentation/LandSounds.h"
#include "presentation/SetMaterialParam.h"
#include "presentation/SimpleRotator.h"
#include "presentation/arena/BuildingController.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

void AddPresentationComponents(ComponentRegistry& registry) {
  registry.Add<ArenaGround>();
  registry.Add<BuildingCeilController>();
  registry.Add<BuildingController>();
  registry.Add<LandSounds>();
  registry.Add<SetMaterialParam>();
  registry.Add<SimpleRotator>();
  RegisterSoundComponents(registry);
  AddMaterialActions(registry);
}

}  // namespace Skelder
