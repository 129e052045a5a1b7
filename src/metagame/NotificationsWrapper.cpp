#include "metagame/NotificationsWrapper.h"

#include "core/CollectionExtensions.h"
#include "core/PlayerPreferences.h"
#include "services/AppDateTime.h"
#include "services/LocalizationManager.h"

namespace Skelder {

namespace {

constexpr int64_t BattleDelay = 3 * 60 * 60;  // in seconds
constexpr int64_t ChestDelay = 30;
constexpr int64_t Day = 24 * 60 * 60;

const char* BattleTag(const PlayerPreferences& player) {
  constexpr int32_t lastFinalist = 16;
  if (player.NumberOfMatchesPlayed == 0) return "notification_battle_0";
  if (player.LastMatchRank == 1) return "notification_battle_1";
  return player.LastMatchRank <= lastFinalist ? "notification_battle_2" : "notification_battle_3";
}

}  // namespace

NotificationsWrapper::NotificationsWrapper(World& world, std::shared_ptr<MetagamePlayerCache> playerCache,
                                           std::shared_ptr<MetagameChestCache> chestCache)
    : _world(world), _playerCache(std::move(playerCache)), _chestCache(std::move(chestCache)) {
  auto& notifications = world.Service<Vorn::Notifications>();
  notifications.ClearRegisterLocalSchedulers();
  notifications.RegisterLocalScheduler([this] { return GetLocalNotifications(); });
}

NotificationsWrapper::~NotificationsWrapper() {
  _world.Service<Vorn::Notifications>().ClearRegisterLocalSchedulers();
}

NotificationsWrapper::List NotificationsWrapper::GetLocalNotifications() const {
  List list;
  ScheduleBattleNotifications(list);
  ScheduleChestsNotifications(list);
  return list;
}

void NotificationsWrapper::ScheduleBattleNotifications(List& list) const {
  const auto& texts = _world.Service<LocalizationManager>();
  const std::string tag = BattleTag(_world.Service<PlayerPreferences>());
  list.push_back({.Message = texts.GetLocalizedString(tag),
                  .Title = texts.GetLocalizedString(tag + "_title"),
                  .AnalyticsId = tag,
                  .FireUtcDate = AppDateTime::UtcNow(_world) + std::chrono::seconds(BattleDelay)});
}

void NotificationsWrapper::ScheduleChestsNotifications(List& list) const {
  struct Group {
    std::optional<int64_t> FirstDelay;  // nothing if there is nothing to remind of
    const char* Tag;
    const char* Message;
    std::vector<std::string> Titles;
  };
  const auto soonIf = [](bool waits) { return waits ? std::optional(ChestDelay) : std::nullopt; };
  const Group groups[] = {{soonIf(_chestCache->HasChestToOpen()),
                           "NOTIFICATION_CHEST_OPEN_NOW_",
                           "notification_chest_open",
                           {"notification_chest_open_title_1", "notification_chest_open_title_2"}},
                          {soonIf(_chestCache->HasChestToUnlock()),
                           "NOTIFICATION_CHEST_UNLOCK_NOW_",
                           "notification_chest_unlock",
                           {"notification_chest_unlock_title_1", "notification_chest_unlock_title_2"}},
                          {_chestCache->HasUnlockingChest(),
                           "NOTIFICATION_CHEST_UNLOCKING_NOW_",
                           "notification_chest_open",
                           {"notification_chest_unlocking_title_1", "notification_chest_unlocking_title_2",
                            "notification_chest_unlocking_title_3"}}};
  const auto& texts = _world.Service<LocalizationManager>();
  for (const Group& group : groups) {
    if (!group.FirstDelay) continue;
    for (const int64_t delay : {*group.FirstDelay, Day, 2 * Day, 3 * Day})
      list.push_back(
          {.Message = texts.GetLocalizedString(group.Message, _playerCache->Name),
           .Title = texts.GetLocalizedString(CollectionExtensions::RandomOf(_world.Effects, group.Titles)),
           .AnalyticsId = group.Tag + std::to_string(delay),
           .FireUtcDate = AppDateTime::UtcNow(_world) + std::chrono::seconds(delay)});
  }
}

}  // namespace Skelder
