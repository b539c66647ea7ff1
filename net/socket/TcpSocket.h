#pragma once

#include "net/socket/IoLoop.h"
#include "net/socket/SocketHelper.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

// The owner of a socket. Called on the thread that runs the loop.
class ISocketOwner {
public:
  virtual ~ISocketOwner() = default;
  virtual void SocketConnected() = 0;
  virtual void SocketDisconnect() = 0;  // couldn't connect, the peer closed, or the connection broke; comes once
  // Bytes in the order in which they were sent, split anywhere. Returns false if they are invalid: the connection then
  // closes with the text in `error`.
  virtual bool SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) = 0;
  // While it has too much to handle, nothing more is read; the peer then has to wait. `Wake` the socket afterwards.
  virtual bool SocketBusy() const { return false; }
  virtual void SocketDrained() {}  // all that was sent has left: time for the next part of something large
};

// Why a socket was closed.
enum class CloseFlag : std::int32_t { None = 0, Failure = 1, Local = 2 };

// What a failure report says about a socket. Times are Unix milliseconds.
struct SocketState {
  bool bInitStateError = false, bSendStateError = false, bReceiveStateError = false;
  bool bCanTriggerNetReconnect = false;  // the failure is one after which an automatic reconnect is worth trying
  std::string mInitStateErrorMsg, mSendStateErrorMsg, mReceiveStateErrorMsg, mCloseMsg;
  CloseFlag mCloseFlag = CloseFlag::None;
  std::int64_t mLastSendTime = 0, mLastReceiveTime = 0, mLastReceiveTimeEx = 0;  // the last is the receive before it
};

// One TCP connection of a client or a server: made for one attempt and never opened again. Sending and closing never
// wait: the loop's thread writes what was sent, whole and in order.
class TcpSocket final : public IoLoop::Source, public std::enable_shared_from_this<TcpSocket> {
public:
  TcpSocket(std::weak_ptr<IoLoop> loop, std::weak_ptr<ISocketOwner> owner);
  ~TcpSocket() override;

  void Init(const std::string& ip, int port);     // an address or a host name
  void InitUdp(const std::string& ip, int port);  // by UdpHost, for a server that listens there
  void Adopt(int fd);                             // a connection that the loop's thread has accepted

  // False, and nothing is kept, unless the socket is connected. A peer that lets many megabytes wait, or takes none of
  // what waits for 10 s, loses the connection.
  bool Send(std::span<const std::uint8_t> bytes);
  // Data that was sent is still delivered if the peer accepts it; the owner gets no more calls.
  void Close(CloseFlag flag);
  void Wake() const;

  bool SocketConnected() const;
  SocketState State() const;

  // On the loop's thread alone:
  std::size_t Unsent() const;   // bytes that wait here for the peer
  std::size_t Untaken() const;  // also those that the system holds until the peer confirms them
  void EndSending();            // the peer learns that nothing more comes, once it has everything
  void Drop();                  // closes it at once: what the peer hasn't taken is lost

private:
  enum class Phase { Opening, Connected, Closed };

  // All on the loop's thread.
  pollfd Wanted() override;
  void Ready(short events) override;
  void Connect(const SocketHelper::Address& address);
  void Join(int fd);
  void OnConnect();
  void OnReceive();
  void OnSend();
  void Fail(bool SocketState::* flag, std::string SocketState::* message, std::string text, bool reconnect);
  void Shut();
  void WatchPeer();

  void ConnectOnLoop(const SocketHelper::Address& address);
  bool EnterClosed(CloseFlag flag);  // with the lock held; false when it was closed before

  const std::weak_ptr<IoLoop> loop_;  // which holds the socket
  const std::weak_ptr<ISocketOwner> owner_;

  mutable std::mutex lock_;  // guards the next three
  Phase phase_ = Phase::Opening;
  SocketState state_;
  std::vector<std::uint8_t> output_;  // sent, and not yet taken by the loop's thread

  // The loop's thread alone.
  int fd_ = -1;
  int sendError_ = 0;
  bool parts_ = false;    // closed, and has tried to send the rest
  double patience_ = 0;   // until when the peer must take more of what waits; 0: nothing does
  bool watched_ = false;  // the loop will look at that
  std::vector<std::uint8_t> writing_;
  std::size_t written_ = 0;
};
