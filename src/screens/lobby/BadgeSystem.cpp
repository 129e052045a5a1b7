#include "screens/lobby/BadgeSystem.h"

#include <algorithm>

#include "engine/Log.h"
#include "screens/lobby/CanShow.h"

namespace Skelder {

void BadgeView::Bind(Elements& elements) {
  elements.Find("Mark", _badge);
  elements.Find("Label", _label);
  _badge->SetActive(false);
}

void BadgeView::Start() {
  if (Type == BadgeType::None) return LogError("Untyped Badge [" + GetObject().Name + "]");
  if (auto* system = GetWorld().FindService<BadgeSystem>()) system->Register(*this);
}

void BadgeView::SetAmount(int32_t amount) {
  _badge->SetActive(amount > 0);
  _label->Value = amount == 1 ? "!" : std::to_string(amount);
}

BadgeSystem::BadgeSystem(const SharedObjects& shared) : _shared(shared) {
  const MetagameCacheCollection& caches = shared.Clients.Caches;
  _inventoryChanged = caches.InventoryCache->AddCacheObserverCallback([this](auto&) { UpdateBadges(); });
  _shopChanged = caches.ShopCache->AddCacheObserverCallback([this](auto&) { UpdateBadges(); });
}

BadgeSystem::~BadgeSystem() {
  _polling.Stop();
}

void BadgeSystem::Register(BadgeView& badge) {
  std::erase_if(_registeredBadges, [](const Ref<BadgeView>& known) { return !known; });
  const bool isFirst = _registeredBadges.empty();
  _registeredBadges.push_back(&badge);
  badge.SetAmount(GetBadgeNumber(badge.Type));
  if (!isFirst) return;
  _polling.Stop();
  _polling = badge.GetWorld().StartRoutine(Poll());
}

// Only counts what this version of the game can show. No screen has the rest, so its badge would never go.
int32_t BadgeSystem::GetBadgeNumber(BadgeType type) const {
  const MetagameCacheCollection& caches = _shared.Clients.Caches;
  const auto countCharacters = [&](auto&& waits) {
    const CharactersConfigObject& known = _shared.GameConfig->CharactersConfig;
    return static_cast<int32_t>(
        std::ranges::count_if(caches.InventoryCache->Characters, [&](const MetagameCharacter& character) {
          return known.IsEnabled(character.Id) && waits(character);
        }));
  };
  switch (type) {
    case BadgeType::StoreFreeItem:
      return static_cast<int32_t>(
          std::ranges::count_if(caches.ShopCache->FreeChestsToOpen(),
                                [&](const ShopProduct& product) { return CanShow(_shared, product); }));
    case BadgeType::NewChar:
      return countCharacters([](const MetagameCharacter& character) { return character.IsNew; });
    case BadgeType::CharUpgrade:
      return countCharacters(
          [&](const MetagameCharacter& character) { return caches.InventoryCache->CanUpgrade(character); });
    case BadgeType::StoreNewOffer:
      return caches.ShopCache->HasNewDailyOffers() ? 1 : 0;
    default:
      return 0;
  }
}

void BadgeSystem::UpdateBadges() {
  std::erase_if(_registeredBadges, [](const Ref<BadgeView>& badge) { return !badge; });
  for (const auto& badge : _registeredBadges) badge->SetAmount(GetBadgeNumber(badge->Type));
}

// Checks less and less often, and only while there are badges.
Routine BadgeSystem::Poll() {
  constexpr int often = 11, lessOften = 21;
  for (int polls = 0; !_registeredBadges.empty(); polls++) {
    co_await Seconds(polls < often ? 1 : polls < lessOften ? 2 : 3.5);
    UpdateBadges();
  }
}

}  // namespace Skelder
