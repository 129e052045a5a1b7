#pragma once

#include <optional>

#include "metagame/IMetagameClient.h"
#include "metagame/MetagameClientQueue.h"
#include "metagame/Routes.h"
#include "protocol/default_args.pb.h"

// Typed requests and pushes. The route determines the types of the messages and how the answer is judged.
// Only .cpp files that include those messages should include this header.
namespace Skelder {

// The error code if the answer counts as a failure, or nothing if it is a success.
template <class Request, class Answer>
std::optional<std::string> RefusalCode(const MetagameRoute<Request, Answer>& route, const Answer& answer) {
  if constexpr (requires { answer.code(); }) {
    const bool accepted = answer.code() == QuentaCodes::OK ||
                          (route.Judged != Judging::Ok && answer.code() == QuentaCodes::CREATED) ||
                          (route.Judged == Judging::Lenient && answer.code().empty());
    if (!accepted) return answer.code();
  }
  return std::nullopt;
}

// `success` and `failure` may be empty.
template <class Request, class Answer>
QuentaClient::AnswerCallback Reading(const MetagameRoute<Request, Answer>& route,
                                     std::function<void(const Answer&)> success,
                                     QuentaClient::ErrorCallback failure) {
  return [route, success = std::move(success), failure = std::move(failure)](std::string_view payload) {
    Answer answer;
    if (!answer.ParseFromArray(payload.data(), static_cast<int>(payload.size()))) return false;
    if (auto code = RefusalCode(route, answer)) {
      if (failure) failure({*code, "", {}});
    } else if (success) {
      success(answer);
    }
    return true;
  };
}

// Sends the request through the queue or beside it, as the route demands.
template <class Request, class Answer>
void Ask(MetagameClientQueue& queue, const MetagameRoute<Request, Answer>& route,
         const std::type_identity_t<Request>& request,
         std::type_identity_t<std::function<void(const Answer&)>> success = {},
         QuentaClient::ErrorCallback failure = {}) {
  queue.Request(route, request.SerializeAsString(), Reading(route, std::move(success), failure), failure);
}

// Sends the request at once, without the queue.
template <class Request, class Answer>
void Ask(IMetagameClient& client, const MetagameRoute<Request, Answer>& route,
         const std::type_identity_t<Request>& request,
         std::type_identity_t<std::function<void(const Answer&)>> success = {},
         QuentaClient::ErrorCallback failure = {}) {
  client.Request(std::string(route.Name), request.SerializeAsString(),
                 Reading(route, std::move(success), failure), failure);
}

// The message of all the routes that take one text or nothing.
inline protos::DefaultArgs Parameter(const std::string& text = "") {
  protos::DefaultArgs args;
  args.set_parameter(text);
  return args;
}
// Use this where a success needs nothing from the answer.
inline auto Then(Done success) {
  return [success = std::move(success)](const auto&) {
    if (success) success();
  };
}
inline QuentaClient::ErrorCallback WithCode(CodeCallback failure) {
  return [failure = std::move(failure)](const QuentaError& error) {
    if (failure) failure(error.Code);
  };
}

// Pushes that can't be read are logged and ignored.
template <class Message>
[[nodiscard]] Connection Listen(IMetagamePushClient& client, const PushRoute<Message>& route,
                                std::type_identity_t<std::function<void(const Message&)>> callback) {
  return client.Subscribe(std::string(route.Name),
                          [route, callback = std::move(callback)](std::string_view payload) {
                            Message message;
                            if (!message.ParseFromArray(payload.data(), static_cast<int>(payload.size())))
                              return LogWarning("The push " + std::string(route.Name) + " can't be read");
                            callback(message);
                          });
}

}  // namespace Skelder
