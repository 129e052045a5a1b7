#pragma once

#include "engine/Fields.h"
#include "engine/Math.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// A point of the ground plane
struct BitePosition {
  float x = 0, y = 0;
  static constexpr auto Fields = FieldList(Field("x", &BitePosition::x), Field("y", &BitePosition::y));
};

// All that has been eaten out of the bushes of a match. Each side changes its own map and bushes by the same
// list, those who come later too.
class GrassBiteController final : public GameNetworkBehaviour {
public:
  void AddBite(Vec2 position) {  // server
    if (OnServer()) _bitePositions.Add({position.x, position.y});
  }

protected:
  void StartCallback() override;

private:
  void AddBiteAtPosition(Vec2 position);

  SyncedList<BitePosition> _bitePositions{this};
  Connection _onBite;
};

}  // namespace Skelder
