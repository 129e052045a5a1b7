// Links: core engine_sound
#include <benchmark/benchmark.h>

#include "core/AssetBundleLibrary.h"
#include "engine/sound/RecordingSound.h"
#include "engine/sound/SoundEngine.h"

namespace Skelder {
namespace {

// The time that sounds cost the game's thread in each frame. The device mixes them on its own thread.
void AFrameWithSixtySoundsAndMusic(benchmark::State& state) {
  auto content = AssetBundleLibrary::OpenLocalBundle();
  RecordingSound device;
  World world;
  auto& engine = world.AddService<SoundEngine>(world, device, *content);
  int waiting = 3;
  for (const char* bank : {"Music", "Weapons", "Movement"}) engine.LoadBank(bank, [&](bool) { waiting--; });
  while (waiting) world.Advance(1. / 60);
  engine.Listener = &world.Create("Ears");
  engine.Post("MusicGameplayStart", world.Create("Music"));
  std::vector<SceneObject*> objects;
  for (int i = 0; i < 60; i++) {
    objects.push_back(&world.Create("Player"));
    objects.back()->SetPosition({static_cast<float>(i % 8), 0, static_cast<float>(i / 8)});
    engine.Post("CharacterFootstepSlide", *objects.back());
  }
  int frame = 0;
  for (auto _ : state) {
    float step = ++frame % 2 ? 0.1f : -0.1f;
    for (SceneObject* object : objects) object->SetPosition(object->Position() + Vec3{step, 0, 0});
    if (frame % 8 == 0) device.Finish();  // a sixteenth is over
    engine.BeforeFrame();
  }
  state.counters["voices"] = static_cast<double>(device.Voices.size());
}
BENCHMARK(AFrameWithSixtySoundsAndMusic)->Unit(benchmark::kMicrosecond);

void ASixteenthOfMusic(benchmark::State& state) {
  auto content = AssetBundleLibrary::OpenLocalBundle();
  auto bank = BankContent::Load(*content, "Music", SoundMix::Load(*content));
  Random random;
  Musicians musicians(std::make_shared<Orchestra>(bank.Scores.at("Match")), random);
  for (auto _ : state) benchmark::DoNotOptimize(musicians.PlaySixteenth("Combat_Final"));
}
BENCHMARK(ASixteenthOfMusic)->Unit(benchmark::kMicrosecond);

// This happens once at the start of the game, on other threads.
void MakingABank(benchmark::State& state, const std::string& name) {
  auto content = AssetBundleLibrary::OpenLocalBundle();
  auto bank = BankContent::Load(*content, name, SoundMix::Load(*content));
  double seconds = 0;
  for (auto _ : state) {
    seconds = 0;
    RenderBank(bank, [&](const std::string&, const Samples& samples) {
      seconds += static_cast<double>(samples.size()) / SamplesPerSecond;
      return true;
    });
    for (const auto& [score, sheet] : bank.Scores) Orchestra orchestra(sheet);
  }
  state.counters["seconds of sound"] = seconds;
}
BENCHMARK_CAPTURE(MakingABank, Voices, std::string("Voices"))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakingABank, Weapons, std::string("Weapons"))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakingABank, Arena, std::string("Arena"))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakingABank, Music, std::string("Music"))->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Skelder
