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
  uint8_t PlayerIndex = 0;  // in the list of places
  StickerType Type = StickerType::None;
  static constexpr auto Fields = FieldList(Field("PlayerIndex", &LandingStickerData::PlayerIndex),
                                           Field("Type", &LandingStickerData::Type));
};

// Shows each player in the lobby where the others are about to land, which of them are of its team, and what
// stickers they send. Gone once the match runs.
class LandingController final : public GameNetworkBehaviour, public IGameFixedUpdateObserver {
public:
  // Server: `uniqueDrop` is the place of the match's one unique weapon. The map shows it only roughly.
  void SetupServer(MatchReferee& referee, Vec3 uniqueDrop);

  Vec3 UniqueDropPosition() const { return _uniqueDropPosition; }
  // Client: everybody's place, the own index in that list, and a bit for each index of the own team.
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
  TargetRpc<std::vector<LandingStickerData>> TargetUpdatePlayersStickers{
      this, "TargetUpdatePlayersStickers", &LandingController::OnStickers, Channel::Unreliable};

  Ref<MatchReferee> _matchReferee;
  int _steps = 0;
};

// For the screens of the lobby.
class LandingPositionHolder final : public NetworkBehaviourHolder<LandingController> {};

}  // namespace Skelder
