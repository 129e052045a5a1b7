#include "metagame/TeamServerApi.h"

#include <algorithm>

#include "metagame/Calls.h"
#include "metagame/MatchmakingClient.h"
#include "metagame/PlayerName.h"
#include "protocol/cancel_friend_invite.pb.h"
#include "protocol/change_char_push.pb.h"
#include "protocol/create_team_args.pb.h"
#include "protocol/default_answer.pb.h"
#include "protocol/find_match_answer.pb.h"
#include "protocol/invite_friend_to_team_args.pb.h"
#include "protocol/join_team_arg.pb.h"
#include "protocol/set_game_mode_args.pb.h"
#include "protocol/team_invite_push.pb.h"
#include "protocol/team_status_response.pb.h"

namespace Skelder {

namespace {

QuentaClient::ErrorCallback Logged(const char* operation, CodeCallback onFail) {
  return [operation, onFail = std::move(onFail)](const QuentaError& error) {
    LogError("[TeamServerApi] {" + std::string(operation) + "} Failed. Code " + error.Code +
             " | Msg: " + error.Msg);
    if (onFail) onFail(error.Code);
  };
}

auto TeamOf(ITeamServerApi::WithTeam onSuccess) {
  return [onSuccess = std::move(onSuccess)](const protos::TeamStatusResponse& answer) {
    if (onSuccess) onSuccess(answer.team());
  };
}

protos::TeamMember Inviter(const protos::TeamInvitePush& push) {
  const auto& members = push.team().members();
  const auto found = std::ranges::find(members, push.inviterid(), &protos::TeamMember::id);
  if (found != members.end()) return *found;
  protos::TeamMember unknown;
  unknown.set_name(DefaultPlayerName);
  return unknown;
}

}  // namespace

TeamServerApi::TeamServerApi(World& world, IMetagamePushClient& client, MetagameClientQueue& queue)
    : _world(world), _queue(queue) {
  _pushes.push_back(Listen(client, Pushes::TeamMemberChangedChar,
                           [this](const protos::ChangeCharPush& push) { OnChangeCharCallback(push); }));
  _pushes.push_back(
      Listen(client, Pushes::TeamUpdated, [this](const protos::Team& team) { OnUpdateTeamCallback(team); }));
  _pushes.push_back(Listen(client, Pushes::TeamMatchFound,
                           [this](const protos::FindMatchAnswer& match) { OnFindMatchCallback(match); }));
  _pushes.push_back(Listen(client, Pushes::TeamInvited, [this](const protos::TeamInvitePush& push) {
    OnReceiveTeamInviteCallback(Inviter(push));
  }));
  _pushes.push_back(Listen(client, Pushes::TeamInvalidated,
                           [this](const protos::DefaultAnswer&) { OnInvalidateTeamCallback(); }));
}

void TeamServerApi::SendReady(Done onSuccess, CodeCallback onFail) {
  Ask(_queue, Routes::SetStatusReady, Parameter(), Then(std::move(onSuccess)),
      Logged("SendReady", std::move(onFail)));
}

void TeamServerApi::SendNotReady(Done onSuccess, CodeCallback onFail) {
  Ask(_queue, Routes::SetStatusNotReady, Parameter(), Then(std::move(onSuccess)),
      Logged("SendNotReady", std::move(onFail)));
}

void TeamServerApi::CreateTeam(WithTeam onSuccess, CodeCallback onFail) {
  protos::CreateTeamArgs args;
  args.set_region(MatchmakingClient::RegionOf(_world));
  Ask(_queue, Routes::CreateTeam, args, TeamOf(std::move(onSuccess)),
      Logged("CreateTeam", std::move(onFail)));
}

void TeamServerApi::InviteFriendToTeam(const std::string& friendId, Done onSuccess, CodeCallback onFail) {
  protos::InviteFriendToTeamArgs args;
  args.set_friendid(friendId);
  args.set_region(MatchmakingClient::RegionOf(_world));
  Ask(_queue, Routes::InviteFriendToTeam, args, Then(std::move(onSuccess)),
      Logged("InviteFriendToTeam", std::move(onFail)));
}

void TeamServerApi::AcceptTeamInvite(WithTeam onSuccess, CodeCallback onFail) {
  Ask(_queue, Routes::AcceptTeamInvite, Parameter(), TeamOf(std::move(onSuccess)),
      Logged("AcceptTeamInvite", std::move(onFail)));
}

void TeamServerApi::RejectTeamInvite(Done onSuccess, CodeCallback onFail) {
  Ask(_queue, Routes::RejectTeamInvite, Parameter(), Then(std::move(onSuccess)),
      Logged("RejectTeamInvite", std::move(onFail)));
}

void TeamServerApi::GetActualTeam(WithTeam onSuccess, CodeCallback onFail) {
  Ask(_queue, Routes::GetCurrentTeam, Parameter(), TeamOf(std::move(onSuccess)),
      Logged("GetActualTeam", std::move(onFail)));
}

void TeamServerApi::JoinTeam(const std::string& teamId, WithTeam onSuccess, CodeCallback onFail) {
  protos::JoinTeamArgs args;
  args.set_teamid(teamId);
  Ask(_queue, Routes::JoinTeam, args, TeamOf(std::move(onSuccess)), Logged("JoinTeam", std::move(onFail)));
}

void TeamServerApi::LeaveTeam(Done onSuccess, CodeCallback onFail) {
  Ask(_queue, Routes::LeaveTeam, Parameter(), Then(std::move(onSuccess)),
      Logged("LeaveTeam", std::move(onFail)));
}

void TeamServerApi::ChangeGameMode(GameMode gameMode, Done onSuccess, CodeCallback onFail) {
  protos::SetGameModeArgs args;
  args.set_gamemode(std::string(GameModeString(gameMode)));
  Ask(_queue, Routes::SetGameMode, args, Then(std::move(onSuccess)),
      Logged("ChangeGameMode", std::move(onFail)));
}

void TeamServerApi::CancelTeamInvite(const std::string& friendId, Done onSuccess, CodeCallback onFail) {
  protos::CancelFriendInvite args;
  args.set_friendid(friendId);
  Ask(_queue, Routes::CancelTeamInvite, args, Then(std::move(onSuccess)),
      Logged("CancelTeamInvite", std::move(onFail)));
}

}  // namespace Skelder
