/*
 * Builds HTTPS requests, sends them through the world's HttpClient and reports how they went. The
 * constructor loads the passwords, the client's certificate and the expected server certificates,
 * which GetResponse then adds to each request it sends. While connecting, the client calls back
 * into CustomCerticateValidator. Its verdict is kept until the answer arrives, when the completion
 * runs first and the events are logged after it.
 */
#include "services/SecureNetworking.h"

#include <algorithm>
#include <array>

namespace Skelder::Vorn {

namespace {

// The server uses the first certificate. The second one is for the day on which the first key has to be
// replaced.
constexpr std::array ServerCertificates = {"Certificates/vorn.cer", "Certificates/vorn_test_ca.cer"};
constexpr const char* ClientCertificate = "Certificates/client.p12";

// Percent-encodes each byte outside the plain set: a space becomes "%20", and the two UTF-8 bytes
// of "é" become "%C3%A9".
std::string Escaped(const std::string& text) {
  constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
  constexpr char Digits[] = "0123456789ABCDEF";
  std::string escaped;
  for (const char letter : text) {
    if (Plain.find(letter) != std::string_view::npos) {
      escaped += letter;
    } else {
      // A char may be negative, which would make the index into Digits negative too.
      const auto byte = static_cast<unsigned char>(letter);
      escaped += {'%', Digits[byte >> 4], Digits[byte & 15]};
    }
  }
  return escaped;
}

// "localhost" of "O=Skelder,CN=localhost"
std::optional<std::string> GetSubjectCommonName(const std::string& name) {
  for (size_t start = 0; start < name.size();) {
    const size_t end = std::min(name.find(',', start), name.size());
    const std::string part = name.substr(start, end - start);
    if (part.find("CN=") != std::string::npos) return part.substr(part.rfind('=') + 1);
    start = end + 1;
  }
  return std::nullopt;
}

}  // namespace

// Missing files are skipped here. Without any server certificate, GetResponse later fails each
// request without sending it.
SecureNetworking::SecureNetworking(World& world, IContent& packaged, std::string servicesUrl)
    : ServicesUrl(std::move(servicesUrl)),
      _world(world),
      _monitor(world.Service<PlatformLibraries>(), "SecureNetworking") {
  Guarded([&] {
    if (const auto passwords = packaged.Read(ServicesPasswords::File))
      _passwords = LoadJson<ServicesPasswords>(*passwords, ServicesPasswords::File);
    _clientCertificate = packaged.Read(ClientCertificate).value_or("");
    for (const char* path : ServerCertificates)
      if (const auto file = packaged.Read(path)) _certificates.push_back(Certificate::Read(*file));
  });
}

void SecureNetworking::Get(const std::string& url, const std::string& path, const std::string& login,
                           const std::string& password, Completion completion,
                           const QueryParameters* parameters) {
  GetResponse(CreateRequest(url, path, "GET", login, password, "", parameters), std::move(completion));
}

HttpRequest SecureNetworking::CreateRequest(std::string url, std::string path, const std::string& method,
                                            const std::string& login, const std::string& password,
                                            const std::string& body, const QueryParameters* parameters) {
  // Together with the next step, this leaves one slash at the joint: "host/api" and "/v1/list/"
  // give "host/api/v1/list".
  if (!url.ends_with('/')) url += '/';
  if (path.starts_with('/')) {
    path.erase(0, path.find_first_not_of('/'));
    // If the path was only slashes, it is empty by now, and npos + 1 wraps to 0, which is still a
    // valid position.
    path.erase(path.find_last_not_of('/') + 1);
  }
  if (parameters) {
    path += '?';
    for (const auto& [name, value] : *parameters) {
      if (value.empty()) continue;
      // A path that ends with '?' has no parameter yet. Escaped turns a '?' within a value into
      // "%3F", so this can't be mistaken. The parameters a=1, b without a value and c="x y" give
      // "?a=1&c=x%20y".
      if (!path.ends_with('?')) path += '&';
      path += Escaped(name) + "=" + Escaped(value);
    }
  }
  return {.Url = url + path,
          .Method = method,
          .Body = body,
          .ContentType = "application/json; charset=UTF-8",
          .Login = login,
          .Password = password,
          .OnlyHttps = true};
}

const char* SecureNetworking::CustomCerticateValidator(const Certificate& shown,
                                                       const std::vector<Certificate>& expected) {
  // Comes before the comparison of keys, so a certificate that names itself as issuer is refused
  // even if its key is expected. Two names without a CN part also count as equal.
  if (GetSubjectCommonName(shown.Subject) == GetSubjectCommonName(shown.Issuer))
    return "selfSignedCertificate";
  const bool isExpected = std::any_of(expected.begin(), expected.end(), [&](const Certificate& certificate) {
    // Only the key counts, so a renewed certificate with the same key is still accepted.
    return certificate.PublicKey == shown.PublicKey;
  });
  return isExpected ? nullptr : "certificateDenied";
}

void SecureNetworking::GetResponse(HttpRequest request, Completion completion, Reported reported) {
  // The completion is called without a check below, so an empty one is replaced.
  if (!completion) completion = [](const auto&) {};
  if (_certificates.empty()) {
    if (reported == Reported::Yes) _monitor.LogEvent("noServerCertificates");
    LogError("SecureNetwokring Exception: No server certificates found. Cannot verify server!");
    // Passed to the dispatcher, so that the completion isn't called from within GetResponse.
    _world.Dispatcher.Dispatch(_lifetime.Bind([completion] { completion(std::nullopt); }));
    return;
  }

  // Replaces any identity that the caller has set in the request.
  request.Identity = _clientCertificate;
  request.IdentityPassword = _passwords.ClientCertificate;
  // Shared by two callbacks that outlive this call: one writes the verdict, the other reads it. It
  // stays null if no certificate is ever checked.
  const auto refusal = std::make_shared<const char*>(nullptr);  // set before the answer arrives
  // Holds its own copy of the certificates, so the check doesn't need this object.
  request.AcceptsServer = [refusal, expected = _certificates](const Certificate& shown) {
    *refusal = CustomCerticateValidator(shown, expected);
    return *refusal == nullptr;
  };

  const double sent = _world.Time.RealSeconds();  // Use real seconds, because the app's own clock can jump.
  // Copies what the report needs, because the request itself is handed on to the client.
  const auto answered = [=, this, url = request.Url, method = request.Method,
                         length = request.Body.size()](const HttpAnswer& answer) {
    // Status 0 stands for no answer. An error such as 404 is an answer, and the completion gets it
    // as a response.
    const bool hasAnswer = answer.Status != 0;
    Guarded([&] {
      completion(hasAnswer ? std::optional<Response>({answer.Body, answer.Status}) : std::nullopt);
    });
    if (reported == Reported::No) return;
    if (*refusal) _monitor.LogEvent(*refusal);
    // In milliseconds: 0.25 seconds become 250. The time that the completion took is included,
    // since it has already run.
    const auto duration = static_cast<int64_t>((_world.Time.RealSeconds() - sent) * 1000);
    TextMap parameters{{"url", url},
                       {"method", method == "GET"    ? "Get"
                                  : method == "POST" ? "Post"
                                                     : method},
                       {"statusCode", hasAnswer ? std::to_string(answer.Status) : "null"},
                       {"duration", std::to_string(duration)}};
    if (length > 0) parameters["contentLength"] = std::to_string(length);
    _monitor.LogEvent("request", parameters);
  };
  _world.Service<HttpClient>().Send(request, _lifetime.Bind(answered));
}

}  // namespace Skelder::Vorn
