#pragma once

#include <functional>

#include "engine/Template.h"

namespace Skelder {

// Passes a changing number to another component in the same template: {"Call": "SetMaterialParam.SetFloat",
// "On": "Ring"}, or a list of such calls. FloatEvent.cpp has a table of the functions that can be called.
class FloatEvent {
public:
  void operator()(float value) const {
    if (_call) _call(value);
  }
  void ReadFrom(const JsonValue& json);

private:
  std::function<void(float)> _call;
};

}  // namespace Skelder
