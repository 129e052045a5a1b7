#include "presentation/effects/FloatEvent.h"

#include <algorithm>
#include <functional>

#include "engine/view/Camera.h"
#include "engine/view/Ribbon.h"
#include "presentation/SetMaterialParam.h"

namespace Skelder {

namespace {

template <class T, auto Set>
void Call(SceneObject& target, float value) {
  if (T* component = target.Get<T>()) std::invoke(Set, *component, value);
}

constexpr std::pair<std::string_view, FloatEvent::Call> Calls[] = {
    {"SetMaterialParam.SetFloat", Call<SetMaterialParam, &SetMaterialParam::SetFloat>},
    {"SetScale",
     [](SceneObject& target, float value) {
       target.SetLocalScale({value, value, value});
     }},
    {"SetLight", Call<Light, [](Light& light, float value) { light.Intensity = value; }>},
    {"SetWidth", Call<Ribbon, [](Ribbon& ribbon, float value) { ribbon.Width = value; }>},
};

}  // namespace

void FloatEvent::ReadFrom(const JsonValue& json) {
  if (!json.References()) json.Fail("an event inside a template");
  const JsonValue name = json.Need("Call");
  const auto* found = std::ranges::find(Calls, std::string_view(name.AsString()),
                                        [](const auto& call) { return call.first; });
  if (found == std::end(Calls)) name.Fail("SetMaterialParam.SetFloat, SetScale, SetLight or SetWidth");
  _call = found->second;
  auto on = json.Find("On");
  _target = json.References()->FindObject(on ? on->AsString() : "");
  if (!_target) on->Fail("the path of an object in this template");
}

}  // namespace Skelder
