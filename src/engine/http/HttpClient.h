#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/MainThreadDispatcher.h"

namespace Skelder {

struct HttpAnswer {
  int Status = 0;     // 0 when no answer came
  std::string Body;   // also that of an error status
  std::string Error;  // why it failed, or empty
  bool IsError() const { return !Error.empty(); }
};

// Fetches over http, https and file addresses. The answers come through the dispatcher, which outlives the
// client; what is on its way when the client ends is dropped.
class HttpClient {
public:
  explicit HttpClient(MainThreadDispatcher& dispatcher);
  ~HttpClient();
  HttpClient(const HttpClient&) = delete;

  void Get(const std::string& url, std::function<void(const HttpAnswer&)> answered,
           double timeoutSeconds = 30);

private:
  struct Core;
  std::unique_ptr<Core> _core;
};

}  // namespace Skelder
