#pragma once

#include <sys/socket.h>

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace SocketHelper {

// An address with its port, ready for the system's calls.
struct Address {
  sockaddr_storage storage{};
  socklen_t length = 0;
  int Family() const { return storage.ss_family; }
  const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&storage); }
};

// The address of a text in dotted (IPv4) or colon (IPv6) form; length 0 for any other text.
Address ParseAddress(const std::string& text, int port);

// Leaves addresses of one kind: IPv4, where all servers listen, or IPv6 if only that leads to this port. Many homes
// share their IPv4 address with others, and their names have it nevertheless. Waits for the answers.
void KeepOneKind(std::vector<std::string>& addresses, int port);

// Asks the name service where this port of a host is: addresses of one kind as texts, in the order of its answer; none
// when that fails. `done` runs on a thread of its own.
void LookUp(std::string host, int port, std::function<void(std::vector<std::string> addresses)> done);

// What reports call a socket error, and whether an automatic reconnect is worth trying after it.
struct ErrorKind {
  int error;
  std::string_view name;
  bool reconnect = true;
};
ErrorKind KindOf(int error);
std::string ErrorText(int error);  // its name and what the system says about it

}  // namespace SocketHelper
