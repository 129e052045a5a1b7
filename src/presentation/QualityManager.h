#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Fields.h"
#include "engine/Signal.h"

namespace Skelder {

class IAnalytics;
class IContent;
class Preferences;
class Stage;

enum class ShaderLevel { OpenGLES2 = 20, OpenGLES3 = 35, Metal = 45 };
constexpr auto EnumTable(ShaderLevel) {
  return EnumNames<ShaderLevel>({{"OpenGLES2", ShaderLevel::OpenGLES2},
                                 {"OpenGLES3", ShaderLevel::OpenGLES3},
                                 {"Metal", ShaderLevel::Metal}});
}

// A level of graphics quality, and what a device needs at least for it.
struct Quality {
  std::string name;
  std::vector<std::string> features;  // features that are shown; renderers ask for them by name
  int shaderLOD = 0;                  // passes of shaders with a greater "Detail" are left out
  float pictureScale = 1;             // as a share of the window's width and height
  int pictureSamples = 1;             // for each pixel
  int capFps = 60;                    // unless the player has chosen another number

  ShaderLevel shaderLevel = ShaderLevel::OpenGLES2;
  int graphicsMemory = 0, systemMemory = 0;  // MB
  int processorFrequency = 0;                // MHz
  int processorCount = 0;
  static constexpr auto Fields = FieldList(
      Field("Name", &Quality::name), Field("Features", &Quality::features),
      Field("ShaderLOD", &Quality::shaderLOD), Field("PictureScale", &Quality::pictureScale),
      Field("PictureSamples", &Quality::pictureSamples), Field("CapFps", &Quality::capFps),
      Field("ShaderLevel", &Quality::shaderLevel), Field("GraphicsMemory", &Quality::graphicsMemory),
      Field("SystemMemory", &Quality::systemMemory),
      Field("ProcessorFrequency", &Quality::processorFrequency),
      Field("ProcessorCount", &Quality::processorCount));

  bool Has(std::string_view feature) const { return std::ranges::find(features, feature) != features.end(); }
};

// The levels in config/GraphicsQuality.json, the lowest first.
struct QualityLevels {
  std::vector<Quality> qualities;
  static constexpr auto Fields = FieldList(Field("Qualities", &QualityLevels::qualities));
};

// The device's hardware. A value below 1 means that it is unknown or that the device has no such part.
struct Hardware {
  int GraphicsShaderLevel = 0, GraphicsMemorySize = 0, SystemMemorySize = 0, ProcessorFrequency = 0,
      ProcessorCount = 0;
  static Hardware Of(const Stage& stage);
};

// The level of graphics quality. The player can choose it; at the first start, the device's hardware decides.
// A service of each world that is drawn.
class QualityManager {
public:
  static constexpr const char* KeySavedQualityLevel = "QualityLevel";

  QualityManager(IContent& content, Stage& stage, Preferences& preferences, const Hardware& hardware,
                 IAnalytics& analytics);

  const Skelder::Quality& Quality() const { return _qualities[static_cast<size_t>(_level)]; }
  int Level() const { return _level; }
  int LevelCount() const { return static_cast<int>(_qualities.size()); }

  void ApplyQualityLevel(int newLevel, bool save);
  // Returns true if the level has changed.
  bool IncreaseQuality(bool save) { return Step(1, save); }
  bool DecreaseQuality(bool save) { return Step(-1, save); }

  // Raised whenever a level is applied, even if it is the same as before.
  Signal<> OnQualityChanged;

private:
  bool Step(int by, bool save);
  int AutomaticLevel(const Hardware& hardware, IAnalytics& analytics) const;

  std::vector<Skelder::Quality> _qualities;
  Stage& _stage;
  Preferences& _preferences;
  int _level = 0;
};

}  // namespace Skelder
