#include "platform/halls/HelperProgram.h"

#include "base/Bytes.h"
#include "engine/engine.h"
#include "platform/JsonText.h"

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

void Deliver(const HelperProgram::Message& onMessage, std::string text) {
  engine::MainThread::Post([onMessage, json = JsonText::Object(text)] { onMessage(json); });
}

// All that has come whole. False when it makes no sense.
bool TakeMessages(std::string& buffer, const HelperProgram::Message& onMessage) {
  while (buffer.size() >= 4) {
    std::size_t offset = 0;
    const auto length = ByteUtil::Read<std::uint32_t>(AsBytes(buffer), offset);
    if (length > kLongest) return false;
    if (buffer.size() - offset < length) return true;
    Deliver(onMessage, buffer.substr(offset, length));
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
  Deliver(onMessage, "");
}

}  // namespace

bool HelperProgram::Start(const std::string& program, const std::vector<std::string>& arguments, Message onMessage) {
  std::vector<char*> words{const_cast<char*>(program.c_str())};
  for (const std::string& word : arguments) words.push_back(const_cast<char*>(word.c_str()));
  words.push_back(nullptr);
  int pipes[2];
  if (pipe2(pipes, O_CLOEXEC) != 0) return false;
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, pipes[1], STDOUT_FILENO);
  pid_t child = 0;
  const bool started = posix_spawnp(&child, program.c_str(), &actions, nullptr, words.data(), environ) == 0;
  posix_spawn_file_actions_destroy(&actions);
  close(pipes[1]);
  if (!started) return close(pipes[0]), false;
  reader_ = std::jthread([output = pipes[0], child, onMessage = std::move(onMessage)](std::stop_token stop) {
    Read(stop, output, child, onMessage);
  });
  return true;
}
