#pragma once

#include "engine/Json.h"
#include "engine/SceneObject.h"
#include "engine/World.h"

namespace Skelder {

// Protects an element that appears where the player may be tapping for another reason. Taps on the element,
// and on everything in it, press nothing until the player has had the time to see it.
class TapGuard final : public Component {
public:
  float Seconds = 0.5f;  // after the element has appeared

  // Call this when the element shows something else.
  void Restart() { _appearedAt = GetWorld().Time.GameSeconds; }
  // For a button that now says the opposite: players often tap twice, and the second tap isn't meant for it.
  static void Restart(SceneObject& element) { element.GetOrAdd<TapGuard>().Restart(); }
  bool Ignores(double pressedAt) const { return pressedAt - _appearedAt < Seconds; }

  static constexpr auto Fields = FieldList(Field("Seconds", &TapGuard::Seconds));

protected:
  void OnEnable() override { Restart(); }

private:
  double _appearedAt = 0;
};

}  // namespace Skelder
