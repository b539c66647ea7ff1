#include "platform/halls/HelperProgram.h"

#include "base/Bytes.h"
#include "base/FindProgram.h"
#include "base/JsonText.h"
#include "engine/engine.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

extern char** environ;

namespace {

constexpr std::size_t kLongest = 1 << 20;

void Deliver(const HelperProgram::Message& onMessage, nlohmann::ordered_json message) {
  engine::MainThread::Post([onMessage, message = std::move(message)] { onMessage(message); });
}

// Delivers all complete messages, except those without content: they would say that the program has ended. Returns
// false if the data is invalid.
bool TakeMessages(std::string& buffer, const HelperProgram::Message& onMessage) {
  while (buffer.size() >= 4) {
    std::size_t offset = 0;
    const auto length = ByteUtil::Read<std::uint32_t>(AsBytes(buffer), offset);
    if (length > kLongest) return false;
    if (buffer.size() - offset < length) return true;
    if (auto message = JsonText::Object(buffer.substr(offset, length)); !message.empty())
      Deliver(onMessage, std::move(message));
    buffer.erase(0, offset + length);
  }
  return true;
}

void Read(std::stop_token stop, int output, pid_t child, const HelperProgram::Message& onMessage) {
  std::string buffer;
  char part[1024];
  while (!stop.stop_requested()) {
    pollfd ready{output, POLLIN, 0};
    constexpr int kPatience = 100;  // ms
    if (poll(&ready, 1, kPatience) == 0) continue;
    const ssize_t size = read(output, part, sizeof part);
    if (size <= 0) break;
    buffer.append(part, std::size_t(size));
    if (!TakeMessages(buffer, onMessage)) break;
  }
  close(output);
  while (!stop.stop_requested() && waitpid(child, nullptr, WNOHANG) == 0)
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  if (stop.stop_requested()) return;
  Deliver(onMessage, nlohmann::ordered_json::object());
}

// Returns the process id, or 0 if the program can't be started. Its standard output goes to `output`, unless that is
// -1.
pid_t Spawn(const std::string& program, const std::vector<std::string>& arguments, int output) {
  std::vector<char*> words{const_cast<char*>(program.c_str())};
  for (const std::string& word : arguments) words.push_back(const_cast<char*>(word.c_str()));
  words.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  if (output >= 0) posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
  pid_t child = 0;
  const bool started = posix_spawnp(&child, program.c_str(), &actions, nullptr, words.data(), environ) == 0;
  posix_spawn_file_actions_destroy(&actions);
  return started ? child : 0;
}

}  // namespace

bool StartProgram(const std::string& program, const std::vector<std::string>& arguments) {
  const std::string path = FindProgram(program);
  if (path.empty()) return false;
  // The shell ends at once, so the game has no child process to wait for.
  std::vector<std::string> words{"-c", "\"$0\" \"$@\" &", path};
  words.insert(words.end(), arguments.begin(), arguments.end());
  const pid_t shell = Spawn("/bin/sh", words, -1);
  return shell && waitpid(shell, nullptr, 0) == shell;
}

bool HelperProgram::Start(const std::string& program, const std::vector<std::string>& arguments, Message onMessage) {
  int pipes[2];
  if (pipe2(pipes, O_CLOEXEC) != 0) return false;
  const pid_t child = Spawn(program, arguments, pipes[1]);
  close(pipes[1]);
  if (!child) return close(pipes[0]), false;
  constexpr std::size_t kWindows = 4;  // more than players leave open
  if (readers_.size() >= kWindows) readers_.erase(readers_.begin());
  readers_.emplace_back([output = pipes[0], child, onMessage = std::move(onMessage)](std::stop_token stop) {
    Read(stop, output, child, onMessage);
  });
  return true;
}
