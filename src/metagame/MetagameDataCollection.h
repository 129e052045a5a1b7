#pragma once

#include <optional>

#include "core/AppearanceConfig.h"
#include "core/AssetBundleLibrary.h"
#include "engine/Log.h"
#include "metagame/LeaguesConfigObject.h"
#include "metagame/MetagameItemDataMap.h"

namespace Skelder {

// How screens show the metagame: its leagues, and all that it hands out. Packaged with the game.
class MetagameDataCollection {
public:
  explicit MetagameDataCollection(IAssetBundleWrapper& bundleConfig) {
    Load(bundleConfig, "LeaguesConfigData", LeaguesConfig);
    Load(bundleConfig, "MetagameItem Data Map Asset", MetagameItems);
    Load(bundleConfig, "LoadoutItemAttributesObject", ItemCards);
  }

  // None when the package lacks it or holds something else under its name, which is logged.
  std::optional<LeaguesConfigObject> LeaguesConfig;
  std::optional<MetagameItemDataMap> MetagameItems;
  std::optional<LoadoutItemAttributesObject> ItemCards;

  // A league's badge, "" where there is none.
  std::string LeagueSprite(int32_t league) const {
    const LeagueObject* found = LeaguesConfig ? LeaguesConfig->GetLeagueObject(league) : nullptr;
    return found ? found->Sprite : "";
  }

private:
  template <class T>
  static void Load(IAssetBundleWrapper& bundle, const char* name, std::optional<T>& asset) {
    Guarded([&] {
      if (const auto document = bundle.LoadAsset(name)) asset = ReadJson<T>(document->Root());
    });
  }
};

}  // namespace Skelder
