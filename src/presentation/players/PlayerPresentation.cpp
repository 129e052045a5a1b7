#include "presentation/players/PlayerPresentation.h"

#include "characters/Movement.h"
#include "characters/PlayerController.h"
#include "core/GameConfig.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/Stage.h"
#include "match/BiomeController.h"
#include "presentation/ShaderConstants.h"
#include "presentation/sound/SoundGroups.h"
#include "presentation/sound/SoundsManager.h"

namespace Skelder {

namespace {

class PlayerLook final : public GameBehaviour, public IMovement, public ILake, public IAnimationSpeed {
public:
  void OnStartMoving() override { SetFloat("Vertical", 1); }
  void OnStopMoving() override { SetFloat("Vertical", 0); }
  void OnForceAdded(MovementForceType) override {}
  void SetAnimationSpeed(float factor) override {
    if (_animator) _animator->Speed = factor;
  }
  void StartSwimming() override {
    _swims = true;
    Sink(-0.38f);
  }
  void StopSwimming() override {
    _swims = false;
    Sink(0);
  }

protected:
  void StartCallback() override {
    const std::string& character = Get<PlayerController>()->PlayerProfile().CharacterKey;
    auto& templates = GetWorld().Service<TemplateLibrary>();
    _body = &templates.Create("renderers/" + character, &GetObject());
    _animator = _body->Get<Animator>();
    _dust = templates.Create("effects/Dust", &GetObject()).Get<ParticleSystem>();
    _splash = templates.Create("effects/Splash", &GetObject()).Get<ParticleSystem>();
    _steps = _animator->ClipEventFired.Connect([this](const std::string& event) {
      if (event == "StepLeft" || event == "StepRight") (_swims ? _splash : _dust)->Play();
    });
    // The own player is seen through what hides it, which is drawn before; not through others, who come
    // after.
    const bool isOwn = Get<NetworkIdentity>()->IsLocalPlayer();
    Material& surface = _body->Get<ModelRenderer>()->OwnMaterial();
    surface.SetPassEnabled(ShaderConstants::XRayPassName, isOwn);
    surface.RenderQueue = surface.Queue() + (isOwn ? 50 : 60);
  }

private:
  void SetFloat(const char* name, float value) {
    if (_animator) _animator->SetFloat(name, value);
  }
  void Sink(float height) {
    if (_body) MoveLocalTo(*_body, {0, height, 0}, 0.2);
  }
  Ref<SceneObject> _body;
  Ref<Animator> _animator;
  Ref<ParticleSystem> _dust, _splash;
  Connection _steps;
  bool _swims = false;
};

class WalkingSounds final : public GameBehaviour, public IBiomeObserver {
public:
  void OnBiomeChange(BiomeType oldBiome, BiomeType newBiome) override {
    using namespace SoundGroupBiomeType;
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
    if (!_character) return;
    using namespace SoundGroupCharacterType;
    SoundsManager::SetSwitch(AsString(), AsString(_character->characterType), GetObject());
    if (auto* animator = GetObject().GetInChildren<Animator>())
      _steps = animator->ClipEventFired.Connect([this](const std::string& event) {
        if (event == "StepLeft" || event == "StepRight") Play(SoundType::CharacterFootstep);
      });
  }

private:
  void TellCrossing(BiomeType biome, BiomeType from, BiomeType to, SoundType enter, SoundType exit) {
    if ((from == biome) != (to == biome)) Play(to == biome ? enter : exit);
  }
  void Play(SoundType type) {
    if (_character) SoundEvents::Play(_character->GetSoundEvent(type), GetObject());
  }

  const CharacterObject* _character = nullptr;
  Connection _steps;
};

}  // namespace

void ShowPlayer(SceneObject& player, const MatchOnScreen&) {
  player.Add<PlayerLook>();
  player.Add<WalkingSounds>();
}

}  // namespace Skelder
