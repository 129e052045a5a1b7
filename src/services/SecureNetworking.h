#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/Lifetime.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/http/HttpClient.h"
#include "services/Monitor.h"

namespace Skelder::Vorn {

// Passwords that are packaged with the game and known to its services. They show that the request comes from
// the game, but not from which player.
struct ServicesPasswords {
  static constexpr const char* File = "Certificates/passwords.json";
  std::string ClientCertificate;
  std::string RemoteConfig;

  static constexpr auto Fields = FieldList(Field("ClientCertificate", &ServicesPasswords::ClientCertificate),
                                           Field("RemoteConfig", &ServicesPasswords::RemoteConfig));
};

// Requests to the game's services over HTTPS. The game accepts only a server with the key of one of the
// packaged certificates, and shows its own packaged certificate. Each world has one.
//
// Needs the world's HttpClient and PlatformLibraries.
class SecureNetworking {
public:
  struct Response {
    std::string Data;
    int32_t StatusCode = 0;
    bool IsSuccess() const { return (StatusCode >= 200 && StatusCode <= 299) || StatusCode == 304; }
  };
  // Called once for each request, on the main thread. The response is missing if the server didn't answer.
  using Completion = std::function<void(const std::optional<Response>&)>;
  using QueryParameters = std::vector<std::pair<std::string, std::string>>;

  // `servicesUrl` is the address of the game's services, or empty if there are none.
  SecureNetworking(World& world, IContent& packaged, std::string servicesUrl = "");

  const std::string ServicesUrl;
  static constexpr const char* Login = "rcuser";
  const std::string& Password() const { return _passwords.RemoteConfig; }

  void Get(const std::string& url, const std::string& path, const std::string& login,
           const std::string& password, Completion completion, const QueryParameters* parameters = nullptr);

  // Parameters without a value are left out.
  static HttpRequest CreateRequest(std::string url, std::string path, const std::string& method,
                                   const std::string& login, const std::string& password,
                                   const std::string& body = "", const QueryParameters* parameters = nullptr);
  // Each request is reported as an event. Requests that carry events are not, because each would cause
  // another one.
  enum class Reported { Yes, No };
  void GetResponse(HttpRequest request, Completion completion, Reported reported = Reported::Yes);

  // The name of the event that says why a server is refused. Null if the server is accepted.
  static const char* CustomCerticateValidator(const Certificate& shown,
                                              const std::vector<Certificate>& expected);

private:
  World& _world;
  const Monitor _monitor;
  ServicesPasswords _passwords;
  std::vector<Certificate> _certificates;
  std::string _clientCertificate;
  Lifetime _lifetime;
};

}  // namespace Skelder::Vorn
