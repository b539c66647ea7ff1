#pragma once

#include "core/state/RunDatas.h"
#include "net/session/NetLink.h"

#include <array>
#include <string>

// The connections that the game can hold.
enum class SocketType : std::int32_t { Socket_Login = 0, Socket_Depot = 1, Socket_Arena = 2, Max = 3 };

enum class SessionState : std::int32_t { Disconnected = 0, Connecting = 1, Connected = 2 };

// How an address may be reached, as server lists give it. A kind that fails falls back to the next one in this order.
enum ProtocolType : std::uint32_t { ProtocolType_RUDP = 4, ProtocolType_NativeTCP = 2, ProtocolType_TCP = 8 };

// Empty lock-step turns of the running battle. The battle stage resets them.
struct NoActionCounts : RunDatas<NoActionCounts> {
  std::int32_t ReceiveNoActionCount = 0, SendNoActionCount = 0;
};

// Called for every message, whether its connection is there or not: recordings use it.
struct NetTap : RunDatas<NetTap> {
  Callback<void(SocketType slot, const MessageObject& message)> sent, received;
};

// One connection to one game server. It starts to connect when it is made, is never connected again once it has failed,
// and belongs to the main thread; `NetLink` is its other half.
class NetSession : public Tracked, public std::enable_shared_from_this<NetSession> {
public:
  // The callbacks get the session: one when it has connected, the other when it couldn't connect or has dropped.
  NetSession(std::string ip, int port, SocketType slot, std::uint32_t protocolType, ObjectFunctionCallback success = {},
             ObjectFunctionCallback disconnect = {});
  ~NetSession() override;

  // Enciphers the package in place and sends it. False, and nothing is touched, unless connected.
  bool Send(std::span<std::uint8_t> package);

  // Ends the connection. The disconnect callback runs in the next frame, if it is wanted.
  void Disconnect(bool executeFailedCallback);

  bool IsConnected() const;   // connecting, or connected to a peer that is still there
  void Update();              // one frame
  void OnDisconnect();        // tells the caller that the connection is closed
  void ProcessOnHookState();  // from now on missing heartbeats don't end a battle connection
  void MarkSendPingpongTime();

  const SocketType NetSocketType;
  const std::string IP;
  const int Port;
  std::uint32_t ProtoType = 0;  // of the running attempt
  SessionState CurrentState = SessionState::Disconnected;

  // What failure reports and developers' panels show. Times in milliseconds.
  SocketState GetSocketState() const { return link_->Socket().State(); }
  int GetSocketConnectFlag() const { return link_->Socket().SocketConnected(); }
  TPACK_HEAD GetReceiveHead() const { return link_->LastHead(); }
  std::int32_t GetReceiveByteLenght() const { return std::int32_t(link_->ReceiveLenght()); }
  bool IsGateTimeOut() const { return gateTimeOut_; }
  int GetGateFlagCount() const { return unansweredHeartbeats_; }
  int GetProcessGateWayFailedCount() const { return gateFailures_; }
  std::int64_t GateWayDelay() const { return heartbeatTime_; }
  int GetPingpongFlagCount() const { return unansweredPings_; }
  std::int64_t GetPingpongSendToReceiveTimeLength() const { return pingTime_; }

  // ---- Nothing in the game calls what follows.
  const std::array<float, 4>& GetPingpongFlagTime() const { return earlierPingTimes_; }

protected:
  virtual void ConnectOnSuccess();
  virtual void ProcessMessaage(const MessageObject& message, double arrived);
  virtual void OnUpdate() {}
  virtual bool IsEnabledGatewayPingPong() const { return true; }

private:
  void InitSocket(std::uint32_t protocolType);
  void HandleClosed();
  void FollowServerClock(std::int64_t gateTime);
  void UpdateGatewayPingPong();
  void SendHeartBeatTime();
  void CalculatePingPong(double arrived);

  std::shared_ptr<NetLink> link_;
  NetLink::News news_;
  ObjectFunctionCallback success_, disconnect_;
  bool executeDisconnect_ = true;
  bool peerClosed_ = false;

  bool keyed_ = false, heartbeatRuns_ = false, gateTimeOut_ = false, gateSendsDate_ = false;
  float heartbeatTimer_ = 0;
  double connectedAt_ = 0;  // s
  int unansweredHeartbeats_ = 0, gateFailures_ = 0;
  std::int64_t heartbeatTime_ = 0;

  double pingSent_ = 0;
  int unansweredPings_ = 0;
  std::int64_t pingTime_ = 0;
  std::array<float, 4> earlierPingTimes_{};  // the four before the last one, oldest first
};
