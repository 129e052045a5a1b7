// Links: core metagame
#include <benchmark/benchmark.h>

#include "core/GameConfig.h"
#include "metagame/MetagameDataCollection.h"

namespace Skelder {
namespace {

// Reads everything that the game needs at its start from the packed file. It should take at most 100 ms.
void AllConfiguration(benchmark::State& state) {
  for (auto _ : state) {
    AssetBundleWrapper bundle(AssetBundleLibrary::OpenLocalBundle());
    GameConfig config(bundle);
    MetagameDataCollection shown(bundle);
    auto texts = LoadJson<std::map<std::string, std::string>>(
        *bundle.Content().Read("Localization/pt-BR.json"), "Localization/pt-BR.json");
    benchmark::DoNotOptimize(config.CharactersConfig.CharacterObjects().size() +
                             shown.LeaguesConfig->LeagueConfigObject.size() + shown.MetagameItems->Count() +
                             texts.size());
  }
}
BENCHMARK(AllConfiguration)->Unit(benchmark::kMillisecond);

void ProfileOfASkill(benchmark::State& state) {
  AssetBundleWrapper bundle(AssetBundleLibrary::OpenLocalBundle());
  GameConfig config(bundle);
  const SkillObject& bow = config.SkillsConfig.GetFirstSubCategorySkillObject(SkillCategory::Bow);
  for (auto _ : state) benchmark::DoNotOptimize(bow.GetSkillProfile(SkillRarity::Epic));
}
BENCHMARK(ProfileOfASkill);

}  // namespace
}  // namespace Skelder
