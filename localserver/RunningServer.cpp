#include "localserver/RunningServer.h"

#include "base/Files.h"
#include "base/HomeFolder.h"
#include "base/HostAndPort.h"
#include "base/Number.h"
#include "net/socket/SocketHelper.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <system_error>

namespace localserver {

std::filesystem::path StateFolder() {
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data && *data) return std::filesystem::path(data) / "tarskwar-server";
  const std::filesystem::path belowHome = ".local/share/tarskwar-server";
  // Services without HOME have kept their players in the folder where they were started: they continue with them.
  if (!std::getenv("HOME") && GameUtil::FileExsit(belowHome / "state.db")) return absolute(belowHome);
  return HomeFolder() / belowHome;
}

bool IsFull(const std::filesystem::path& folder) {
  constexpr std::uintmax_t kLeast = 1 << 20;  // bytes
  std::error_code none;
  const std::uintmax_t free = std::filesystem::space(folder, none).available;
  return !none && free < kLeast;
}

std::optional<RunningServer> RunningServer::Take(const std::filesystem::path& folder) {
  // Others on this machine could read the server's secret key there, and what players write.
  if (std::filesystem::create_directories(folder))
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
  const std::filesystem::path file = folder / "running";
  const int fd = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (fd < 0) throw std::system_error(errno, std::generic_category(), file.string());
  if (flock(fd, LOCK_EX | LOCK_NB) == 0) return RunningServer(fd);
  close(fd);
  return std::nullopt;
}

std::optional<RunningServer> RunningServer::Inherited(int fd) {
  return fd < 0 ? std::nullopt : std::optional(RunningServer(fd));
}

RunningServer::~RunningServer() {
  if (fd_ >= 0) close(fd_);
}

void RunningServer::Publish(const std::string& address) const {
  if (ftruncate(fd_, 0) != 0 || pwrite(fd_, address.data(), address.size(), 0) != ssize_t(address.size()))
    throw std::system_error(errno, std::generic_category(), "can't write the server's address");
}

// The file keeps the address of a server that has exited until the next server overwrites it, so it is tried first.
std::string RunningServer::AddressIn(const std::filesystem::path& folder) {
  const std::string address = GameUtil::GetStringFromFile(folder / "running");
  const auto [host, port] = HostAndPort(address);
  const auto to = SocketHelper::ParseAddress(host, ReadNumber<int>(port).value_or(0));
  const int fd = to.length ? socket(to.Family(), SOCK_STREAM | SOCK_CLOEXEC, 0) : -1;
  const bool answers = fd >= 0 && connect(fd, to.Get(), to.length) == 0;
  if (fd >= 0) close(fd);
  return answers ? address : "";
}

}  // namespace localserver
