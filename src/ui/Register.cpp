#include "ui/Register.h"

#include "engine/canvas/Register.h"
#include "ui/CellCollection.h"
#include "ui/CurrencyBurst.h"
#include "ui/GenericPopup.h"
#include "ui/LoadingScreen.h"
#include "ui/LocalizedText.h"
#include "ui/Relay.h"
#include "ui/TouchDrag.h"
#include "ui/UITween.h"

namespace Skelder {

namespace {

// An action "<component>.<name>" that templates can bind to buttons and events
template <class T, class Value>
void AddCall(ComponentRegistry& registry, const std::string& name, void (T::*call)(Value)) {
  registry.AddAction(std::string(TypeName<T>()) + "." + name,
                     [call](SceneObject& target, const JsonValue& value) {
                       T* component = target.Get<T>();
                       if (!component) value.Fail("an object with a " + std::string(TypeName<T>()));
                       (component->*call)(ReadJson<std::remove_cvref_t<Value>>(value));
                     });
}

void AddTweenComponents(ComponentRegistry& registry) {
  registry.Add<UITween_ActionPlayer>();
  registry.Add<UITween_OnEvent>();
  registry.Add<UITween_Button>();
  registry.Add<UITween_EventHandler>();
  registry.Add<UITween_PointerHandler>();
  registry.Add<UITween_CurrenciesToTarget>();
  registry.Add<UITween_Add_Currency>();
  AddCall(registry, "PlayActionByName", &UITween_ActionPlayer::PlayActionByName);
  AddCall(registry, "StopActionByName", &UITween_ActionPlayer::StopActionByName);
  AddCall(registry, "PlayTo", &UITween_Add_Currency::PlayTo);
  AddCall(registry, "PlayAdd", &UITween_Add_Currency::PlayAdd);
  registry.AddAction("UITween_CurrenciesToTarget.Play", [](SceneObject& target, const JsonValue& value) {
    auto* emitter = target.Get<UITween_CurrenciesToTarget>();
    if (!emitter) value.Fail("an object with a UITween_CurrenciesToTarget");
    emitter->Play();
  });
}

}  // namespace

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
  registry.Add<TouchDrag>();
  registry.Add<ScrollObserver>();
  AddTweenComponents(registry);
}

}  // namespace Skelder
