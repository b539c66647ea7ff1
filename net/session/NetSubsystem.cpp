/*
 * Keeps one current connection for each slot and drives them all from Update. ConnectTo adopts a
 * single address at once, while several addresses become testers, from which UpdateTestSession
 * later adopts the fastest. An adopted session stays in sessions_ until Update finds it
 * disconnected and Drop reports it; slots_ names just the current one, so a slot can be used again
 * before its former session has been reported. Messages pass from Send through SendNetMessage to
 * the slot's session and are discarded if there is none.
 */
#include "net/session/NetSubsystem.h"

#include "core/app/FrameClock.h"
#include "core/app/GameManager.h"
#include "engine/log.h"
#include "net/http/ResolveHost.h"
#include "net/session/LobbyServer.h"
#include "net/session/NetSessionAdv.h"
#include "net/wait/OpenRequests.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/tables.h"

#include <algorithm>
#include <random>
#include <set>
#include <utility>

namespace {

// Update and DisconnectAll go through this list, so a slot that isn't in it would never have its
// race decided.
constexpr SocketType kSlots[] = {SocketType::Socket_Login, SocketType::Socket_Depot, SocketType::Socket_Arena};

// Messages that couldn't be sent for lack of a connection. Each kind is logged once; those to a battle that the game is
// leaving, or plays without a server, aren't logged.
struct Unsent : RunDatas<Unsent> {
  std::set<std::pair<int, int>> logged;
  // Filled by Disconnect and cleared for a slot by the next ConnectTo.
  std::set<SocketType> left;
};

}  // namespace

void NetSubsystem::Init() { ResolveHost::StartResolveDNS(); }

void NetSubsystem::ConnectTo(SocketType slot, std::vector<ConnectInfo> addresses, ObjectFunctionCallback failed,
                             ObjectFunctionCallback success) {
  auto& [session, testers] = slots_[std::size_t(slot)];
  if (session && session->IsConnected()) return;
  // A former session that has ended but wasn't dropped yet is still in sessions_, so the next
  // Update reports its end all the same.
  session = nullptr;
  CloseTesters(slots_[std::size_t(slot)]);
  Unsent::Ins().left.erase(slot);
  WaitingManager::ShowLoadingUI(slot);
  if (addresses.size() == 1) {
    const auto& [ip, port, type] = addresses.front();
    return Adopt(slot, std::make_shared<NetSession>(ip, port, slot, type, std::move(success), std::move(failed)));
  }
  // UpdateTestSession keeps the earlier of two equal times, so this order also decides ties.
  std::ranges::shuffle(addresses, std::minstd_rand(std::random_device()()));
  // The callbacks aren't moved here, because each tester needs them: any one may win or be the
  // last to fail.
  for (const auto& [ip, port, type] : addresses)
    testers.push_back(std::make_shared<NetSessionAdv>(ip, port, slot, type, success, failed));
}

void NetSubsystem::Adopt(SocketType slot, std::shared_ptr<NetSession> session) {
  sessions_.push_back(session);
  slots_[std::size_t(slot)].session = std::move(session);
}

void NetSubsystem::Disconnect(SocketType slot) {
  // Also if the connection has just ended and the caller hasn't been told yet: by now, they may have begun a new one.
  auto& [session, testers] = slots_[std::size_t(slot)];
  Unsent::Ins().left.insert(slot);
  if (session) session->Disconnect(false);
  if (!testers.empty()) WaitingManager::HideLoadingUI(slot);  // a session's wait ends when it is dropped
  CloseTesters(slots_[std::size_t(slot)]);
}

void NetSubsystem::CloseTesters(Slot& slot) {
  // The list is emptied before the first Disconnect, so whatever that call sets off finds no
  // testers in the slot.
  for (const auto& tester : std::exchange(slot.testers, {}))
    if (tester->IsConnected()) tester->Disconnect(false);
}

void NetSubsystem::ActiveDisconnect(SocketType slot) {
  const auto& session = GetSocket(slot);
  if (session && session->IsConnected()) session->Disconnect(true);
}

void NetSubsystem::DisconnectAll() {
  for (SocketType slot : kSlots) Disconnect(slot);
}

void NetSubsystem::ProcessOnHookState() {
  for (const auto& session : sessions_)
    if (session->IsConnected()) session->ProcessOnHookState();
}

void NetSubsystem::Update() {
  // Callbacks may connect or disconnect, so this iterates over a copy.
  for (const std::shared_ptr<NetSession>& session : std::vector(sessions_)) {
    if (session->IsConnected())
      session->Update();
    else
      Drop(session);
  }
  for (SocketType slot : kSlots) UpdateTestSession(slot);
}

void NetSubsystem::Drop(const std::shared_ptr<NetSession>& session) {
  // The reference points into the copy that Update iterates over, so the session outlives this
  // erasure and can still be reported.
  std::erase(sessions_, session);
  Slot& slot = slots_[std::size_t(session->NetSocketType)];
  // The slot may already hold a newer session, which has to stay.
  if (slot.session == session) slot.session = nullptr;
  Report(*session);
}

