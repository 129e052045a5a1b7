#pragma once

#include "PlayerRoutes.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_args.pb.h"

// The handlers of each area, and functions that they share.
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

// Returns success, or an error if something that the request needs doesn't exist.
inline protos::DefaultAnswer DoneIf(bool done) {
  return With<protos::DefaultAnswer>(done ? QuentaCodes::OK : QuentaCodes::PRECONDITION_FAILED);
}

template <class Answer>
Answer Giving(const Rewards& rewards) {
  auto answer = With<Answer>(QuentaCodes::OK);
  for (const Reward& reward : rewards) Write(reward, *answer.add_rewards());
  return answer;
}

// For requests whose result the device has already shown. The error makes the device load its real state.
[[noreturn]] inline void Refuse(const std::string& reason,
                                std::string_view code = QuentaCodes::PRECONDITION_FAILED) {
  throw RequestRefused(code, reason);
}

}  // namespace Skelder
