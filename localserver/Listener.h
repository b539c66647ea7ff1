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
std::string AddressInNetwork();  // by which others reach this machine; empty: it is in none
std::string PeerAddress(int socket);
std::string NetworkOf(
    int socket);  // from where the peer comes: one address, or, of the long ones, all that one machine may have

// Accepts connections at a socket that listens, which it closes in the end.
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
