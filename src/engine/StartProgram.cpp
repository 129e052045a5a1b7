#include "engine/StartProgram.h"

#include <cerrno>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace Skelder {

namespace {

std::optional<pid_t> Spawn(const std::vector<std::string>& command, const std::string& log) {
  std::vector<char*> arguments;
  for (const std::string& argument : command) arguments.push_back(const_cast<char*>(argument.c_str()));
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawn_file_actions_addopen(&files, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
  // Start a new session, so that closing the terminal doesn't end the program.
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

  pid_t process = 0;
  const int problem = posix_spawnp(&process, arguments[0], &files, &attributes, arguments.data(), environ);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  if (problem != 0) {
    errno = problem;
    return std::nullopt;
  }
  return process;
}

}  // namespace

bool StartProgram(const std::vector<std::string>& command, const std::string& log) {
  const auto process = Spawn(command, log);
  // Wait for the end of the program, or it would stay in the system's list.
  if (process) std::thread([id = *process] { waitpid(id, nullptr, 0); }).detach();
  return process.has_value();
}

std::optional<int> RunProgram(const std::vector<std::string>& command) {
  const auto process = Spawn(command, "/dev/null");
  if (!process) return std::nullopt;
  int status = -1;
  waitpid(*process, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace Skelder
