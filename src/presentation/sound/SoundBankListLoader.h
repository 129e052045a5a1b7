#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/Signal.h"
#include "engine/Template.h"

namespace Skelder {

// The name of a bank: a file in content/sounds/.
struct SoundBank {
  std::string Name;
  bool IsValid() const { return !Name.empty(); }
  // Tells whether its events can be heard now: some frames later, or at once when there is no bank to load.
  void LoadAsync(World& world, std::function<void(const SoundBank&, bool loaded)> completion) const;
  void ReadFrom(const JsonValue& json) { Name = json.AsString(); }
};

enum class SoundBankLoadTiming : int32_t { OnCreate, OnStart, Custom };
constexpr auto EnumTable(SoundBankLoadTiming) {
  using enum SoundBankLoadTiming;
  return EnumNames<SoundBankLoadTiming>({{"OnCreate", OnCreate}, {"OnStart", OnStart}, {"Custom", Custom}});
}

// Loads a list of banks and tells when all of them have answered.
class SoundBankListLoader final : public Component {
public:
  SoundBankLoadTiming loadTiming = SoundBankLoadTiming::OnCreate;
  std::vector<SoundBank> soundBanks;
  static constexpr auto Fields = FieldList(Field("LoadTiming", &SoundBankListLoader::loadTiming),
                                           Field("SoundBanks", &SoundBankListLoader::soundBanks));

  Signal<int32_t, int32_t> loadFinish;  // banks loaded, banks with an error

  // For those with the timing Custom.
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
