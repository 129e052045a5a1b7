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
  int32_t ActiveCharLevel = 0;  // counts from 0
  TeamMemberStatus Status = TeamMemberStatus::Ready;
  bool IsTeamOwner = false;
  bool IsLocalPlayer = false;

  std::string ToString() const;
};

// Players who look for matches together. The player is a member or was invited.
struct Team {
  std::string Id;  // The id is also the code that others type to join. It is empty if there is no team.
  std::vector<TeamMember> Members;
  std::string TeamGameMode = "duo";

  size_t Size() const { return Members.size(); }
  bool IsValid() const { return !Id.empty(); }
  const TeamMember* Me() const;     // null if the player isn't in the list
  const TeamMember* Owner() const;  // the first member
  // True if the player is a member. An invited player isn't one yet.
  bool HasMe() const;
  bool HasMate() const;  // true if the player and somebody else are members
  std::vector<TeamMember> MembersWithoutMe() const;
  bool ContainsMemberWithId(const std::string& playerId) const;
  std::vector<std::string> MemberIds() const;
  // Leaves the game mode as it is.
  void Invalidate();
  std::string ToString() const;
};

// Keeps ActualTeam up to date with the backend, and reports changes. Each run has one.
class TeamController {
public:
  TeamController(std::shared_ptr<MetagamePlayerCache> player, ITeamServerApi& api);

  // Returns the same object for as long as the controller lives.
  const Team& ActualTeam() const { return _team; }

  // Only RejectTeamInvite and ChangeGameMode raise OnUpdateTeamCallback. After the other requests, the caller
  // has to update its screen itself.
  void SendReady(Done onSuccess = {}, CodeCallback onFail = {});
  void SendNotReady(Done onSuccess = {}, CodeCallback onFail = {});
  // If the player is already in a team, that team is kept.
  void CreateTeam(Done onSuccess = {}, CodeCallback onFail = {});
  void InviteFriendToTeam(const std::string& playerId, Done onSuccess = {}, CodeCallback onFail = {});
  void AcceptTeamInvite(Done onSuccess = {}, CodeCallback onFail = {});
  void RejectTeamInvite(Done onSuccess = {}, CodeCallback onFail = {});
  void CancelTeamInvite(const std::string& playerId, Done onSuccess = {}, CodeCallback onFail = {});
  void RefreshActualTeam(Done onSuccess = {}, CodeCallback onFail = {});
  void JoinTeam(const std::string& teamCode, Done onSuccess = {}, CodeCallback onFail = {});
  void LeaveTeam(Done onSuccess = {}, CodeCallback onFail = {});
  void ChangeGameMode(GameMode gameMode, Done onSuccess = {}, CodeCallback onFail = {});

  Signal<> OnUpdateTeamCallback;
  Signal<const protos::FindMatchAnswer&> OnTeamMatchStartedCallback;
  Signal<> OnReceiveTeamInviteCallback;  // raised once for each invitation

private:
  Done Logged(Done onSuccess, std::function<void()> change = {});
  ITeamServerApi::WithTeam Entered(Done onSuccess, CodeCallback onFail);
  void SetTeam(const protos::Team& team);
  void SetMyStatus(TeamMemberStatus status);
  void TellInvitation();

  const std::shared_ptr<MetagamePlayerCache> _player;
  ITeamServerApi& _api;
  Team _team;
  std::string _toldInvitation;  // the team whose invitation was reported
  std::vector<Connection> _pushes;
  Lifetime _lifetime;
};

}  // namespace Skelder
