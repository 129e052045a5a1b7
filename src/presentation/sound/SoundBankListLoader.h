#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Names.h"
#include "engine/SceneObject.h"
#include "engine/Signal.h"
#include "engine/Template.h"

namespace Skelder {

// The name of a sound bank. Each is a file in content/sounds/.
struct SoundBank {
  SoundBankName Name;
  bool IsValid() const { return !Name.empty(); }
  // Loads the bank and reports whether its sounds can be played: some frames later, or at once if there is
  // nothing to load.
  void LoadAsync(World& world, std::function<void(const SoundBank&, bool loaded)> completion) const;
  void ReadFrom(const JsonValue& json) { Name.ReadFrom(json); }
};

enum class SoundBankLoadTiming : int32_t { OnCreate, OnStart, Custom };
constexpr auto EnumTable(SoundBankLoadTiming) {
  using enum SoundBankLoadTiming;
  return EnumNames<SoundBankLoadTiming>({{"OnCreate", OnCreate}, {"OnStart", OnStart}, {"Custom", Custom}});
}

// Loads several banks and reports when all of them are done.
class SoundBankListLoader final : public Component {
public:
  SoundBankLoadTiming loadTiming = SoundBankLoadTiming::OnCreate;
  std::vector<SoundBank> soundBanks;
  BoundAction onLoadFinish;  // for templates
  static constexpr auto Fields = FieldList(Field("LoadTiming", &SoundBankListLoader::loadTiming),
                                           Field("SoundBanks", &SoundBankListLoader::soundBanks),
                                           Field("LoadFinish", &SoundBankListLoader::onLoadFinish));

  Signal<int32_t, int32_t> loadFinish;  // the numbers of banks with and without success

  // For loaders with the timing Custom.
  void LoadSoundBanks() {
    if (loadTiming == SoundBankLoadTiming::Custom) PerformSoundLoadBanks();
  }

protected:
  void Awake() override {
    if (loadTiming == SoundBankLoadTiming::OnCreate) PerformSoundLoadBanks();
  }
  void Start() override {
    if (loadTiming == SoundBankLoadTiming::OnStart) PerformSoundLoadBanks();
  }

private:
  void PerformSoundLoadBanks();
};

}  // namespace Skelder
