#pragma once

#include "metagame/MetagameClientQueue.h"
#include "metagame/MetagamePlayerCache.h"
#include "services/SocialPlatform.h"

namespace Skelder {

// Everything that another device needs to use an account.
struct PlayerRecoveryInfo {
  std::string PublicId, AccessToken, Name;
  bool IsComplete() const { return !PublicId.empty() && !AccessToken.empty(); }
};

// A social network that accounts can be linked to.
class IMetagameSyncProvider {
public:
  using Found = std::function<void(const PlayerRecoveryInfo&)>;
  virtual ~IMetagameSyncProvider() = default;

  virtual MetagameSyncProviderType Type() const = 0;
  virtual SocialPlatform* GetSocialPlatform() = 0;  // may be null
  virtual std::string GetLoggedId() = 0;            // empty if nobody is logged in
  virtual void Login(Done success, Done failure, Done cancel) = 0;
  virtual void Logout() = 0;
  virtual bool CanLogout() const = 0;
  virtual bool IsLogged() = 0;
  // Asks for the account that is linked to the social user.
  virtual void GetPlayer(Found success, CodeCallback failure) = 0;
  // Links this account to the social user.
  virtual void SyncPlayer(Done success, CodeCallback failure) = 0;
  virtual std::string GetProviderName() const = 0;
  virtual std::string GetUserName() = 0;
};

// The only differences between the two real services.
struct SyncService {
  MetagameSyncProviderType Type;
  const char* Name;        // shown to players
  const char* ProviderId;  // sent to the backend
};

class MetagameSyncSocialProvider : public IMetagameSyncProvider {
public:
  MetagameSyncSocialProvider(MetagameClientQueue& queue, const SyncService& service,
                             std::unique_ptr<SocialPlatform> platform)
      : _queue(queue), _service(service), _platform(std::move(platform)) {}

  MetagameSyncProviderType Type() const override { return _service.Type; }
  SocialPlatform* GetSocialPlatform() override { return _platform.get(); }
  std::string GetLoggedId() override { return IsLogged() ? _platform->LocalUser()->Id() : ""; }
  void Login(Done success, Done failure, Done cancel) override;
  void Logout() override {}
  bool CanLogout() const override { return false; }
  bool IsLogged() override { return _platform->LocalUser() && _platform->LocalUser()->Authenticated(); }
  void GetPlayer(Found success, CodeCallback failure) override;
  void SyncPlayer(Done success, CodeCallback failure) override;
  std::string GetProviderName() const override { return _service.Name; }
  std::string GetUserName() override { return IsLogged() ? _platform->LocalUser()->UserName() : ""; }

private:
  template <class Route, class Success>
  void AskWithToken(const Route& route, Success success, CodeCallback failure);

  MetagameClientQueue& _queue;
  const SyncService _service;
  const std::unique_ptr<SocialPlatform> _platform;
};

class MetagameSyncFacebookProvider final : public MetagameSyncSocialProvider {
public:
  MetagameSyncFacebookProvider(MetagameClientQueue& queue, ISocialNetwork& network)
      : MetagameSyncSocialProvider(
            queue, {MetagameSyncProviderType::MetagameSyncProviderFacebook, "Facebook", "facebook"},
            std::make_unique<MetagameFacebookSocialPlatform>(network)),
        _network(network) {}
  void Logout() override { _network.LogOut(); }
  bool CanLogout() const override { return true; }

private:
  ISocialNetwork& _network;
};

class MetagameSyncGameCenterProvider final : public MetagameSyncSocialProvider {
public:
  explicit MetagameSyncGameCenterProvider(MetagameClientQueue& queue)
      : MetagameSyncSocialProvider(
            queue, {MetagameSyncProviderType::MetagameSyncProviderGameCenter, "Game Center", "gamecenter"},
            std::make_unique<MetagameGameCenterSocialPlatform>()) {}
};

// Replaces a service that this device doesn't have. Each login ends as cancelled.
class MetagameSyncNullProvider final : public IMetagameSyncProvider {
public:
  MetagameSyncProviderType Type() const override {
    return MetagameSyncProviderType::MetagameSyncProviderNull;
  }
  SocialPlatform* GetSocialPlatform() override { return nullptr; }
  std::string GetLoggedId() override { return ""; }
  void Login(Done, Done, Done cancel) override {
    if (cancel) cancel();
  }
  void Logout() override {}
  bool CanLogout() const override { return true; }
  bool IsLogged() override { return false; }
  void GetPlayer(Found, CodeCallback failure) override {
    if (failure) failure("");
  }
  void SyncPlayer(Done, CodeCallback failure) override {
    if (failure) failure("");
  }
  std::string GetProviderName() const override { return ""; }
  std::string GetUserName() override { return ""; }
};

}  // namespace Skelder
