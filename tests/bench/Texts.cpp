// Links: services services_server engine_http
#include <benchmark/benchmark.h>
#include <ctime>

#include "../services/OperatedDevice.h"
#include "services/LocalizationManager.h"
#include "services/RemoteAssetsClient.h"

namespace Skelder {
namespace {

// How long this thread has worked. Other programs on the machine don't change this.
double ThreadMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1000 + static_cast<double>(time.tv_nsec) / 1e6;
}

// Downloads as many texts as a large game has, while the game draws frames.
void ATableOf5000Texts(benchmark::State& state) {
  OperatedDevice device("-bench-texts");
  device.RunServer();
  double longest = 0, work = 0;
  int version = 0;
  const auto frame = [&](const RoutineHandle& routine) {
    while (routine.IsRunning()) {
      const auto start = std::chrono::steady_clock::now();
      const double before = ThreadMilliseconds();
      device.Game.Frame(0.016);
      const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
      longest = std::max(longest, taken.count());
      work = std::max(work, ThreadMilliseconds() - before);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  };
  LocalizationManager texts(device.Game, *device.Packaged, device.Stored, device.Folder + "/downloads");
  texts.Initialize("en-US");
  Vorn::RemoteAssetsClient client(device.Http, device.Url(), "skelder", 1);
  for (auto _ : state) {
    state.PauseTiming();
    std::string table = R"({"vorn_i18n_version": "9.)" + std::to_string(version++) + "\"";
    for (int i = 0; i < 5000; i++)
      table +=
          ", \"text_" + std::to_string(i) + R"(": "Strike, dash away, strike again, {0} times in a row.")";
    device.Write("Localization/en-US.json", table + "}");
    state.ResumeTiming();
    frame(device.Game.StartRoutine(texts.LoadLanguageStrings()));  // reads the texts of the last round
    frame(device.Game.StartRoutine(texts.DownloadStrings(client)));
    if (texts.GetLocalizedString("text_4999", 3) == "text_4999") state.SkipWithError("the table didn't come");
  }
  state.counters["longest frame, ms"] = longest;
  state.counters["its own work, ms"] = work;
}
BENCHMARK(ATableOf5000Texts)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace
}  // namespace Skelder
