#pragma once

#include "engine/World.h"
#include "match/MatchTypes.h"
#include "metagame/MetagameClientQueue.h"

namespace protos {
class ChangeCharPush;
class FindMatchAnswer;
class Team;
class TeamMember;
}  // namespace protos

namespace Skelder {

// Requests about teams, and signals for the backend's own messages about them.
class ITeamServerApi {
public:
  // A team without members means that the player is in no team.
  using WithTeam = std::function<void(const protos::Team&)>;
  virtual ~ITeamServerApi() = default;

  Signal<const protos::Team&> OnUpdateTeamCallback;
  Signal<const protos::ChangeCharPush&> OnChangeCharCallback;
  Signal<const protos::FindMatchAnswer&> OnFindMatchCallback;
  Signal<const protos::TeamMember&> OnReceiveTeamInviteCallback;  // The argument is the player who invites.
  Signal<> OnInvalidateTeamCallback;

  virtual void SendReady(Done onSuccess, CodeCallback onFail) = 0;
  virtual void SendNotReady(Done onSuccess, CodeCallback onFail) = 0;
  virtual void CreateTeam(WithTeam onSuccess, CodeCallback onFail) = 0;
  virtual void InviteFriendToTeam(const std::string& friendId, Done onSuccess, CodeCallback onFail) = 0;
  virtual void AcceptTeamInvite(WithTeam onSuccess, CodeCallback onFail) = 0;
  virtual void RejectTeamInvite(Done onSuccess, CodeCallback onFail) = 0;
  virtual void GetActualTeam(WithTeam onSuccess, CodeCallback onFail) = 0;
  virtual void JoinTeam(const std::string& teamId, WithTeam onSuccess, CodeCallback onFail) = 0;
  virtual void LeaveTeam(Done onSuccess, CodeCallback onFail) = 0;
  virtual void ChangeGameMode(GameMode gameMode, Done onSuccess, CodeCallback onFail) = 0;
  virtual void CancelTeamInvite(const std::string& friendId, Done onSuccess, CodeCallback onFail) = 0;
};

class TeamServerApi final : public ITeamServerApi {
public:
  TeamServerApi(World& world, IMetagamePushClient& client, MetagameClientQueue& queue);

  void SendReady(Done onSuccess, CodeCallback onFail) override;
  void SendNotReady(Done onSuccess, CodeCallback onFail) override;
  void CreateTeam(WithTeam onSuccess, CodeCallback onFail) override;
  void InviteFriendToTeam(const std::string& friendId, Done onSuccess, CodeCallback onFail) override;
  void AcceptTeamInvite(WithTeam onSuccess, CodeCallback onFail) override;
  void RejectTeamInvite(Done onSuccess, CodeCallback onFail) override;
  void GetActualTeam(WithTeam onSuccess, CodeCallback onFail) override;
  void JoinTeam(const std::string& teamId, WithTeam onSuccess, CodeCallback onFail) override;
  void LeaveTeam(Done onSuccess, CodeCallback onFail) override;
  void ChangeGameMode(GameMode gameMode, Done onSuccess, CodeCallback onFail) override;
  void CancelTeamInvite(const std::string& friendId, Done onSuccess, CodeCallback onFail) override;

private:
  World& _world;
  MetagameClientQueue& _queue;
  std::vector<Connection> _pushes;
};

}  // namespace Skelder
