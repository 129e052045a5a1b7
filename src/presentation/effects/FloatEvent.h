#pragma once

#include "engine/Template.h"

namespace Skelder {

// Sends a changing number to something in the same template: {"Call": "SetMaterialParam.SetFloat", "On":
// "Ring"}. FloatEvent.cpp has the table of what can be called.
class FloatEvent {
public:
  using Call = void (*)(SceneObject& target, float value);
  void operator()(float value) const {
    if (_call && _target) _call(*_target, value);
  }
  void ReadFrom(const JsonValue& json);

private:
  Ref<SceneObject> _target;
  Call _call = nullptr;
};

}  // namespace Skelder
