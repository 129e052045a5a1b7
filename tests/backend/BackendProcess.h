#pragma once

#include <chrono>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <vector>

#include "Device.h"
#include "Paths.h"

extern char** environ;

namespace Skelder {

// Runs the backend as a separate process, so that tests can kill it.
class BackendProcess {
public:
  BackendProcess(const std::string& folder, Ports& ports, const std::vector<std::string>& options = {})
      : _log(folder + "/backend.log") {
    std::remove(_log.c_str());
    std::vector<std::string> arguments = {SKELDER_BUILD_DIR "/peers/backend/skelder-backend",
                                          "--certificates",
                                          SKELDER_BUILD_DIR "/certificates",
                                          "--config",
                                          SKELDER_BUILD_DIR "/content/game-config/development.pb",
                                          "--players",
                                          folder + "/players.db",
                                          "--cluster-port",
                                          "0",
                                          "--port",
                                          std::to_string(ports.Players),
                                          "--http-port",
                                          std::to_string(ports.Http)};
    arguments.insert(arguments.end(), options.begin(), options.end());
    std::vector<char*> pointers;
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, 2, _log.c_str(), O_WRONLY | O_CREAT, 0600);
    if (posix_spawn(&_id, pointers[0], &actions, nullptr, pointers.data(), environ) != 0)
      throw std::runtime_error(arguments[0] + " does not start");
    posix_spawn_file_actions_destroy(&actions);
    for (int i = 0; i < 5000 && !ReadPorts(ports); i++)
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  ~BackendProcess() { Kill(); }
  void Kill() {
    if (_id == 0) return;
    kill(_id, SIGKILL);
    waitpid(_id, nullptr, 0);
    _id = 0;
  }

  pid_t Id() const { return _id; }
  int ClusterPort() const { return _clusterPort; }

private:
  bool ReadPorts(Ports& ports) {
    const std::string log = ReadWholeFile(_log).value_or("");
    const auto after = [&](const std::string& words) {
      const size_t at = log.find(words);
      return at == std::string::npos ? 0 : std::atoi(log.c_str() + at + words.size());
    };
    if (!log.ends_with('\n') || after("served on ") == 0) return false;
    ports = {after("connect to port "), after("served on ")};
    _clusterPort = after("match servers to ");
    return true;
  }
  const std::string _log;
  pid_t _id = 0;
  int _clusterPort = 0;
};

}  // namespace Skelder
