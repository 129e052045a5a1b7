#pragma once

#include "engine/Fields.h"
#include "engine/SceneObject.h"

namespace Skelder {

// Changes how the control on its object looks while it is pressed or switched off. The colours of the control
// and everything below it are multiplied by these.
class ControlTint final : public Component {
public:
  Color Pressed{0.82f, 0.82f, 0.82f, 1}, Off{0.75f, 0.75f, 0.78f, 0.55f};
  static constexpr auto Fields =
      FieldList(Field("Pressed", &ControlTint::Pressed), Field("Off", &ControlTint::Off));
};

}  // namespace Skelder
