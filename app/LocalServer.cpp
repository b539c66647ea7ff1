#include "app/LocalServer.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "core/Services.h"
#include "core/util/Text.h"
#include "engine/platform.h"
#include "localserver/Listener.h"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>
#include <system_error>
#include <utility>

using localserver::RunningServer;

namespace {

constexpr int kPort = 8001;  // and the next two ports
constexpr std::size_t kStartsAMinute = 3;
constexpr double kRestartDelay = 3;  // seconds before a server that has failed is started again
constexpr const char* kLog = "log.txt";

// Listens at the wanted port, or at any free one.
int ListenNear(int port) {
  constexpr const char* kThisMachine = "127.0.0.1";
  try {
    return localserver::ListenAt(kThisMachine, port);
  } catch (const std::system_error&) {
    return localserver::ListenAt(kThisMachine, 0);
  }
}

std::filesystem::path Program() {
  std::error_code none;
  return std::filesystem::read_symlink("/proc/self/exe", none).parent_path() / "tarskwar-server";
}

}  // namespace

LocalServer::LocalServer(std::filesystem::path state) : state_(std::move(state)) {}

LocalServer::~LocalServer() {
  GiveUp();
  if (input_ >= 0) close(input_);  // tells the server that this game has ended
}

std::string LocalServer::Address() {
  try {
    if (running_) Watch();
    if (!running_) Join();
  } catch (const std::exception& error) {
    GiveUp();
    problem_ = Explain(error.what());
  }
  return address_.empty() ? Format("127.0.0.1:{0}", kPort) : address_;
}

// Uses the server that is already running, or starts one.
void LocalServer::Join() {
  if (!starts_.empty() && Clock::Now() < starts_.back() + kRestartDelay) return;  // it has just failed
  running_ = RunningServer::Take(state_);
  // Another game may be about to write its server's address.
  for (int i = 0; !running_ && i < 20; ++i) {
    address_ = RunningServer::AddressIn(state_);
    if (!address_.empty()) return problem_.clear();
    usleep(50'000);
    running_ = RunningServer::Take(state_);
  }
  if (!running_) throw std::runtime_error("the server that runs doesn't answer");
  for (int i = 0; i < 3; ++i) sockets_[std::size_t(i)] = ListenNear(kPort + i);
  address_ = Format("127.0.0.1:{0}", localserver::PortOf(sockets_[0]));
  running_->Publish(address_);
  Start();
}

void LocalServer::Watch() {
  if (!running_ || process_ <= 0) return;
  int how = 0;
  if (waitpid(process_, &how, WNOHANG) != process_) return;
  process_ = 0;
  std::string last;
  ForEachPart(GameUtil::GetStringFromFile(state_ / kLog), "\n", [&](std::string_view line) {
    if (!Trimmed(line).empty()) last = line;
  });
  problem_ = Explain(last.empty() ? Format("the server ended ({0})", how) : last);
  while (!starts_.empty() && starts_.front() < Clock::Now() - 60) starts_.pop_front();
  if (starts_.size() < kStartsAMinute)
    Start();
  else
    GiveUp();
}

// On a full disk, the log is empty and errors are obscure. The server needs some space for a copy before an update.
std::string LocalServer::Explain(std::string error) const {
  constexpr std::uint64_t kAlmostFull = 16 << 20, kWanted = 100 << 20;  // bytes
  if (engine::FreeSpace(state_).value_or(kWanted) >= kAlmostFull) return error;
  return Format(Services::Ins().L("ID_DiskSizeTip"), GameUtil::HumanReadableFilesize(kWanted));
}

// Closes the sockets, so that requests fail at once instead of waiting for a server that doesn't run.
void LocalServer::GiveUp() {
  for (int& fd : sockets_)
    if (fd >= 0) close(std::exchange(fd, -1));
  running_.reset();
}

void LocalServer::Start() {
  starts_.push_back(Clock::Now());
  const std::filesystem::path program = Program();
  const int log = open((state_ / kLog).c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  int pipes[2];
  if (input_ >= 0) close(input_);
  if (pipe2(pipes, O_CLOEXEC) != 0) throw std::runtime_error("no pipe for the server");
  input_ = pipes[1];

  // The child only makes system calls between fork and exec: other threads may hold any lock.
  std::array<int, 4> given{running_->Fd(), sockets_[0], sockets_[1], sockets_[2]};
  const std::string fds = Format("{0},{1},{2},{3}", given[0], given[1], given[2], given[3]), state = state_.string();
  const char* const arguments[] = {program.c_str(), "--state", state.c_str(), "--game", fds.c_str(), nullptr};
  const pid_t child = fork();
  if (child == 0) {
    setsid();  // the terminal's Ctrl+C is for the game
    dup2(pipes[0], STDIN_FILENO);
    if (log >= 0) {
      dup2(log, STDOUT_FILENO);
      dup2(log, STDERR_FILENO);
    }
    for (const int fd : given)
      if (fd >= 0) fcntl(fd, F_SETFD, 0);
    execv(program.c_str(), const_cast<char* const*>(arguments));
    _exit(127);
  }
  close(pipes[0]);
  if (log >= 0) close(log);
  if (child < 0) throw std::runtime_error("can't start the server");
  process_ = child;
}
