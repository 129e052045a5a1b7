// Links: protocol
#include <benchmark/benchmark.h>
#include <string>

#include "protocol/config_game_info.pb.h"

// The work of a client with a new configuration, before it can show the menu.
static void ParseGameConfigOfOneMegabyte(benchmark::State& state) {
  protos::ConfigGameInfo config;
  // The size is only checked after every hundred items, because computing it walks through the
  // whole message. The result is therefore up to one batch larger than a megabyte.
  while (config.ByteSizeLong() < 1'000'000) {
    for (int i = 0; i < 100; ++i) {
      auto* item = config.mutable_configitems()->add_items();
      // The new item is already counted here, so the keys start at item_1 and are all different.
      item->set_key("item_" + std::to_string(config.configitems().items_size()));
      for (const char* id : {"gorilla", "cat", "turtle", "kangaroo", "panda"}) item->add_charwhitelist(id);
      auto* effect = item->add_gameplayconfigs();
      effect->set_attribute("bonus_life");
      effect->set_operation("add");
      for (int level = 0; level < 7; ++level) effect->add_statbylevel(0.1f * level);
    }
  }
  std::string bytes = config.SerializeAsString();
  // Each iteration parses into a new message, so allocating and freeing its memory is part of the
  // measured time.
  for (auto _ : state) {
    protos::ConfigGameInfo parsed;
    if (!parsed.ParseFromString(bytes)) state.SkipWithError("can't parse");
    benchmark::DoNotOptimize(parsed);
  }
  state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(ParseGameConfigOfOneMegabyte)->Unit(benchmark::kMillisecond);
