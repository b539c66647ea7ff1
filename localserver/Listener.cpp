#include "localserver/Listener.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/HostAndPort.h"
#include "net/socket/SocketHelper.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace localserver {
namespace {

constexpr double kPause = 1;  // s without accepting players when all file descriptors are in use
// In one turn of the loop. With fewer, strangers who connect again and again would fill the queue while others keep the
// server busy.
constexpr int kMostAccepted = 200;

using SocketHelper::Address;
using AskForAddress = int(int, sockaddr*, socklen_t*);

Address AddressOf(AskForAddress* ask, int socket) {
  Address address{.length = sizeof(sockaddr_storage)};
  if (ask(socket, reinterpret_cast<sockaddr*>(&address.storage), &address.length) != 0) address.length = 0;
  return address;
}

std::string TextOf(const Address& address) {
  char text[NI_MAXHOST];
  if (!address.length || getnameinfo(address.Get(), address.length, text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0)
    return {};
  // How IPv4 appears at a socket that listens at "::". UDP sockets, and games, know the address without it.
  constexpr std::string_view kMapped = "::ffff:";
  const std::string_view ip = text;
  return std::string(ip.starts_with(kMapped) && ip.find('.') != ip.npos ? ip.substr(kMapped.size()) : ip);
}

}  // namespace

int ListenAt(const std::string& ip, int port) {
  const Address address = SocketHelper::ParseAddress(ip, port);
  const int fd = socket(address.Family(), SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (fd >= 0) {
    const int on = 1, off = 0;
    setsockopt(fd, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    setsockopt(fd, IPPROTO_IPV6, IPV6_V6ONLY, &off, sizeof off);  // "::" admits IPv4 too, on every machine
    if (bind(fd, address.Get(), address.length) == 0 && listen(fd, SOMAXCONN) == 0) return fd;
  }
  const int error = errno;
  if (fd >= 0) close(fd);
  const char* const hint = error == EADDRINUSE ? " (choose other ports with --port)" : "";
  throw std::system_error(error, std::generic_category(),
                          Format("can't listen at {0}:{1}{2}", HostForUrl(ip), port, hint));
}

int PortOf(int socket) {
  const Address address = AddressOf(getsockname, socket);
  return ntohs(reinterpret_cast<const sockaddr_in*>(&address.storage)->sin_port);  // same offset in sockaddr_in6
}
std::string OwnAddress(int socket) { return TextOf(AddressOf(getsockname, socket)); }
std::string AddressInNetwork() {
  const int fd = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (fd < 0) return {};
  const Address outside = SocketHelper::ParseAddress("192.0.2.1", 9);  // sends nothing, but chooses the route
  const std::string own = connect(fd, outside.Get(), outside.length) == 0 ? OwnAddress(fd) : "";
  close(fd);
  return own;
}
std::string PeerAddress(int socket) { return TextOf(AddressOf(getpeername, socket)); }

std::string NetworkOf(int socket) {
  const std::string address = PeerAddress(socket);
  const Address peer = AddressOf(getpeername, socket);
  if (peer.Family() != AF_INET6 || address.find('.') != address.npos)
    return address;  // IPv4, also by a socket for IPv6
  const auto& bytes = reinterpret_cast<const sockaddr_in6*>(&peer.storage)->sin6_addr.s6_addr;
  return std::string(reinterpret_cast<const char*>(bytes), 8);
}

Listener::Listener(int socket, std::function<void(int fd)> accepted)
    : fd_(socket), port_(PortOf(socket)), accepted_(std::move(accepted)) {}
Listener::~Listener() { close(fd_); }

pollfd Listener::Wanted() {
  if (closed_) return {-1, 0, 0};
  return {fd_, short(Clock::Now() < resumes_ ? 0 : POLLIN), 0};  // 0 during the pause; the loop asks again each turn
}

void Listener::Ready(short) {
  for (int i = 0; i < kMostAccepted && !closed_; ++i) {
    const int fd = accept4(fd_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (fd >= 0) {
      accepted_(fd);
      continue;
    }
    if (errno == EMFILE || errno == ENFILE) resumes_ = Clock::Now() + kPause;
    return;
  }
}

}  // namespace localserver
