#pragma once

#include "net/session/TestPing.h"

#include <vector>

// One of several addresses of the same server that race for a connection. It is pinged as soon as the server is ready;
// the server's messages are held back until this address has won.
class NetSessionAdv final : public NetSession {
public:
  using NetSession::NetSession;

  bool IsFinished() const { return TestDuration >= 0 || !IsConnected(); }
  double TestDuration = -1;  // seconds from ping to pong; -1 until then

  // It has won: the caller is notified of the success, then the messages that were held back are delivered.
  void ConvertToNormal();

private:
  void ConnectOnSuccess() override;
  void ProcessMessaage(const MessageObject& message, double arrived) override;

  bool testing_ = true;
  TestPing ping_;
  std::vector<NetLink::Received> heldBack_;
};
