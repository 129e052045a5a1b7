#include "services/EventSender.h"

#include <algorithm>

#include "engine/World.h"
#include "services/GDPRHelper.h"
#include "services/SecureNetworking.h"

namespace Skelder {

EventSender::EventSender(World& game, EventFile& events)
    : _game(game), _events(events), _sending(game.StartRoutine(SendRegularly())) {}

Routine EventSender::SendRegularly() {
  while (true) {
    co_await Seconds(_pause);
    if (_isAnswered && !_events.Waiting().empty() && !_game.Service<Vorn::GDPRHelper>().ShouldAskForConsent())
      Send();
  }
}

void EventSender::Send() {
  _isAnswered = false;
  // Send a full file in parts: on a slow line, the whole file would take so long that the request times out.
  constexpr size_t enough = 100'000;
  const std::string_view waiting = _events.Waiting();
  const std::string lines(waiting.substr(0, std::min(waiting.find('\n', enough), waiting.size() - 1) + 1));
  auto& network = _game.Service<Vorn::SecureNetworking>();
  network.GetResponse(
      network.CreateRequest(network.ServicesUrl, "/events", "POST", network.Login, network.Password(), lines),
      _lifetime.Bind(
          [this, size = lines.size()](const std::optional<Vorn::SecureNetworking::Response>& answer) {
            const bool isTaken = answer && answer->IsSuccess();
            if (isTaken) _events.Take(size);
            _isAnswered = true;
            _pause = isTaken ? SecondsBetween : SecondsAfterFailure;
          }),
      Vorn::SecureNetworking::Reported::No);
}

}  // namespace Skelder
