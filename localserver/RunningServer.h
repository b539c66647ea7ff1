#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <utility>

namespace localserver {

// Where players' servers keep their state, and where a game looks for the one that runs.
std::filesystem::path StateFolder();
// Whether its disk has no space left: nothing can be stored, and nobody can log in.
bool IsFull(const std::filesystem::path& folder);

// A lock for the state folder, so that only one server uses it; the system releases it when the last process that holds
// it exits. The folder's file `running` contains the server's address.
class RunningServer {
public:
  // Nothing if another server has the lock.
  static std::optional<RunningServer> Take(const std::filesystem::path& folder);
  static std::string AddressIn(const std::filesystem::path& folder);  // empty if no server answers there
  static std::optional<RunningServer> Inherited(int fd);

  RunningServer(RunningServer&& other) noexcept : fd_(std::exchange(other.fd_, -1)) {}
  RunningServer& operator=(RunningServer&& other) noexcept {
    std::swap(fd_, other.fd_);
    return *this;
  }
  ~RunningServer();
  void Publish(const std::string& address) const;  // "host:port" of its launcher
  int Fd() const { return fd_; }

private:
  explicit RunningServer(int fd) : fd_(fd) {}
  int fd_;
};

}  // namespace localserver
