#include "match/LandingController.h"

#include <map>

#include "characters/PlayerController.h"
#include "match/GeometryUtils.h"
#include "match/LandingSticker.h"
#include "match/MatchReferee.h"

namespace Skelder {

void LandingController::SetupServer(MatchReferee& referee, Vec3 uniqueDrop) {
  if (!OnServer()) return;
  _matchReferee = &referee;
  // Near the arena's lower and upper ends, the marker is moved towards the middle so that it stays inside the
  // arena.
  constexpr float around = 20, lowerEnd = -50, upperEnd = 100;
  Random& random = GetWorld().Simulation;
  Vec2 offset;
  if (uniqueDrop.z < lowerEnd) {
    offset = GeometryUtils::RandomPointInSemiCircle(random, {}, around);
  } else if (uniqueDrop.z > upperEnd) {
    offset = -GeometryUtils::RandomPointInSemiCircle(random, {}, around);
  } else {
    offset = GeometryUtils::RandomPointInCircle(random, {}, around);
  }
  _uniqueDropPosition = uniqueDrop + ToVector3(offset);
}

void LandingController::FixedUpdateLoop() {
  constexpr int betweenPositions = 30, betweenStickers = 15;
  if (!IsServer()) return;
  if (!_matchReferee || Skelder::HasStarted(_matchReferee->State())) return Unspawn();
  _steps++;
  if (_steps % betweenPositions == 0) SendPositions();
  if (_steps % betweenStickers == 0) SendStickers();
}

void LandingController::SendPositions() {
  std::vector<LandingPositionData> places;
  std::map<std::string, uint64_t> teams;
  for (const Ref<SceneObject>& player : _matchReferee->MatchMakingPlayers()) {
    if (!player) continue;
    const PlayerProfile& profile = player->Get<PlayerController>()->PlayerProfile();
    teams[profile.TeamId] |= uint64_t{1} << places.size() % 64;
    places.push_back({profile.CharacterKey, ToVector2(player->Position())});
  }
  size_t index = 0;
  for (const Ref<SceneObject>& player : _matchReferee->MatchMakingPlayers()) {
    if (!player) continue;
    auto* controller = player->Get<PlayerController>();
    const auto own = static_cast<uint8_t>(index++);
    if (controller->IsBot() || !controller->ConnectionReady()) continue;
    const uint64_t team = teams[controller->PlayerProfile().TeamId];
    TargetUpdatePlayersPosition(controller->ConnectionToClient(), places, own, team);
  }
}

void LandingController::SendStickers() {
  std::vector<LandingStickerData> stickers;
  uint8_t index = 0;
  for (const Ref<SceneObject>& player : _matchReferee->MatchMakingPlayers()) {
    if (!player) continue;
    if (auto* sent = player->Get<LandingSticker>()) stickers.push_back({index, sent->ConsumeSticker()});
    index++;
  }
  if (stickers.empty()) return;
  for (const auto& entry : _matchReferee->PlayersCollection().RealPlayersPool.GetPlayers())
    if (NetworkConnection::IsReady(entry.Connection.Get()))
      TargetUpdatePlayersStickers(entry.Connection.Get(), stickers);
}

}  // namespace Skelder
