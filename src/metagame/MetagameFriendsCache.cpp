#include "metagame/MetagameFriendsCache.h"

#include <algorithm>

#include "protocol/get_relationships_response.pb.h"

namespace Skelder {

namespace {

bool Contains(const MetagameFriendsCache::TeamMembers& team, const std::string& id) {
  return std::find(team.begin(), team.end(), id) != team.end();
}

}  // namespace

FriendModel FriendModel::From(const protos::FriendProfile& profile) {
  FriendModel model{.Id = profile.id(),
                    .Name = profile.name(),
                    .Score = profile.score(),
                    .ActiveChar = profile.activechar(),
                    .Source = profile.source(),
                    .ProfileLink = profile.profilelink(),
                    .OnlineStatus = static_cast<Skelder::OnlineStatus>(profile.onlinestatus()),
                    .League = profile.league()};
  if (profile.has_lastlogin()) model.LastLogin = profile.lastlogin().seconds();
  return model;
}

void FriendModel::Merge(const FriendModel& news) {
  for (auto text :
       {&FriendModel::Name, &FriendModel::ActiveChar, &FriendModel::Source, &FriendModel::ProfileLink})
    if (!(news.*text).empty()) this->*text = news.*text;
  if (news.LastLogin) LastLogin = news.LastLogin;
  if (news.Score > 0) Score = news.Score;
  OnlineStatus = news.OnlineStatus;
}

void MetagameFriendsCache::UpdateCache(const protos::GetRelationshipsResponse& data) {
  _friends.emplace();
  for (const auto& profile : data.friends())
    if (!GetFriendById(profile.id())) _friends->push_back(FriendModel::From(profile));
  LinkUsers();
  NotifyObservers();
}

void MetagameFriendsCache::UpdateFriend(const protos::FriendProfile& profile) {
  auto* known = const_cast<FriendModel*>(GetFriendById(profile.id()));
  if (!known) return;
  known->Merge(FriendModel::From(profile));
  NotifyObservers();
}

void MetagameFriendsCache::UpdateFacebookFriends(std::map<std::string, SocialUser> users) {
  _users = std::move(users);
  if (_friends) LinkUsers();
}

void MetagameFriendsCache::LinkUsers() {
  for (FriendModel& each : *_friends) {
    const auto user = each.ProfileLink.empty() ? _users.end() : _users.find(each.ProfileLink);
    each.FriendUser = user == _users.end() ? std::nullopt : std::optional(user->second);
  }
}

const FriendModel* MetagameFriendsCache::GetFriendById(const std::string& id) const {
  if (!_friends) return nullptr;
  const auto found = std::find_if(_friends->begin(), _friends->end(),
                                  [&](const FriendModel& each) { return each.Id == id; });
  return found == _friends->end() ? nullptr : &*found;
}

std::vector<FriendModel> MetagameFriendsCache::GetAvailableFriends(const TeamMembers& team) const {
  auto available = FriendsList();
  std::erase_if(available, [&](const FriendModel& each) { return Contains(team, each.Id); });
  return available;
}

std::optional<std::string> MetagameFriendsCache::GetOnlineFriendName(const TeamMembers& team) const {
  for (const FriendModel& each : GetAvailableFriends(team))
    if (each.OnlineStatus == OnlineStatus::Online) return each.Name;
  return std::nullopt;
}

bool MetagameFriendsCache::IsFriendsAvailableForInvite(const TeamMembers& team,
                                                       const std::string& friendId) const {
  const FriendModel* invited = GetFriendById(friendId);
  return invited && invited->OnlineStatus == OnlineStatus::Online && team.size() <= 1 &&
         !Contains(team, friendId);
}

}  // namespace Skelder
