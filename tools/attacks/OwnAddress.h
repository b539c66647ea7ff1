#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

// The server limits what each network may do. With another address, a program's connections count as another network's:
//
//   sOwnAddress = 7;  // 127.2.0.7 from now on
inline unsigned sOwnAddress = 0;

// Replaces the system's function in the whole program.
extern "C" int connect(int fd, const sockaddr* to, socklen_t length) {
  const sockaddr_in from{
      .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(0x7F020000u + sOwnAddress)}, .sin_zero = {}};
  if (sOwnAddress && to->sa_family == AF_INET)
    bind(fd, reinterpret_cast<const sockaddr*>(&from), sizeof from);  // unless the socket has an address already
  return int(syscall(SYS_connect, fd, to, length));
}
