#include "screens/options/NameRequestViewController.h"

#include "engine/canvas/CanvasSystem.h"
#include "metagame/PlayerName.h"
#include "presentation/sound/SoundsManager.h"
#include "screens/Popups.h"
#include "ui/ConfirmWithEnter.h"

namespace Skelder {

NameRequestViewController::NameRequestViewController(const ViewControllerFactory& screens)
    : ViewControllerOf(screens.View<"ui/NameRequestView">()), _screens(screens), _shared(screens.Shared) {
  _view->Name->OnChanged.ConnectForever([this](const std::string& name) { OnEditName(name); });
  _view->ConfirmButton->OnClick().ConnectForever([this] { ChangeName(); });
  ConfirmWithEnter(_view->Name->OnSubmitted, *_view->ConfirmButton);
  const std::string& current = _shared.Clients.Caches.PlayerCache->Name;
  if (IsPlayerName(current)) _view->Name->SetText(current, false);
  OnEditName(_view->Name->Text());
}

void NameRequestViewController::FocusName() {
  _view->GetWorld().Service<CanvasSystem>().Focus(_view->Name.Get());
}

void NameRequestViewController::OnEditName(const std::string& name) {
  _name = WithoutBlanks(name);
  _view->ConfirmButton->SetInteractable(IsPlayerName(_name));
}

void NameRequestViewController::ChangeName() {
  SoundsManager::Play(SoundType::ButtonOk, _view->GetObject());
  _view->ConfirmButton->SetInteractable(false);  // disabled until the answer arrives
  _shared.Clients.GetPlayerClient().ChangePlayerName(
      _name, _lifetime.Bind([this] { OnNameChanged(); }),
      _lifetime.Bind([this](const std::string& code) { OnFailed(code); }));
}

void NameRequestViewController::OnFailed(const std::string& code) {
  LogError("failed to change user name with code: " + code);
  if (!_view) return;
  if (!IsUncertain(code)) return ShowError();
  // The reload shows whether the backend has saved the name.
  const auto& cache = _shared.Clients.Caches.PlayerCache;
  _reload = cache->AddCacheObserverCallback([this, sent = cache->Name](const MetagamePlayerCache& player) {
    _reload.Disconnect();
    player.Name == sent ? OnNameChanged() : ShowError();
  });
}

void NameRequestViewController::ShowError() {
  OnEditName(_view->Name->Text());
  PresentViewController(_screens.CreateAutoDestroyablePopupViewController(
      "onboarding_error_change_name_popup_title", "onboarding_error_change_name_popup_message",
      [this] { FocusName(); }));
}

void NameRequestViewController::OnNameChanged() {
  if (!_view) return;
  auto& preferences = _view->GetWorld().Service<PlayerPreferences>();
  preferences.AlreadyChangedPlayerName = true;
  preferences.ChampionshipNameDefined = true;
  _shared.Analytics.ChangeName(_name);
  DismissAndDestroy();
}

// A player without a name can't leave, because the menu would ask again.
void NameRequestViewController::OnBackPressed() {
  if (!std::dynamic_pointer_cast<IMenu>(parentViewController())) DismissAndDestroy();
}

}  // namespace Skelder
