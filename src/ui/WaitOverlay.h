#pragma once

#include "engine/Routine.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// "objects/ui/WaitOverlay.json": covers a screen from a tap until the answer arrives, so that a second tap
// does nothing. After half a second it shows that the game is waiting. A screen must also check IsWaiting
// before it goes back.
class WaitOverlay final : public BoundComponent {
public:
  void Begin();
  void End();
  bool IsWaiting() const { return GetObject().IsActive(); }

protected:
  void Bind(Elements& elements) override { elements.Find("WaitSign", _sign); }

private:
  Ref<SceneObject> _sign;
  RoutineHandle _showSign;
};

}  // namespace Skelder
