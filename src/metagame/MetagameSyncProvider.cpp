#include "metagame/MetagameSyncProvider.h"

#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"
#include "protocol/provider_args.pb.h"
#include "protocol/provider_response.pb.h"

namespace Skelder {

void MetagameSyncSocialProvider::Login(Done success, Done failure, Done) {
  if (!_platform->LocalUser()) {
    if (failure) failure();
    return;
  }
  _platform->LocalUser()->Authenticate([success, failure](bool succeeded, const std::string&) {
    if (const Done& next = succeeded ? success : failure) next();
  });
}

template <class Route, class Success>
void MetagameSyncSocialProvider::AskWithToken(const Route& route, Success success, CodeCallback failure) {
  _platform->RequestToken([&](const std::string& token) {
    protos::ProviderArgs args;
    args.set_provider(_service.ProviderId);
    args.set_providerid(GetLoggedId());
    args.set_token(token);
    Ask(_queue, route, args, std::move(success), WithCode(std::move(failure)));
  });
}

void MetagameSyncSocialProvider::GetPlayer(Found success, CodeCallback failure) {
  AskWithToken(
      Routes::GetPlayerWithProviderID,
      [success = std::move(success)](const protos::ProviderResponse& answer) {
        if (success) success({answer.playerid(), answer.accesstoken(), answer.name()});
      },
      std::move(failure));
}

void MetagameSyncSocialProvider::SyncPlayer(Done success, CodeCallback failure) {
  AskWithToken(Routes::LinkAccount, Then(std::move(success)), std::move(failure));
}

}  // namespace Skelder
