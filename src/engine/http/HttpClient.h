#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/MainThreadDispatcher.h"
#include "engine/http/Certificate.h"

namespace Skelder {

struct HttpAnswer {
  int Status = 0;     // 0 when no answer came
  std::string Body;   // also that of an error status
  std::string Error;  // why it failed, or empty
  bool IsError() const { return !Error.empty(); }
};

struct HttpRequest {
  std::string Url;
  std::string Method = "GET";
  std::string Body = "";  // JSON
  double TimeoutSeconds = 30;
  std::string ContentType = "";                      // empty: JSON when there is a body
  std::string Login = "", Password = "";             // for Basic authorisation, unless one is empty
  bool OnlyHttps = false;                            // also where the server leads on to
  std::string Identity = "", IdentityPassword = "";  // PKCS#12: the certificate to show to the server
  // Decides about the server's certificate in place of the authorities that the client trusts. Called by
  // another thread.
  std::function<bool(const Certificate&)> AcceptsServer = {};
};

// Waits for the answer, on any thread.
HttpAnswer FetchNow(const HttpRequest& request);

// Fetches over http, https and file addresses. The answers come through the dispatcher, which outlives the
// client; what is on its way when the client ends is dropped.
class HttpClient {
public:
  // `trustedRoot` is a certificate in PEM form, trusted beside the system's authorities; "" adds none.
  explicit HttpClient(MainThreadDispatcher& dispatcher, std::string trustedRoot = "");
  ~HttpClient();
  HttpClient(const HttpClient&) = delete;

  void Send(const HttpRequest& request, std::function<void(const HttpAnswer&)> answered);
  void Get(const std::string& url, std::function<void(const HttpAnswer&)> answered,
           double timeoutSeconds = 30) {
    Send({.Url = url, .TimeoutSeconds = timeoutSeconds}, std::move(answered));
  }

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
