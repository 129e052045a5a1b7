#pragma once

#include "PlayerRoutes.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_args.pb.h"

// The handlers of each area, and what they share.
namespace Skelder {

using Routed = RouteHandlers<PlayerRequest>;

void AddFriendRoutes(Routed& routes);
void AddTeamRoutes(Routed& routes);
void AddShopRoutes(Routed& routes);
void AddAccountRoutes(Routed& routes);
void AddRankingRoutes(Routed& routes);

template <class Answer>
Answer With(std::string_view code) {
  Answer answer;
  if constexpr (requires { answer.set_code(std::string()); }) answer.set_code(std::string(code));
  return answer;
}

// The common case: done, or refused because something that the request needs isn't there.
inline protos::DefaultAnswer DoneIf(bool done) {
  return With<protos::DefaultAnswer>(done ? QuentaCodes::OK : QuentaCodes::PRECONDITION_FAILED);
}

template <class Answer>
Answer Giving(const Rewards& rewards) {
  auto answer = With<Answer>(QuentaCodes::OK);
  for (const Reward& reward : rewards) Write(reward, *answer.add_rewards());
  return answer;
}

// For what the device has shown already: an error makes it load the true state.
[[noreturn]] inline void Refuse(const std::string& reason,
                                std::string_view code = QuentaCodes::PRECONDITION_FAILED) {
  throw RequestRefused(code, reason);
}

}  // namespace Skelder
