#pragma once

#include "engine/Fields.h"
#include "engine/Math.h"
#include "net/GameNetworkBehaviour.h"

namespace Skelder {

// A point on the ground plane.
struct BitePosition {
  float x = 0, y = 0;
  static constexpr auto Fields = FieldList(Field("x", &BitePosition::x), Field("y", &BitePosition::y));
};

// A bush implements this to show the bites that are taken out of it.
class IBushBite {
public:
  virtual ~IBushBite() = default;
  virtual void OnBite(Vec2 position) = 0;
};

// The list of all bites that players have taken out of the match's bushes. Server and clients change their
// own maps and bushes by this list, also clients that join late.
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
