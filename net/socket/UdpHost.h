#pragma once

#include "base/RateLimit.h"
#include "net/socket/IoLoop.h"
#include "net/socket/SocketHelper.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct _ENetHost;
struct _ENetPeer;

// Streams over UDP, for battles: lost packets are sent again after one round trip, where TCP waits at least a fifth of
// a second. Both ends read and write a stream's descriptor like a TCP connection; the host transports the data.
//
//   UdpHost::Connect(loop, address, [](int fd, const std::string&) { … });  // -1: no answer
//
// All on the loop's thread.
class UdpHost final : public IoLoop::Source, public std::enable_shared_from_this<UdpHost> {
public:
  using Opened = std::function<void(int fd, const std::string& peer)>;
  // Port 0: any free one. Null when the port is taken.
  static std::shared_ptr<UdpHost> Listen(const std::shared_ptr<IoLoop>& loop, const std::string& ip, int port,
                                         Opened opened);
  static void Connect(const std::shared_ptr<IoLoop>& loop, const SocketHelper::Address& address, Opened opened);
  ~UdpHost() override;
  void Close() { closes_ = true; }
  int Port() const;

  static inline double loses = 0;  // for tests: the share of packets that never arrive, at all hosts of the program

private:
  class Stream;
  UdpHost(const std::shared_ptr<IoLoop>& loop, _ENetHost* host, Opened opened);
  void Start();
  pollfd Wanted() override;
  void Ready(short) override { Serve(); }
  void Serve();
  void Tick();
  bool IsBusy() const;
  void Open(_ENetPeer* peer);

  const std::weak_ptr<IoLoop> loop_;
  _ENetHost* host_;
  const Opened opened_;
  std::vector<RateLimit> limits_;  // by the peer's number
  std::map<_ENetPeer*, std::shared_ptr<Stream>> streams_;
  bool closes_ = false, ticks_ = false;
  bool pauses_ = false;  // reads nothing until the next tick
};
