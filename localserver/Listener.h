#pragma once

#include "net/socket/IoLoop.h"

#include <functional>
#include <string>

namespace localserver {

// A socket that listens at an address of this machine; port 0 takes a free one.
int ListenAt(const std::string& ip, int port);
int PortOf(int socket);

// The two ends of a connection, without ports.
std::string OwnAddress(int socket);
std::string AddressInNetwork();  // this machine's address in the local network; empty: it has none
std::string PeerAddress(int socket);
// Identifies the peer's network: by its IPv4 address, or by the first half of its IPv6 address, since one machine can
// have all addresses that begin with it.
std::string NetworkOf(int socket);

// Accepts connections at a listening socket, and closes it in its destructor.
class Listener final : public IoLoop::Source {
public:
  Listener(int socket, std::function<void(int fd)> accepted);
  ~Listener() override;
  int Port() const { return port_; }
  void Close() { closed_ = true; }

private:
  pollfd Wanted() override;
  void Ready(short events) override;

  const int fd_, port_;
  const std::function<void(int fd)> accepted_;
  double resumes_ = 0;  // s
  std::atomic<bool> closed_ = false;
};

}  // namespace localserver
