/*
 * Gives a character its footsteps and the sounds of entering or leaving bushes and water.
 * StartCallback looks up the character and listens to the animation events; OnBiomeChange selects
 * the ground and reports crossings. Both play through Play, which needs _character.
 */
#include "client/WalkingSounds.h"

#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "engine/view/Animator.h"
#include "match/BiomeController.h"
#include "presentation/sound/SoundGroups.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

class WalkingSounds final : public GameBehaviour, public IBiomeObserver {
public:
  void OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) override {
    using namespace SoundGroupBiomeType;
    // Outside any biome the last ground stays selected.
    if (newBiome != BiomeType::None)
      SoundsManager::SetSwitch(AsString(), AsString(ConvertBiomeTypeToSoundBiomeState(newBiome)),
                               GetObject());
    TellCrossing(BiomeType::BushDefault, oldBiome, newBiome, SoundType::CharacterEnterBush,
                 SoundType::CharacterExitBush);
    TellCrossing(BiomeType::Water, oldBiome, newBiome, SoundType::CharacterEnterWater,
                 SoundType::CharacterExitWater);
  }

protected:
  void StartCallback() override {
    const std::string& key = Get<PlayerController>()->PlayerProfile().CharacterKey;
    _character = Core().Match.GameConfig->CharactersConfig.GetCharacterByKey(key);
    // Without a character no steps are connected, and Play stays silent.
    if (!_character) return;
    using namespace SoundGroupCharacterType;
    SoundsManager::SetSwitch(AsString(), AsString(_character->characterType), GetObject());
    if (auto* animator = GetObject().GetInChildren<Animator>())
      _steps = animator->ClipEventFired.Connect([this](const std::string& event) {
        // The animation clips set the rhythm, so steps match the feet at any speed.
        if (event == "StepLeft" || event == "StepRight") Play(SoundType::CharacterFootstep);
      });
  }

private:
  void TellCrossing(BiomeType biome, BiomeType from, BiomeType to, SoundType enter, SoundType exit) {
    // True if exactly one side is this biome. From bush to water, the bush call plays its exit and
    // the water call its entry; from water to water, neither plays.
    if ((from == biome) != (to == biome)) Play(to == biome ? enter : exit);
  }
  void Play(SoundType type) {
    if (_character) SoundEvents::Play(_character->GetSoundEvent(type), GetObject());
  }

  const CharacterObject* _character = nullptr;
  Connection _steps;
};

}  // namespace

void HearSteps(SceneObject& player) {
  player.Add<WalkingSounds>();
}

}  // namespace Skelder
