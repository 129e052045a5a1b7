/*
 * Picks a graphics level, applies it to the stage and remembers it. The constructor takes the
 * saved level if there is one; otherwise it compares the hardware with the needs of each level and
 * saves the result, so later starts skip the comparison. Every change goes through
 * ApplyQualityLevel, which keeps _level within the list.
 */
#include "presentation/QualityManager.h"

#include <cstdlib>
#include <thread>
#include <unistd.h>

#include "engine/Json.h"
#include "engine/Preferences.h"
#include "engine/Template.h"
#include "engine/WholeFile.h"
#include "engine/view/Stage.h"
#include "services/IAnalytics.h"

namespace Skelder {

namespace {

int MegabytesOfMemory() {
  // Divides before it multiplies to keep the numbers smaller: 2097152 pages of 4096 bytes become
  // 2048, then 8388608, then 8192 MB.
  return static_cast<int>(sysconf(_SC_PHYS_PAGES) / 1024 * sysconf(_SC_PAGESIZE) / 1024);
}

int MegahertzOfProcessor() {
  if (const auto kilohertz = ReadWholeFile("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq"))
    return std::atoi(kilohertz->c_str()) / 1000;
  // Virtual machines may not have this file.
  const std::string processors = ReadWholeFile("/proc/cpuinfo").value_or("");
  // If the first search fails, the second starts at npos and fails too. From "cpu MHz : 2400.000"
  // atoi reads 2400, as it skips the space and stops at the dot.
  const size_t line = processors.find("cpu MHz"), value = processors.find(':', line);
  return line == std::string::npos || value == std::string::npos ? 0 : std::atoi(&processors[value + 1]);
}

}  // namespace

Hardware Hardware::Of(const Stage& stage) {
  const GraphicsCard card = stage.View().Picture().Card();
  return {static_cast<int>(card.OpenGlEs >= 3 ? ShaderLevel::OpenGLES3 : ShaderLevel::OpenGLES2),
          card.MemoryMegabytes, MegabytesOfMemory(), MegahertzOfProcessor(),
          static_cast<int>(std::thread::hardware_concurrency())};
}

QualityManager::QualityManager(IContent& content, Stage& stage, Preferences& preferences,
                               const Hardware& hardware, IAnalytics& analytics)
    : _qualities(content.Load<QualityLevels>("config/GraphicsQuality.json").qualities),
      _stage(stage),
      _preferences(preferences) {
  // Must come before a level is applied: with an empty list the upper limit of the clamp would be
  // -1.
  if (_qualities.empty()) throw ContentError("config/GraphicsQuality.json: expected at least one level");
  if (preferences.HasKey(KeySavedQualityLevel)) {
    ApplyQualityLevel(preferences.GetInt(KeySavedQualityLevel), false);
  } else {
    ApplyQualityLevel(AutomaticLevel(hardware, analytics), true);
  }
}

int QualityManager::AutomaticLevel(const Hardware& hardware, IAnalytics& analytics) const {
  EventParameters unknown;
  for (const auto& [name, value] : {std::pair{"graphicsShaderLevel", hardware.GraphicsShaderLevel},
                                    std::pair{"graphicsMemorySize", hardware.GraphicsMemorySize},
                                    std::pair{"systemMemorySize", hardware.SystemMemorySize},
                                    std::pair{"processorFrequency", hardware.ProcessorFrequency},
                                    std::pair{"processorCount", hardware.ProcessorCount}})
    if (value < 1) unknown[name] = int64_t{value};
  // One unknown value is enough to choose the lowest level, and the event carries only the unknown
  // ones.
  if (!unknown.empty()) {
    analytics.OneTimeEvent("QualityDataError", &unknown);
    return 0;
  }
  // From the highest level down, so the first whose needs are all met is the best. Four processors
  // fail a level that needs six, however much memory there is.
  for (int level = LevelCount() - 1; level >= 0; level--) {
    const Skelder::Quality& least = _qualities[static_cast<size_t>(level)];
    if (hardware.GraphicsShaderLevel >= static_cast<int>(least.shaderLevel) &&
        hardware.GraphicsMemorySize >= least.graphicsMemory &&
        hardware.SystemMemorySize >= least.systemMemory && hardware.ProcessorCount >= least.processorCount &&
        hardware.ProcessorFrequency >= least.processorFrequency)
      return level;
  }
  analytics.OneTimeEvent("BelowMinimumRequirement");
  return 0;
}

void QualityManager::ApplyQualityLevel(int newLevel, bool save) {
  // With three levels, a saved 5 becomes 2. This comes first because Quality() below reads _level.
  _level = std::clamp(newLevel, 0, LevelCount() - 1);
  _stage.Quality = {Quality().pictureScale, Quality().pictureSamples, Quality().shaderLOD};
  if (save) {
    _preferences.SetInt(KeySavedQualityLevel, _level);
    _preferences.Save();
  }
  // Comes last, so that listeners find the new level already in the stage.
  OnQualityChanged();
}

bool QualityManager::Step(int by, bool save) {
  const int before = _level;
  // At either end the clamp leaves the level as it was: the result is false, but the signal is
  // still raised.
  ApplyQualityLevel(_level + by, save);
  return _level != before;
}

}  // namespace Skelder
