#pragma once

#include "engine/Template.h"

namespace Skelder {

// Passes a changing number to another component in the same template: {"Call": "SetMaterialParam.SetFloat",
// "On": "Ring"}. FloatEvent.cpp has a table of the functions that can be called.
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
