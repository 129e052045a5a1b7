#include "ui/Register.h"

#include "engine/TemplateCall.h"
#include "engine/canvas/Register.h"
#include "ui/CellCollection.h"
#include "ui/CurrencyBurst.h"
#include "ui/GenericPopup.h"
#include "ui/IconCell.h"
#include "ui/LoadingScreen.h"
#include "ui/LocalizedText.h"
#include "ui/Overlayer.h"
#include "ui/Relay.h"
#include "ui/StickerView.h"
#include "ui/TouchDrag.h"
#include "ui/UITween.h"
#include "ui/WaitOverlay.h"

namespace Skelder {

namespace {

// Lets templates play or stop an action by its name.
void AddCallByName(ComponentRegistry& registry, std::string call,
                   void (UITween_ActionPlayer::*method)(const std::string&)) {
  registry.AddAction(std::move(call), [method](SceneObject& target, const JsonValue& name) {
    auto* player = target.Get<UITween_ActionPlayer>();
    if (!player) name.Fail("an object with a UITween_ActionPlayer");
    player->NeedAction(name.AsString(), name.Where());
    return [method, called = Ref(player), given = name.AsString()] { std::invoke(method, *called, given); };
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
  AddCall(registry, "UITween_ActionPlayer.PlayActions", &UITween_ActionPlayer::PlayActions);
  AddCallByName(registry, "UITween_ActionPlayer.PlayActionByName", &UITween_ActionPlayer::PlayActionByName);
  AddCall(registry, "UITween_ActionPlayer.PlayActionByID", &UITween_ActionPlayer::PlayActionByID);
  AddCall(registry, "UITween_ActionPlayer.StopActions", &UITween_ActionPlayer::StopActions);
  AddCallByName(registry, "UITween_ActionPlayer.StopActionByName", &UITween_ActionPlayer::StopActionByName);
  AddCall(registry, "UITween_ActionPlayer.StopActionByID", &UITween_ActionPlayer::StopActionByID);
  AddCall(registry, "UITween_Add_Currency.Play", &UITween_Add_Currency::Play);
  AddCall(registry, "UITween_Add_Currency.PlayTo", &UITween_Add_Currency::PlayTo);
  AddCall(registry, "UITween_Add_Currency.PlayAdd", &UITween_Add_Currency::PlayAdd);
  AddCall(registry, "UITween_Add_Currency.Stop", &UITween_Add_Currency::Stop);
  AddCall(registry, "UITween_CurrenciesToTarget.Play", &UITween_CurrenciesToTarget::Play);
  AddCall(registry, "UITween_CurrenciesToTarget.Stop", &UITween_CurrenciesToTarget::Stop);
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
  registry.Add<StickerView>();
  registry.Add<IconCell>();
  registry.Add<WaitOverlay>();
  registry.Add<RelayClick>();
  registry.Add<RelayOverlay>();
  registry.Add<TutorialOverlay>();
  registry.Add<Overlayer>();
  registry.Add<TrackObjectClickListener>();
  registry.Add<ViewScreenAdapter>();
  registry.Add<AspectRatioTrigger>();
  registry.Add<InputListener>();
  registry.Add<CellView>();
  registry.Add<CellGrid>();
  registry.Add<UIShine>();
  registry.Add<UI_SpritePan>();
  registry.Add<NoiseShaker>();
  AddCall(registry, "NoiseShaker.Play", &NoiseShaker::Play);
  AddCall(registry, "NoiseShaker.PlaySpeed", &NoiseShaker::PlaySpeed);
  AddCall(registry, "NoiseShaker.Stop", &NoiseShaker::Stop);
  registry.Add<Pulse>();
  registry.Add<TouchDrag>();
  registry.Add<ScrollObserver>();
  AddTweenComponents(registry);
}

}  // namespace Skelder
