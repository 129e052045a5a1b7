#include "client/Components.h"
#include "view/StageFixture.h"

namespace Skelder {
namespace {

// The operations that designers can bind to buttons and events, each with a value that it takes. The name of
// the component is before the dot.
constexpr std::pair<std::string_view, std::string_view> Calls[] = {
    {"UITween_ActionPlayer.PlayActions", ""},
    {"UITween_ActionPlayer.PlayActionByName", R"("Appear")"},
    {"UITween_ActionPlayer.PlayActionByID", "0"},
    {"UITween_ActionPlayer.StopActions", ""},
    {"UITween_ActionPlayer.StopActionByName", R"("Appear")"},
    {"UITween_ActionPlayer.StopActionByID", "0"},
    {"UITween_CurrenciesToTarget.Play", ""},
    {"UITween_CurrenciesToTarget.Stop", ""},
    {"UITween_Add_Currency.Play", ""},
    {"UITween_Add_Currency.PlayTo", "500"},
    {"UITween_Add_Currency.PlayAdd", "50"},
    {"UITween_Add_Currency.Stop", ""},
    {"LightingSettings.IncreaseQuality", ""},
    {"LightingSettings.DecreaseQuality", ""},
    {"SetMaterialParam.SetInt", "2"},
    {"SetMaterialParam.SetFloat", "0.5"},
    {"SetMaterialParam.SetFloatArray", "[0.5, 1, 2]"},
    {"SetMaterialParam.SetColor", R"("#ff8800")"},
    {"SetMaterialParam.SetColorArray", R"(["#ff8800", "#ffffff"])"},
    {"SetMaterialParam.SetVector", "[1, 2, 3, 4]"},
    {"SetMaterialParam.SetVectorArray", "[[1, 2, 3, 4], [5, 6, 7, 8]]"},
    {"SetMaterialParam.SetMatrix", "[[1, 0, 0, 0], [0, 1, 0, 0], [0, 0, 1, 0], [0, 0, 0, 1]]"},
    {"SetMaterialParam.SetTexture", R"("Puff")"},
    {"SetMaterialParam.SetOffset", "[0.5, 0]"},
    {"SetMaterialParam.SetScale", "[2, 2]"},
    {"SetMaterialParam.SetOverrideTag", R"("Opaque")"},
    {"TPG_ParticleSystem.store", ""},
    {"TPG_ParticleSystem.recolor", ""},
    {"TPG_ParticleSystem.restore", ""},
    {"TPG_OnGame_Recolor.SetColor", R"("#ff8800")"},
    {"ScaleAnimationController.Play", ""},
    {"ScaleAnimationController.Stop", ""},
    {"SimpleRotator.Stop", ""},
    {"ParticleSystem.Play", ""},
    {"ParticleSystem.Stop", ""},
    {"Button.Click", ""},
    {"NoiseShaker.Play", ""},
    {"NoiseShaker.PlaySpeed", "2"},
    {"NoiseShaker.Stop", ""},
    {"SoundBankListLoader.LoadSoundBanks", ""},
    {"TimerVFX.ForceStart", ""},
    {"TimerVFX.ResetTimer", ""},
    {"KXEParticlesGroupRandomInstances.Play", ""},
    {"VFXArenaCaster.cast", ""},
    {"ArrowHelper.ShowArrow", ""},
    {"ArrowHelper.HideArrow", ""},
    {"BoomerangHelper.ShowBoomerang", ""},
    {"BoomerangHelper.HideBoomerang", ""},
    {"SpearHelper.ShowSpear", ""},
    {"SpearHelper.HideSpear", ""},
    {"Destructor.DoDestroy", ""},
    {"PlayRandomRow.PlayARandomParticleRow", ""},
};

TEST_F(StageTest, TemplatesCanCallTheseOperations) {
  AddClientComponents(Registry);
  for (const auto& [call, value] : Calls) {
    const std::string component(call.substr(0, call.find('.')));
    const std::string with = value.empty() ? "" : R"(, "With": )" + std::string(value);
    const std::string settings =
        component == "UITween_ActionPlayer" ? R"({"Actions": [{"Name": "Appear"}]})" : "{}";
    EXPECT_NO_THROW(Show(R"({"Active": false, "Text": {}, "UITween_EventHandler": {"OnStart": {"Call": ")" +
                         std::string(call) + R"(")" + with + R"(}}, ")" + component + R"(": )" + settings +
                         "}"))
        << call;
  }
}

}  // namespace
}  // namespace Skelder
