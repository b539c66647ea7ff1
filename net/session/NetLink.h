#pragma once

#include "core/event/MessageObject.h"
#include "net/socket/PackStream.h"

#include <memory>
#include <mutex>
#include <vector>

// The half of a connection that runs on the I/O thread: it decrypts, splits and decodes what arrives, answers the
// gateway at once, and keeps everything else until the session takes it. Each attempt to connect has its own link, so
// late messages of an earlier one are ignored.
class NetLink final : public PackStream, public std::enable_shared_from_this<NetLink> {
public:
  struct Received {
    MessageObject message;
    double time;  // of `Clock::Now`, when it arrived
  };

  // What has happened since the session last asked, in the order of the members.
  struct News {
    bool connected = false;
    bool keyed = false;  // the gateway has sent its keys: the heartbeat starts
    std::vector<Received> messages;
    int heartbeatAnswers = 0;
    std::int64_t heartbeatTime = 0;  // milliseconds that the last answered heartbeat took
    int gateFailures = 0;            // gateway packages that made no sense
    bool closed = false;             // couldn't connect, the peer closed, or the connection broke
  };

  static std::shared_ptr<NetLink> Connect(const std::shared_ptr<IoLoop>& loop, const std::string& ip, int port,
                                          bool udp = false);
  void Close(CloseFlag flag) { socket_->Close(flag); }

  // Replaces the old news by the new, and reuses their memory.
  void Take(News& news);

  const TcpSocket& Socket() const { return *socket_; }
  TPACK_HEAD LastHead() const;        // the last one received, also of a package that isn't complete
  std::size_t ReceiveLenght() const;  // bytes received of a package that isn't complete

private:
  void SocketConnected() override;
  void SocketDisconnect() override;
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) override;
  bool SocketBusy() const override;
  void HandlePackage(TPACK_HEAD head, std::span<const std::uint8_t> body) override;
  bool GatewayCommand(std::uint8_t command, std::span<const std::uint8_t> body);

  News fresh_;  // of the chunk that is being read; the I/O thread alone

  mutable std::mutex lock_;  // guards the next four
  News news_;
  std::size_t unhandled_ = 0;  // bytes whose messages are in `news_`
  TPACK_HEAD lastHead_;
  std::size_t waiting_ = 0;
};
