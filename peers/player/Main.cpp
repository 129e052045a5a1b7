// skelder-player: a player without a picture. See --help.
#include <csignal>
#include <filesystem>
#include <iostream>
#include <poll.h>
#include <thread>
#include <unistd.h>

#include "Commands.h"
#include "MatchPlayer.h"
#include "metagame/Player.h"

namespace Skelder {
namespace {

constexpr const char* Help = R"(skelder-player [options]
Logs in, says its player id and, when told where, joins a match and says what it sees.
  --backend HOST:PORT   (default localhost:3051)
  --account FILE        keeps the account; without it each run is a new player
  --join HOST:PORT      the match server, whose room has to know the player id
  --commands PORT       reads what to ask of the backend, a line each; PORT is the backend's for HTTP.
                        Enters the matches that are found, with --join at that address, as through a relay
)";

struct Address {
  std::string Host;
  uint16_t Port;
  static Address Parse(const std::string& text) {
    size_t colon = text.find(':');
    if (colon == std::string::npos)
      throw std::runtime_error("expected HOST:PORT instead of \"" + text + "\"");
    return {text.substr(0, colon), static_cast<uint16_t>(std::stoi(text.substr(colon + 1)))};
  }
};

volatile std::sig_atomic_t shouldExit = 0;

void Play(const Address& server, const PlayerCredentials& credentials) {
  MatchPlayer player(server.Host, server.Port, credentials);
  std::string before;
  while (!shouldExit && player.Error.empty()) {
    player.Step();
    std::this_thread::sleep_for(std::chrono::duration<double>(Clock::FixedStepSeconds));
    const std::string now = player.Describe();
    if (std::exchange(before, now) != now) std::cout << now << std::endl;
  }
  if (!player.Error.empty()) throw std::runtime_error(player.Error);
}

// Until the input ends, and a moment longer for the last answers.
void Listen(const std::string& file, Ports ports, const Address& relay) {
  const auto cache = std::filesystem::temp_directory_path() / "skelder-player";
  Device device(file, cache, ports);
  if (!device.Start()) throw std::runtime_error("no login: " + device.Failure);
  std::cout << "Player " << device.Account.PublicId() << std::endl;
  Commands commands(device, relay.Host.empty() ? "" : relay.Host + ":" + std::to_string(relay.Port));
  std::string input;
  bool isOpen = true;
  while (!shouldExit && isOpen) {
    pollfd ready{STDIN_FILENO, POLLIN, 0};
    if (poll(&ready, 1, 5) > 0) {
      char bytes[1000];
      const ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
      isOpen = count > 0;
      if (isOpen) input.append(bytes, static_cast<size_t>(count));
    }
    for (size_t end; (end = input.find('\n')) != std::string::npos; input.erase(0, end + 1))
      commands.Run(input.substr(0, end));
    device.Game.Frame(0.005);
    commands.Step();
  }
  device.Until([] { return shouldExit != 0; }, 1);
}

void Run(int count, char** arguments) {
  Address backend{"localhost", 3051}, server{"", 0};
  std::string file;
  int httpPort = 0;
  for (int i = 1; i < count; i += 2) {
    std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
    if (name == "--backend") {
      backend = Address::Parse(value);
    } else if (name == "--account") {
      file = value;
    } else if (name == "--join") {
      server = Address::Parse(value);
    } else if (name == "--commands") {
      httpPort = std::stoi(value);
    } else {
      throw std::runtime_error("unknown: " + name);
    }
  }
  if (httpPort != 0) return Listen(file, {backend.Port, httpPort}, server);
  Preferences preferences(file);
  Player account(preferences, backend.Host);
  PlayerCredentials credentials = MatchPlayer::LogIn(backend.Host, backend.Port, account.AccessToken());
  account.Save(credentials.AccessToken, credentials.PublicId);
  std::cout << "Player " << credentials.PublicId << std::endl;
  if (!server.Host.empty()) Play(server, credentials);
}

}  // namespace
}  // namespace Skelder

int main(int count, char** arguments) {
  if (count == 2 && std::string(arguments[1]) == "--help") {
    std::cout << Skelder::Help << "Commands:\n" << Skelder::Commands::Help();
    return 0;
  }
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { Skelder::shouldExit = 1; });
  try {
    Skelder::Run(count, arguments);
  } catch (const std::exception& problem) {
    std::cerr << "skelder-player: " << problem.what() << "\n";
    return 1;
  }
}
