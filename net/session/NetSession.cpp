#include "net/session/NetSession.h"

#include "base/Clock.h"
#include "base/Guard.h"
#include "core/event/EventSubsystem.h"
#include "core/state/GlobalDatas.h"
#include "engine/engine.h"
#include "net/codec/NetGatePack.h"
#include "net/session/NetThread.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <cmath>
#include <utility>

namespace {

constexpr float kKeepInterval = 5;  // seconds between two heartbeats
constexpr double kKeySeconds = 20;  // timeout for the server's keys

// The maximum number of unanswered heartbeats; one more ends the connection.
constexpr int MaxDelayTimeCount(SocketType slot) {
  return slot == SocketType::Socket_Login || slot == SocketType::Socket_Depot ? 4 : 3;
}

}  // namespace

NetSession::NetSession(std::string ip, int port, SocketType slot, std::uint32_t protocolType,
                       ObjectFunctionCallback success, ObjectFunctionCallback disconnect)
    : NetSocketType(slot),
      IP(std::move(ip)),
      Port(port),
      success_(std::move(success)),
      disconnect_(std::move(disconnect)) {
  InitSocket(GlobalGameConfig::Ins().CloseRUDP > 0 ? ProtocolType_TCP : protocolType);
}

NetSession::~NetSession() { link_->Close(CloseFlag::Local); }

void NetSession::InitSocket(std::uint32_t protocolType) {
  ProtoType = protocolType;
  CurrentState = SessionState::Connecting;
  keyed_ = false;
  const bool udp = protocolType & ProtocolType_RUDP && !(protocolType & ProtocolType_TCP);
  link_ = NetLink::Connect(NetThread::Ins().Loop(), IP, Port, udp);
}

// The server expects the answer to its keys as the first package, and can't decrypt anything that follows another one.
bool NetSession::Send(std::span<std::uint8_t> package) {
  return CurrentState == SessionState::Connected && keyed_ && link_->Send(package);
}

void NetSession::Disconnect(bool executeFailedCallback) {
  heartbeatRuns_ = false;
  executeDisconnect_ = executeFailedCallback;
  link_->Close(CloseFlag::Local);
  CurrentState = SessionState::Disconnected;
}

bool NetSession::IsConnected() const { return CurrentState != SessionState::Disconnected && !peerClosed_; }

void NetSession::OnDisconnect() {
  if (executeDisconnect_)
    Guard("NetSession.OnDisconnect", [this] { std::exchange(disconnect_, {})(shared_from_this()); });
}

void NetSession::ConnectOnSuccess() {
  Guard("NetSession.ConnectOnSuccess", [this] { std::exchange(success_, {})(shared_from_this()); });
}

void NetSession::Update() {
  link_->Take(news_);
  if (news_.connected) {
    CurrentState = SessionState::Connected;
    connectedAt_ = Clock::Now();
    ConnectOnSuccess();
  }
  if (news_.keyed) {
    keyed_ = true;
    heartbeatTimer_ = 0;
    heartbeatRuns_ = true;
  }
  for (const NetLink::Received& received : news_.messages) {
    if (CurrentState != SessionState::Connected) return;  // disconnected in the meantime
    if (!received.message.Is(PROTO_GATEWAY::CMD_TYPE_GATE, PROTO_GATEWAY::GATE_KEEPACTIVE))
      ProcessMessaage(received.message, received.time);
    else if (const auto serverTime = received.message.Obj.Int();
             serverTime && NetSocketType == SocketType::Socket_Depot)
      FollowServerClock(*serverTime + std::int64_t(Clock::Now() - received.time));  // the game may have been blocked
  }
  unansweredHeartbeats_ -= news_.heartbeatAnswers;
  if (news_.heartbeatAnswers) heartbeatTime_ = news_.heartbeatTime;
  gateFailures_ += news_.gateFailures;
  if (news_.closed) return HandleClosed();
  if (CurrentState != SessionState::Connected) return;
  if (!keyed_ && Clock::Now() - connectedAt_ > kKeySeconds) return Disconnect(true);
  UpdateGatewayPingPong();
  OnUpdate();
}

// The next frame reports the end, so that handlers get the peer's last messages first.
void NetSession::HandleClosed() {
  if (CurrentState == SessionState::Connected) peerClosed_ = true;
  if (CurrentState != SessionState::Connecting) return;
  if (ProtoType & ProtocolType_RUDP)
    InitSocket(ProtocolType_NativeTCP);
  else if (ProtoType & ProtocolType_NativeTCP)
    InitSocket(ProtocolType_TCP);
  else
    Disconnect(true);
}

// The lobby's server sends its time twice a minute, and when its clock has been corrected. A message can be late by
// half a minute until the connection counts as lost, but never early. Other gateways may send something else than the
// date, so nothing changes until one has agreed with the lobby's clock.
void NetSession::FollowServerClock(std::int64_t gateTime) {
  constexpr std::int64_t kLatest = 30, kEarliest = 1;  // s
  const std::int64_t ahead = gateTime - GlobalDatas::Datas().CurServerTime();
  if (ahead <= kEarliest && ahead >= -kLatest)
    gateSendsDate_ = true;
  else if (gateSendsDate_)
    GlobalDatas::Datas().SetCurServerTime(gateTime);
}

void NetSession::ProcessMessaage(const MessageObject& message, double arrived) {
  using namespace PROTO_CMD_TYPE;
  if (message.Is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::SM_PINGPONG)) CalculatePingPong(arrived);
  if (message.Is(CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::SM_NO_ACTION))
    ++NoActionCounts::Ins().ReceiveNoActionCount;
  WaitingManager::HideLoadingUI(message.CmdType, message.Cmd);
  NetTap::Ins().received(NetSocketType, message);
  EventSubsystem::ProcessMessage(message);
}

void NetSession::UpdateGatewayPingPong() {
  if (!IsEnabledGatewayPingPong()) return;
  if (heartbeatRuns_) {
    heartbeatTimer_ += engine::Time().delta;
    if (heartbeatTimer_ >= kKeepInterval) {
      heartbeatTimer_ = 0;
      SendHeartBeatTime();
    }
  }
  if (unansweredHeartbeats_ <= MaxDelayTimeCount(NetSocketType)) return;
  heartbeatTimer_ = 0;
  if (!std::exchange(gateTimeOut_, true)) Disconnect(true);
}

void NetSession::SendHeartBeatTime() {
  ++unansweredHeartbeats_;
  auto package = NetGatePack::SerializeGate(PROTO_GATEWAY::GATE_KEEPACTIVE, Clock::UnixTime());
  Send(package);
}

void NetSession::ProcessOnHookState() {
  if (NetSocketType == SocketType::Socket_Arena) gateTimeOut_ = true;
}

void NetSession::MarkSendPingpongTime() {
  ++unansweredPings_;
  pingSent_ = Clock::Now();
}

void NetSession::CalculatePingPong(double arrived) {
  auto& [x, y, z, w] = earlierPingTimes_;
  x = y;
  y = z;
  z = w;
  w = float(pingTime_);
  pingTime_ = std::llround((arrived - pingSent_) * 1000);
  --unansweredPings_;
}
