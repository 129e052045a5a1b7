#include "screens/chests/ChestPopupViewController.h"

#include "engine/Tween.h"

namespace Skelder {

namespace {

// Cards that no epic item takes are for rare ones, and those that no rare item takes are for any.
ChestPopupInfo PromiseOf(const MetagameChest& chest, const MetagameChestConfig& config,
                         const MetagameItemCache& items) {
  ChestPopupInfo promise = config.GetChestPopupInfo(chest.Type, chest.League);
  const auto canHold = [&](MetagameRarityType least) {
    return !items.ItemsToFind(chest.League, least, 1).empty();
  };
  if (!canHold(MetagameRarityType::Epic)) promise.MinRares += std::exchange(promise.MinEpics, 0);
  if (!canHold(MetagameRarityType::Rare)) promise.MinRares = 0;
  return promise;
}

}  // namespace

ChestPopupViewController::ChestPopupViewController(const ViewControllerFactory& screens, int32_t slot)
    : ViewControllerOf(screens.View<"ui/ChestPopupView">()),
      _screens(screens),
      _shared(screens.Shared),
      _slot(slot) {}

const MetagameChest* ChestPopupViewController::Chest() const {
  const auto& chests = _shared.Clients.Caches.ChestCache->MatchChests;
  const bool isThere = _slot >= 0 && static_cast<size_t>(_slot) < chests.size();
  return isThere && !chests[static_cast<size_t>(_slot)].IsNull() ? &chests[static_cast<size_t>(_slot)]
                                                                 : nullptr;
}

ChestState ChestPopupViewController::GetState() const {
  const MetagameChest* chest = Chest();
  if (!chest) return ChestState::None;
  if (chest->IsUnlocked()) return ChestState::ReadyToOpen;
  if (chest->IsUnlocking()) return ChestState::Unlocking;
  return _shared.Clients.Caches.ChestCache->HasUnlockingChest() ? ChestState::OtherUnlocking
                                                                : ChestState::CanUnlock;
}

void ChestPopupViewController::Present() {
  _view->OnUpdate = [this] { Refresh(); };
  const MetagameChest* chest = Chest();
  if (!chest) return;  // the popup closes itself in the first frame
  _view->StartUnlockButton().OnClick().ConnectForever([this] { StartUnlockingChest(); });
  _view->OpenNowButton().OnClick().ConnectForever([this] { TryOpenChest(); });
  _view->CloseButton().OnClick.ConnectForever([this] { Close(); });
  _view->Relay().BackgroundClicked.ConnectForever([this] { Close(); });

  const MetagameChestConfig& config = _shared.Clients.Config->ChestConfig;
  const MetagameItemDataMap& items = *_shared.Data.MetagameItems;
  const MetagameItemData* look = items.TryGetById(MetagameItemDataMap::GetChestId(chest->Type));
  if (!look) look = items.TryGetById("common_chest");
  _view->SetupChest(items.TryGetChestSprite(chest->Type), look ? look->Name : "");
  _view->SetupLeague(chest->League, _shared.Data.LeagueSprite(chest->League));
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  _view->SetupContent(PromiseOf(*chest, config, *caches.ItemCache),
                      !caches.InventoryCache->CharactersToFind(chest->League).empty());
  _view->SetTimeToUnlock(config.GetTotalSecondsToOpen(chest->Type));
  _view->SetupState(_state = GetState());
  ShowTimeLeft(chest->GetRemainingTime());
}

void ChestPopupViewController::Refresh() {
  const ChestState state = GetState();
  if (state == ChestState::None || state == ChestState::ReadyToOpen) return Close();
  if (state != _state) _view->SetupState(_state = state);
  ShowTimeLeft(Chest()->GetRemainingTime());
}

void ChestPopupViewController::ShowTimeLeft(int64_t seconds) {
  _view->SetUnlockingTimeLeft(seconds);
  _view->SetOpenNowGems(_shared.Clients.Config->ChestConfig.GetGemsForTime(seconds));
}

void ChestPopupViewController::StartUnlockingChest() {
  if (GetState() != ChestState::CanUnlock) return;
  _shared.Clients.GetChestClient().UnlockMatchChest(
      _slot,
      [&analytics = _shared.Analytics, type = Chest()->Type, league = Chest()->League] {
        analytics.StartOpeningChest(type, league);
      },
      // The device's clock was set since the login, and another chest still unlocks. Without a reload, the
      // game would count down for hours, and the chest would still be locked.
      [&clients = _shared.Clients](const std::string& code) {
        if (code == QuentaCodes::PRECONDITION_FAILED) clients.LoadAnew();
      });
  if (!_isTutorial) return Close();
  Refresh();
  LeadTo(_view->OpenNowButton());
}

void ChestPopupViewController::TryOpenChest() {
  const MetagameChestCache& cache = *_shared.Clients.Caches.ChestCache;
  if (!Chest() || presentedViewController()) return;
  if (cache.CanOpenMatchChest(_slot)) return OpenMatchChest();
  _screens.OpenOver(*this, OfferPopup,
                    {.Location = "chest", .PriceGems = cache.GetGemsPriceForChest(_slot), .Success = [this] {
                       OpenMatchChest();
                     }});
}

void ChestPopupViewController::OpenMatchChest() {
  const MetagameChest* chest = Chest();
  if (!chest) return Close();
  const auto self = shared_from_this();
  const ViewControllerFactory& screens = _screens;
  const MetagameChest opened = *chest;
  Close();
  screens.Open(OpenChest, {.Chest = opened});
}

void ChestPopupViewController::Close() {
  _view->OnUpdate = nullptr;
  DismissAndDestroy();
}

void ChestPopupViewController::SetupTutorial() {
  _isTutorial = true;
  LeadTo(_view->StartUnlockButton());
}

// Wait for the next frame, in which the buttons have their positions.
void ChestPopupViewController::LeadTo(PrimaryButton& button) {
  _view->TutorialOverlayer().HideAll();
  DelayedCall(_view->GetObject(), 0.008, [this, &button] {
    _view->TutorialOverlayer().ShowHold(button.GetObject());
    _view->TutorialOverlayer().ShowSign(*button.Get<RectTransform>());
  });
}

void ChestPopupViewController::SetRelayTarget(RectTransform& target) {
  _view->Relay().Setup(
      target, [this] { Close(); }, RelayOverlay::Shape::Rectangle);
}

}  // namespace Skelder
