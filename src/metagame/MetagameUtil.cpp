#include "metagame/MetagameUtil.h"

#include <algorithm>

#include "metagame/MetagameItemCache.h"
#include "protocol/config_game_info.pb.h"

namespace Skelder::MetagameUtil {

namespace {

struct Time {
  explicit Time(int64_t seconds)
      : Hours(std::max<int64_t>(0, seconds) / 3600),
        Minutes(std::max<int64_t>(0, seconds) / 60 % 60),
        Seconds(std::max<int64_t>(0, seconds) % 60) {}
  int64_t Hours, Minutes, Seconds;
};

std::string With(int64_t number, const char* unit) {
  return std::to_string(number) + unit;
}

}  // namespace

std::string PrettyStringFromSeconds(int64_t seconds) {
  const Time time(seconds);
  if (time.Hours > 23) return With(time.Hours / 24, "d ") + With(time.Hours % 24, "h");
  if (time.Hours > 0) return With(time.Hours, "h ") + With(time.Minutes, "m");
  if (time.Minutes > 0) return With(time.Minutes, "m ") + With(time.Seconds, "s");
  return With(time.Seconds, "s");
}

std::string SimplePrettyStringFromSeconds(int64_t seconds) {
  const Time time(seconds);
  return time.Hours > 0     ? With(time.Hours, "h")
         : time.Minutes > 0 ? With(time.Minutes, "m")
                            : With(time.Seconds, "s");
}

std::string ShortenTimeCharacters(const std::string& text, int size) {
  std::string shortened;
  for (char letter : text) {
    const bool isUnit = std::string_view("smhd").find(letter) != std::string_view::npos;
    shortened += isUnit ? "<size=" + std::to_string(size) + ">" + letter + "</size>" : std::string(1, letter);
  }
  return shortened;
}
std::string PrettierStringFromSeconds(int64_t seconds, int size) {
  return ShortenTimeCharacters(PrettyStringFromSeconds(seconds), size);
}
std::string SimplePrettierStringFromSeconds(int64_t seconds, int size) {
  return ShortenTimeCharacters(SimplePrettyStringFromSeconds(seconds), size);
}

float ItemBonus(const MetagameItemConfig& config, const std::string& itemKey, int32_t level) {
  const auto effects = config.GetConfigsGameplayItem(itemKey);
  const auto value = [&](size_t effect) {
    if (effect >= effects.size()) return 0.f;
    const auto& stats = effects[effect]->statbylevel();
    return level >= 1 && level <= stats.size() ? stats.Get(level - 1) : 0.f;
  };
  if (itemKey == "hp_recover_stand") return value(2) == 0 ? 0 : value(1) * 100 * (1 / value(2));
  if (itemKey == "redzone_invuln_time") return value(0) * 100 / 100;
  return value(0) * 100;
}

std::string ItemDescription(const LocalizationManager& texts, const MetagameItemConfig& config,
                            const std::string& itemKey, int32_t level) {
  return texts.GetLocalizedString(MetagameItem{.Key = itemKey}.LocKeyDesc(),
                                  ItemBonus(config, itemKey, level));
}

}  // namespace Skelder::MetagameUtil
