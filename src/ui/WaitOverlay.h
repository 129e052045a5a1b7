#pragma once

#include "engine/Routine.h"
#include "engine/canvas/Elements.h"

namespace Skelder {

// "objects/ui/WaitOverlay.json": lies over a screen from a tap to its answer. No second tap gets through, and
// when the answer takes longer than half a second, it shows that the game waits. A screen also asks IsWaiting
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
