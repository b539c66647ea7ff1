#pragma once

#include "core/app/ISubsystem.h"
#include "net/codec/NetProtocolManager.h"
#include "net/session/NetSession.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class NetSessionAdv;

// One address of a server.
struct ConnectInfo {
  std::string IP;  // or a host name
  int Port = 0;
  std::uint32_t ProtoType = ProtocolType_TCP;
};

// Owns the game's connections, one for each slot. Requests are sent at once and never block: answers reach the handlers
// of their command through EventSubsystem. It never reconnects by itself.
class NetSubsystem final : public ISubsystem {
public:
  void Init() override;
  void Update() override;
  void OnApplicationQuit() override { DisconnectAll(); }

  // Nothing happens while the slot is connecting or connected. The callbacks get the NetSession: `success` once,
  // `failed` when no address could be reached and also when the connection drops later. Several addresses race, and the
  // one that answers a ping first is kept.
  void ConnectTo(SocketType slot, std::vector<ConnectInfo> addresses, ObjectFunctionCallback failed,
                 ObjectFunctionCallback success);

  void Disconnect(SocketType slot);        // without calling `failed`
  void ActiveDisconnect(SocketType slot);  // `failed` is called in the next frame
  void DisconnectAll();
  void ProcessOnHookState();  // see NetSession

  // Sends a record under its own command, or a command without a record, to the battle server or the lobby server,
  // depending on the command. False: the same request to the lobby still waits for its answer, so it isn't sent again
  // (net/wait/AnswerWait.h).
  template <class T>
  requires requires { &T::kRecord; }
  static bool Send(T record) {
    return Send(NetProtocolManager::MessageOf(std::move(record)));
  }
  template <class Type, class Command> static bool Send(Type type, Command command) {
    return Send(MessageObject::New(type, command));
  }
  static bool Send(const MessageObject& message);
  static void SendNetMessage(SocketType slot, const MessageObject& message);

  const std::shared_ptr<NetSession>& GetSocket(SocketType slot) const { return slots_[std::size_t(slot)].session; }
  bool IsSocketConnected(SocketType slot) const;             // the session's state; doesn't ask the socket
  const char* GetSocketConnectState(SocketType slot) const;  // for logs

  static std::uint32_t GetClientMTime();  // milliseconds since the scene of the battle was loaded

  // ---- Nothing in the game calls what follows.
  // Milliseconds that the battle server's last ping and heartbeat took; 0 while it connects, -1 without connection.
  struct Delays {
    float ping, heartbeat;
  };
  Delays GetBasePingPongAndGateTimeLength() const;

private:
  struct Slot {
    std::shared_ptr<NetSession> session;
    std::vector<std::shared_ptr<NetSessionAdv>> testers;  // racing for it
  };

  void InnerSendNetMessage(SocketType slot, const MessageObject& message);
  void Adopt(SocketType slot, std::shared_ptr<NetSession> session);
  void Drop(const std::shared_ptr<NetSession>& session);
  void Report(NetSession& ended);
  void UpdateTestSession(SocketType slot);
  static void CloseTesters(Slot& slot);

  std::array<Slot, std::size_t(SocketType::Max)> slots_;
  std::vector<std::shared_ptr<NetSession>> sessions_;  // adopted and not dropped yet, a slot's former ones too
};
