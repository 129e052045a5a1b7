#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/MainThreadDispatcher.h"
#include "engine/http/Certificate.h"

namespace Skelder {

struct HttpAnswer {
  int Status = 0;     // 0 if there was no answer
  std::string Body;   // also set if the status is an error
  std::string Error;  // the reason of a failure, or ""
  bool IsError() const { return !Error.empty(); }
};

struct HttpRequest {
  std::string Url;
  std::string Method = "GET";
  std::string Body = "";  // JSON
  double TimeoutSeconds = 30;
  std::string ContentType = "";                      // if empty, it is JSON when there is a body
  std::string Login = "", Password = "";             // for Basic authorisation; not sent if either is empty
  bool OnlyHttps = false;                            // also applies to redirections
  std::string Identity = "", IdentityPassword = "";  // the client's certificate as PKCS#12, and its password
  // Decides whether to accept the server's certificate, instead of the usual check. Called on another thread.
  std::function<bool(const Certificate&)> AcceptsServer = {};
};

// Blocks until the answer arrives. Can be called on any thread.
HttpAnswer FetchNow(const HttpRequest& request);

// Fetches http, https and file addresses. The answers arrive through the dispatcher, which must outlive the
// client. Requests that are still running when the client is destroyed get no answer.
class HttpClient {
public:
  // `trustedRoot` is a certificate in PEM form that is trusted in addition to the system's. "" adds none.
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
