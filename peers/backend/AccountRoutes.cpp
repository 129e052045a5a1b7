#include "RoutesOfAreas.h"
#include "protocol/default_answer.pb.h"
#include "protocol/provider_args.pb.h"
#include "protocol/provider_response.pb.h"

namespace Skelder {

namespace {

// Friends know each other's ids, so only the token proves who is asking. The only network here is "facebook".
bool IsThatUser(const PlayerRequest& request, const protos::ProviderArgs& args) {
  return args.provider() == "facebook" && request.Network.Check(args.providerid(), args.token());
}

// With the answer "QZR-400", the device offers to link its account.
protos::ProviderResponse GetPlayer(PlayerRequest& request, const protos::ProviderArgs& args) {
  if (!IsThatUser(request, args)) return With<protos::ProviderResponse>(QuentaCodes::NOT_FOUND);
  const std::string linked = request.Store.FindLinked(args.provider(), args.providerid());
  if (linked.empty()) return With<protos::ProviderResponse>(QuentaCodes::CANNOT_AUTHORIZE);
  auto answer = With<protos::ProviderResponse>(QuentaCodes::OK);
  answer.set_playerid(linked);
  if (linked == request.Record.Id) {
    answer.set_name(request.State.Player.Name);
    return answer;
  }
  protos::AuthenticatePlayerAnswer state;
  if (const auto record = request.Store.FindById(linked)) state.ParseFromString(record->State);
  answer.set_name(state.dataplayer().name());
  answer.set_accesstoken(request.Store.AddToken(linked));
  return answer;
}

protos::DefaultAnswer LinkAccount(PlayerRequest& request, const protos::ProviderArgs& args) {
  if (!IsThatUser(request, args)) return With<protos::DefaultAnswer>(QuentaCodes::NOT_FOUND);
  const std::string linked = request.Store.FindLinked(args.provider(), args.providerid());
  if (linked == request.Record.Id) return With<protos::DefaultAnswer>(QuentaCodes::OK);
  if (!linked.empty() || !request.Store.LinkOf(args.provider(), request.Record.Id).empty())
    return With<protos::DefaultAnswer>(QuentaCodes::PRECONDITION_FAILED);
  request.Store.Link(args.provider(), args.providerid(), request.Record.Id);
  return With<protos::DefaultAnswer>(QuentaCodes::OK);
}

}  // namespace

void AddAccountRoutes(Routed& routes) {
  routes.On(Routes::GetPlayerWithProviderID, GetPlayer);
  routes.On(Routes::LinkAccount, LinkAccount);
}

}  // namespace Skelder
