#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "protocol/find_match_answer.pb.h"
#include "protocol/team.pb.h"

namespace Skelder {

// The teams of players who look for matches together, and who is invited to them. In memory only: a team
// lasts as long as its players are there.
class Teams {
public:
  static constexpr int MaxMembers = 2;  // the largest teams that a match has

  struct Entry {
    protos::Team Team;  // with those who are invited; the owner first
    std::string Region;
    protos::FindMatchAnswer FoundMatch;  // by the team's last search
  };

  // None for a player without one.
  Entry* TeamOf(const std::string& playerId) { return At(_members, playerId); }
  Entry* InvitationOf(const std::string& playerId) { return At(_invited, playerId); }
  Entry* Find(const std::string& teamId);

  Entry& Create(const protos::TeamMember& owner, const std::string& region);
  // These need a free place, and a player who is in no team or not invited yet.
  void Invite(Entry& team, protos::TeamMember player);
  void Enter(Entry& team, protos::TeamMember player);
  // A member or an invited player. What is left without members ends: then the rest is none.
  struct Left {
    Entry* Rest = nullptr;
    std::vector<std::string> NoLongerInvited;
  };
  Left Remove(Entry& team, const std::string& playerId);

  static bool HasRoom(const Entry& team) { return team.Team.members_size() < MaxMembers; }
  static protos::TeamMember* MemberOf(Entry& team, const std::string& playerId);
  static std::vector<std::string> MemberIds(const Entry& team);  // without those who are only invited

  // For the next time. Returns the team as it is then, or none.
  Entry* ResetReadiness(const std::string& teamId);

  // Members who have been away too long. They had time enough to send somebody the code from another app.
  std::vector<std::string> CallRoll(int64_t now, const std::function<bool(const std::string&)>& isOnline);

private:
  using TeamIds = std::map<std::string, std::string>;  // by player
  Entry* At(const TeamIds& players, const std::string& playerId);
  static void Add(Entry& team, protos::TeamMember player);

  std::map<std::string, Entry> _teams;
  TeamIds _members, _invited;
  std::map<std::string, int64_t> _awaySince;  // members, since the roll was called first without them
  int64_t _nextRoll = 0;
};

}  // namespace Skelder
