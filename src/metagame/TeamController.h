#pragma once

#include "metagame/MetagamePlayerCache.h"
#include "metagame/TeamServerApi.h"

namespace Skelder {

enum class TeamMemberStatus { Ready = 0, NotReady = 1, Invited = 2 };

struct TeamMember {
  std::string Id, Name;
  int32_t Score = 0;
  std::string ActiveChar;
  int32_t ActiveCharScore = 0;
  int32_t ActiveCharLevel = 0;  // from 0
  TeamMemberStatus Status = TeamMemberStatus::Ready;
  bool IsTeamOwner = false;
  bool IsLocalPlayer = false;

  std::string ToString() const;
};

// The players who look for matches together: the team that the player is in, or is invited to.
struct Team {
  std::string Id;  // also the code that others type to join; empty for none
  std::vector<TeamMember> Members;
  std::string TeamGameMode = "duo";

  size_t Size() const { return Members.size(); }
  bool IsValid() const { return !Id.empty(); }
  const TeamMember* Me() const;     // none where the player isn't listed
  const TeamMember* Owner() const;  // the first
  std::vector<TeamMember> MembersWithoutMe() const;
  bool ContainsMemberWithId(const std::string& playerId) const;
  std::vector<std::string> MemberIds() const;
  // The game mode stays.
  void Invalidate();
  std::string ToString() const;
};

// Keeps ActualTeam as the backend has it, and says when it changes. One for each run.
class TeamController {
public:
  TeamController(std::shared_ptr<MetagamePlayerCache> player, ITeamServerApi& api);

  // The same object for as long as the controller lives.
  const Team& ActualTeam() const { return _team; }

  // Only RejectTeamInvite and ChangeGameMode raise OnUpdateTeamCallback: after the others the caller looks.
  void SendReady(Done onSuccess = {}, Done onFail = {});
  void SendNotReady(Done onSuccess = {}, Done onFail = {});
  // Gives the team there is, when there is one.
  void CreateTeam(Done onSuccess = {}, Done onFail = {});
  void InviteFriendToTeam(const std::string& playerId, Done onSuccess = {}, Done onFail = {});
  void AcceptTeamInvite(Done onSuccess = {}, Done onFail = {});
  void RejectTeamInvite(Done onSuccess = {}, Done onFail = {});
  void CancelTeamInvite(const std::string& playerId, Done onSuccess = {}, Done onFail = {});
  void RefreshActualTeam(Done onSuccess = {}, Done onFail = {});
  void JoinTeam(const std::string& teamCode, Done onSuccess = {}, Done onFail = {});
  void LeaveTeam(Done onSuccess = {}, Done onFail = {});
  void ChangeGameMode(GameMode gameMode, Done onSuccess = {}, Done onFail = {});

  Signal<> OnUpdateTeamCallback;
  Signal<const protos::FindMatchAnswer&> OnTeamMatchStartedCallback;
  Signal<> OnReceiveTeamInviteCallback;  // once for each invitation

private:
  Done Logged(Done onSuccess, std::function<void()> change = {});
  ITeamServerApi::WithTeam Entered(Done onSuccess, Done onFail);
  void SetTeam(const protos::Team& team);
  void SetMyStatus(TeamMemberStatus status);
  void TellInvitation();

  const std::shared_ptr<MetagamePlayerCache> _player;
  ITeamServerApi& _api;
  Team _team;
  std::string _toldInvitation;  // the id of the team
  std::vector<Connection> _pushes;
  Lifetime _lifetime;
};

}  // namespace Skelder
