#pragma once

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/Bytes.h"
#include "metagame/Routes.h"

namespace Skelder {

// Answers requests: for the backend and its replacements. Only .cpp files that include the messages should
// include this header. Each handler gets the Context and the request, and returns the answer.
template <class Context>
class RouteHandlers {
public:
  template <class Request, class Answer, class Handler>
  void On(const MetagameRoute<Request, Answer>& route, Handler handler) {
    const auto answer = [route, handler = std::move(handler)](Context& context, std::string_view payload) {
      Request request;
      if (!request.ParseFromArray(payload.data(), static_cast<int>(payload.size())))
        throw WireError("The request " + std::string(route.Name) + " can't be read");
      const Answer answer = handler(context, request);
      return answer.SerializeAsString();
    };
    if (!_handlers.emplace(route.Name, answer).second)
      throw std::logic_error("tried to register same remote twice! remote name: " + std::string(route.Name));
  }

  bool Has(std::string_view route) const { return _handlers.contains(route); }
  // Nothing for an unknown route. Throws WireError if the request can't be read.
  std::optional<std::string> Answer(Context& context, std::string_view route,
                                    std::string_view payload) const {
    const auto found = _handlers.find(route);
    if (found == _handlers.end()) return std::nullopt;
    return found->second(context, payload);
  }

private:
  std::map<std::string_view, std::function<std::string(Context&, std::string_view)>> _handlers;
};

}  // namespace Skelder
