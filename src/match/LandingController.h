#pragma once

#include <string>
#include <vector>

#include "core/StickerType.h"
#include "engine/Signal.h"
#include "net/GameNetworkBehaviour.h"
#include "net/NetworkBehaviourHolder.h"

namespace Skelder {

class MatchReferee;

struct LandingPositionData {
  std::string CharId;
  Vec2 Position;
  static constexpr auto Fields = FieldList(Field("CharId", &LandingPositionData::CharId),
                                           Field("Position", &LandingPositionData::Position));
};

struct LandingStickerData {
  uint8_t PlayerIndex = 0;  // index in the list of positions
  StickerType Type = StickerType::None;
  static constexpr auto Fields = FieldList(Field("PlayerIndex", &LandingStickerData::PlayerIndex),
                                           Field("Type", &LandingStickerData::Type));
};

// The landing map of the lobby. Sends each player where the others are about to land, which of them are
// team-mates, and which stickers they send. It disappears when the match starts.
class LandingController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server only. `uniqueDrop` is where the match's single unique weapon will lie. Players only get an
  // approximate position.
  void SetupServer(MatchReferee& referee, Vec3 uniqueDrop);

  Vec3 UniqueDropPosition() const { return _uniqueDropPosition; }
  // Client only: all players' positions, the local player's index in that list, and a bit set for each index
  // that belongs to its team.
  Signal<const std::vector<LandingPositionData>&, uint8_t, uint64_t> OnUpdatePlayerPosition;
  Signal<const std::vector<LandingStickerData>&> OnUpdatePlayerStickers;

protected:
  void FixedUpdateLoop() override;

private:
  void SendPositions();
  void SendStickers();
  void OnPositions(const std::vector<LandingPositionData>& places, uint8_t own, uint64_t team) {
    OnUpdatePlayerPosition(places, own, team);
  }
  void OnStickers(const std::vector<LandingStickerData>& stickers) { OnUpdatePlayerStickers(stickers); }

  Synced<Vec3> _uniqueDropPosition{this};
  TargetRpc<std::vector<LandingPositionData>, uint8_t, uint64_t> TargetUpdatePlayersPosition{
      this, "TargetUpdatePlayersPosition", &LandingController::OnPositions, Channel::Unreliable};
  TargetRpc<std::vector<LandingStickerData>> TargetUpdatePlayersStickers{this, "TargetUpdatePlayersStickers",
                                                                         &LandingController::OnStickers};

  Ref<MatchReferee> _matchReferee;
  int _steps = 0;
};

// Gives the lobby's screens access to the landing map.
class LandingPositionHolder final : public NetworkBehaviourHolder<LandingController> {};

}  // namespace Skelder
