/*
 * Resolves host names without blocking the caller and translates address texts and socket errors.
 * LookUp gathers a host's addresses on a thread of its own, lets KeepOneKind reduce a mixture of
 * IPv4 and IPv6 to one family, and passes the rest to its callback on that same thread.
 * KeepOneKind decides by trial connections, for which ParseAddress turns the text into a socket
 * address.
 */
#include "net/socket/SocketHelper.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>
#include <thread>
#include <utility>

namespace SocketHelper {
namespace {

constexpr ErrorKind kErrors[] = {
    {ECONNRESET, "ConnectionReset", false},
    {ENETDOWN, "NetworkDown", false},
    {ENETUNREACH, "NetworkUnreachable", false},
    {ECONNREFUSED, "ConnectionRefused"},
    {ECONNABORTED, "ConnectionAborted"},
    {ETIMEDOUT, "TimedOut"},
    {EHOSTUNREACH, "HostUnreachable"},
    {EHOSTDOWN, "HostDown"},
    {EPIPE, "Shutdown"},
    {ENOTCONN, "NotConnected"},
    {EADDRNOTAVAIL, "AddressNotAvailable"},
    {EACCES, "AccessDenied"},
    {EMFILE, "TooManyOpenSockets"},
};

bool IsV6(const std::string& address) { return address.find(':') != address.npos; }

bool Answers(const std::string& address, int port) {
  constexpr timeval kPatience{.tv_sec = 2, .tv_usec = 0};
  const Address to = ParseAddress(address, port);
  const int fd = socket(to.Family(), SOCK_STREAM | SOCK_CLOEXEC, 0);
  if (fd < 0) return false;
  // On Linux the send timeout also limits a blocking connect, so a silent address costs about two
  // seconds.
  setsockopt(fd, SOL_SOCKET, SO_SNDTIMEO, &kPatience, sizeof kPatience);
  const bool answers = connect(fd, to.Get(), to.length) == 0;
  close(fd);
  return answers;
}

}  // namespace

// Takes numeric addresses only. For other text, such as a host name, neither branch runs and the
// address keeps its initial length.
Address ParseAddress(const std::string& text, int port) {
  Address address;
  auto* v4 = reinterpret_cast<sockaddr_in*>(&address.storage);
  auto* v6 = reinterpret_cast<sockaddr_in6*>(&address.storage);
  if (inet_pton(AF_INET, text.c_str(), &v4->sin_addr) == 1) {
    v4->sin_family = AF_INET;
    v4->sin_port = htons(static_cast<std::uint16_t>(port));
    address.length = sizeof *v4;
  } else if (inet_pton(AF_INET6, text.c_str(), &v6->sin6_addr) == 1) {
    v6->sin6_family = AF_INET6;
    v6->sin6_port = htons(static_cast<std::uint16_t>(port));
    address.length = sizeof *v6;
  }
  return address;
}

void KeepOneKind(std::vector<std::string>& addresses, int port) {
  const auto v6 = std::ranges::count_if(addresses, IsV6);
  // With a single family there is nothing to choose, so no connection is tried.
  if (v6 == 0 || std::cmp_equal(v6, addresses.size())) return;
  const auto answers = [&](bool kind) {
    return std::ranges::any_of(addresses, [&](const auto& one) { return IsV6(one) == kind && Answers(one, port); });
  };
  // True stands for IPv6. It is kept only if no IPv4 address answers and an IPv6 one does; if none
  // answers, IPv4 stays. With two silent IPv4 addresses and one answering IPv6 address, both IPv4
  // ones are tried first and then erased.
  const bool kept = !answers(false) && answers(true);
  std::erase_if(addresses, [&](const auto& one) { return IsV6(one) != kept; });
}

// A failed lookup still calls the callback, with an empty list. The port serves only for the trial
// connections.
void LookUp(std::string host, int port, std::function<void(std::vector<std::string>)> done) {
  std::thread([host = std::move(host), port, done = std::move(done)] {
    const addrinfo hints{.ai_flags = AI_ADDRCONFIG,
                         .ai_family = AF_UNSPEC,
                         .ai_socktype = SOCK_STREAM,
                         .ai_protocol = 0,
                         .ai_addrlen = 0,
                         .ai_addr = nullptr,
                         .ai_canonname = nullptr,
                         .ai_next = nullptr};
    addrinfo* found = nullptr;
    std::vector<std::string> addresses;
    if (getaddrinfo(host.c_str(), nullptr, &hints, &found) == 0) {
      for (const addrinfo* one = found; one; one = one->ai_next) {
        char text[NI_MAXHOST];
        // NI_NUMERICHOST yields the address itself as text instead of a name.
        if (getnameinfo(one->ai_addr, one->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
          addresses.emplace_back(text);
      }
      freeaddrinfo(found);
    }
    KeepOneKind(addresses, port);
    done(std::move(addresses));
  }).detach();
}

ErrorKind KindOf(int error) {
  for (const ErrorKind& kind : kErrors)
    if (kind.error == error) return kind;
  return {error, "SocketError"};
}

std::string ErrorText(int error) {
  // ECONNRESET, for instance, gives "ConnectionReset_" followed by the system's description.
  return std::string(KindOf(error).name) + "_" + std::generic_category().message(error);
}

}  // namespace SocketHelper