// If the caller connects again at once, the waiting overlay remains.
void NetSubsystem::Report(NetSession& ended) {
  ended.OnDisconnect();
  const Slot& slot = slots_[std::size_t(ended.NetSocketType)];
  if (!slot.session && slot.testers.empty()) WaitingManager::HideLoadingUI(ended.NetSocketType);
}

void NetSubsystem::UpdateTestSession(SocketType type) {
  Slot& slot = slots_[std::size_t(type)];
  if (slot.session) return CloseTesters(slot);
  // A copy again, since an update may change the slot's testers.
  for (const auto& tester : std::vector(slot.testers)) tester->Update();

  std::shared_ptr<NetSessionAdv> winner;
  // Testers still waiting for their pong aren't waited for. With times of 0.08, 0.03 and -1 among
  // connected testers, the second wins in this frame and the third is closed.
  for (const auto& tester : slot.testers)
    if (tester->IsConnected() && tester->IsFinished() && (!winner || tester->TestDuration < winner->TestDuration))
      winner = tester;
  if (winner) {
    // The winner leaves the list first, or CloseTesters would disconnect it too.
    std::erase(slot.testers, winner);
    CloseTesters(slot);
    Adopt(type, winner);
    // This comes last because it notifies the caller, who may send or disconnect at once and must
    // find the session in its slot.
    return winner->ConvertToNormal();
  }
  std::shared_ptr<NetSessionAdv> failed;
  // Removes the testers whose connection has ended and remembers the last of them. Only when none
  // is left is that one reported, so a race that fails as a whole is reported once and not for
  // each address.
  std::erase_if(slot.testers, [&](const auto& tester) { return !tester->IsConnected() && (failed = tester); });
  if (failed && slot.testers.empty()) Report(*failed);
}

bool NetSubsystem::Send(const MessageObject& message) {
  // Command types from CMD_TYPE_ARENA_MAIN upwards belong to the battle server. They bypass
  // OpenRequests, so the same battle command can be sent again without waiting for an answer.
  const bool toBattle = message.CmdType >= PROTO_CMD_TYPE::CMD_TYPE_ARENA_MAIN;
  const auto* request = proto::FindCommand(proto::Sender::Client, {message.CmdType, message.Cmd});
  // Commands marked as own are refused before they are entered in OpenRequests, so a refusal
  // leaves no request waiting there.
  if (request && request->own && !LobbyServer::Ins().hasExtensions) return false;
  if (!toBattle && !OpenRequests::Ins().Add(message)) return false;
  SendNetMessage(toBattle ? SocketType::Socket_Arena : SocketType::Socket_Depot, message);
  return true;
}

void NetSubsystem::SendNetMessage(SocketType slot, const MessageObject& message) {
  NetTap::Ins().sent(slot, message);
  if (auto* net = GameManager::GetSubsystem<NetSubsystem>()) net->InnerSendNetMessage(slot, message);
}

void NetSubsystem::InnerSendNetMessage(SocketType slot, const MessageObject& message) {
  const auto& session = GetSocket(slot);
  if (!session) {  // always the case in battles without a server
    Unsent& unsent = Unsent::Ins();
    // For a slot that was left, the pair isn't even recorded, so the same command can still be
    // logged after a later ConnectTo.
    if (!unsent.left.contains(slot) && unsent.logged.emplace(message.CmdType, message.Cmd).second)
      engine::LogMessage("{0}/{1} isn't sent: there is no connection to the {2}", message.CmdType, message.Cmd,
                         slot == SocketType::Socket_Arena ? "battle" : "lobby");
    return;
  }
  WaitingManager::ShowLoadingUI(message.CmdType, message.Cmd);
  session->Send(NetProtocolManager::SerializeMessageObject(message));
  if (message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION, PROTO_FRAME_SyncAction::CM_NO_ACTION))
    ++NoActionCounts::Ins().SendNoActionCount;
  if (slot == SocketType::Socket_Arena &&
      message.Is(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_PINGPONG))
    session->MarkSendPingpongTime();
}

bool NetSubsystem::IsSocketConnected(SocketType slot) const {
  return GetSocket(slot) && GetSocket(slot)->CurrentState == SessionState::Connected;
}

const char* NetSubsystem::GetSocketConnectState(SocketType slot) const {
  // Indexed by the session's state, so the order has to match SessionState.
  static constexpr const char* kNames[] = {"Disconnected", "Connecting", "Connected"};
  return GetSocket(slot) ? kNames[std::size_t(GetSocket(slot)->CurrentState)] : "Not";
}

NetSubsystem::Delays NetSubsystem::GetBasePingPongAndGateTimeLength() const {
  const auto& battle = GetSocket(SocketType::Socket_Arena);
  if (!battle) return {-1, -1};
  if (battle->CurrentState != SessionState::Connected) return {0, 0};
  return {float(battle->GetPingpongSendToReceiveTimeLength()), float(battle->GateWayDelay())};
}

// Counts from the battle's beginning: messages carry it as a float, which is too coarse for quick guns after some days.
std::uint32_t NetSubsystem::GetClientMTime() {
  // The detour through 64 bits makes the count wrap after 2^32 milliseconds, about 49.7 days:
  // 4294967300 becomes 4. Converting such a value directly to 32 bits would be undefined.
  return std::uint32_t(std::uint64_t(FrameClock::Ins().StageTime() * 1000));
}
