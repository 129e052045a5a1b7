#include "presentation/effects/FloatEvent.h"

#include <algorithm>

#include "engine/view/Camera.h"
#include "engine/view/Ribbon.h"
#include "presentation/SetMaterialParam.h"

namespace Skelder {

namespace {

// Returns the call of a component's function, or fails if the object has no such component.
template <class T, auto Set>
std::function<void(float)> CallOf(SceneObject& target, const JsonValue& json) {
  T* component = target.Get<T>();
  if (!component) json.Fail("an object with a " + std::string(TypeName<T>()));
  return [called = Ref<T>(component)](float value) {
    if (called) std::invoke(Set, *called, value);
  };
}

constexpr std::pair<std::string_view, std::function<void(float)> (*)(SceneObject&, const JsonValue&)>
    Calls[] = {
        {"SetMaterialParam.SetFloat", CallOf<SetMaterialParam, &SetMaterialParam::SetFloat>},
        {"SetScale",
         [](SceneObject& target, const JsonValue&) -> std::function<void(float)> {
           return [scaled = Ref(&target)](float value) {
             if (scaled) scaled->SetLocalScale({value, value, value});
           };
         }},
        {"SetLight", CallOf<Light, [](Light& light, float value) { light.Intensity = value; }>},
        {"SetWidth", CallOf<Ribbon, [](Ribbon& ribbon, float value) { ribbon.Width = value; }>},
};

}  // namespace

void FloatEvent::ReadFrom(const JsonValue& json) {
  if (json.IsArray()) {
    _call = [calls = ReadJson<std::vector<FloatEvent>>(json)](float value) {
      for (const FloatEvent& call : calls) call(value);
    };
    return;
  }
  if (!json.References()) json.Fail("an event inside a template");
  json.ForEachMember([&](const std::string& key, const JsonValue&) {
    if (key != "Call" && key != "On") JsonDetail::FailUnknownKey(json, key, "Call, On");
  });
  const JsonValue name = json.Need("Call");
  const auto* found = std::ranges::find(Calls, std::string_view(name.AsString()),
                                        [](const auto& call) { return call.first; });
  if (found == std::end(Calls)) name.Fail("SetMaterialParam.SetFloat, SetScale, SetLight or SetWidth");
  const auto on = json.Find("On");
  SceneObject* target = json.References()->FindObject(on ? on->AsString() : "");
  if (!target) on->Fail("the path of an object in this template");
  _call = found->second(*target, on.value_or(json));
}

}  // namespace Skelder
