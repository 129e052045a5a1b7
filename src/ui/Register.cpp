#include "ui/Register.h"

#include "engine/canvas/Register.h"
#include "ui/CellCollection.h"
#include "ui/GenericPopup.h"
#include "ui/LoadingScreen.h"
#include "ui/LocalizedText.h"
#include "ui/Relay.h"

namespace Skelder {

void AddUiComponents(ComponentRegistry& registry) {
  AddCanvasComponents(registry);
  registry.Add<CanvasView>();
  registry.Add<GenericPopupView>();
  registry.Add<ShortMessageView>();
  registry.Add<LoadingView>();
  registry.Add<LoadingBarView>();
  registry.Add<LocalizedText>();
  registry.Add<GlobalButton>();
  registry.Add<PrimaryButton>();
  registry.Add<GameModeButton>();
  registry.Add<WrapperButton>();
  registry.Add<RelayClick>();
  registry.Add<RelayOverlay>();
  registry.Add<TrackObjectClickListener>();
  registry.Add<ViewScreenAdapter>();
  registry.Add<AspectRatioTrigger>();
  registry.Add<InputListener>();
  registry.Add<CellView>();
  registry.Add<CellGrid>();
  registry.Add<UIShine>();
  registry.Add<UI_SpritePan>();
  registry.Add<NoiseShaker>();
}

}  // namespace Skelder
