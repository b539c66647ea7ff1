#pragma once

#include "base/Format.h"
#include "core/event/EventSubsystem.h"
#include "localserver/Listener.h"
#include "localserver/Server.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/session/NetSubsystem.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

// The game's network on stepped clocks, and servers that the test runs itself. Bytes travel over real sockets, and the
// game reads them on its own thread.
struct NetTest : testing::Test {
  NetTest() {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
  }

  // A short frame of the game, then one turn of its servers.
  void Frame(double seconds = 0.001) {
    game.Step(seconds);
    for (int i = 0; i < 3; ++i) loop->Turn(i ? 0 : 1);
  }
  template <class F> bool Until(F good) {
    for (int i = 0; i < 10000 && !good(); ++i) Frame();
    return good();
  }
  void Frames(int count) {
    while (count--) Frame();
  }

  // Connects a slot and records the callbacks; `Listen` does so for the handler of a command.
  void Connect(SocketType slot, std::vector<int> ports) {
    std::vector<ConnectInfo> addresses;
    for (int port : ports) addresses.push_back({"127.0.0.1", port});
    net->ConnectTo(
        slot, addresses, [this](const Param& session) { Received("dropped", session); },
        [this](const Param& session) { Received("connected", session); });
  }
  void Received(const char* what, const Param& session) {
    received.push_back(what);
    last = session.As<NetSession>();
  }
  void Listen(std::uint32_t type, std::uint32_t command) {
    EventSubsystem::RegisterEventFunc(type, command, [this](const MessageObject& message) {
      received.push_back(Format("{0}/{1}", message.CmdType, message.Cmd));
    });
  }

  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  TestGame game{{Subsystem<NetSubsystem>("NetSubsystem"), Subsystem<EventSubsystem>("EventSubsystem")}};
  NetSubsystem* net = GameManager::GetSubsystem<NetSubsystem>();
  std::vector<std::string> received;
  std::shared_ptr<NetSession> last;  // the session that a callback received
};
