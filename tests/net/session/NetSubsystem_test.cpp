/*
 * Checks how NetSubsystem manages its slots: races between several addresses, the change from UDP
 * to TCP, and what the callbacks and the waiting overlay show when a connection comes, fails or is
 * ended. Working addresses come from ReadyServer, failing ones from ClosedPort. The tests run some
 * more frames before they compare the complete list of callbacks, so one too many is noticed like
 * one that is missing.
 */
#include "core/Services.h"
#include "net/wait/WaitingManager.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PING_PONG.h"
#include "tests/net/session/NetTest.h"

namespace {

using namespace PROTO_CMD_TYPE;

using localserver::Connection;
using localserver::Server;
using enum SocketType;
using Texts = std::vector<std::string>;

std::unique_ptr<Server> ReadyServer(const std::shared_ptr<IoLoop>& loop, localserver::BadNetworkOptions line = {}) {
  auto server = std::make_unique<Server>(loop, Server::Options{.line = line, .probeInterval = 0});
  server->entered = [](Connection& player) { player.Send(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY); };
  return server;
}

int ClosedPort() {
  // Port 0 lets the system choose a free port. The listener is gone at the end of the statement,
  // so connecting there is refused.
  return localserver::Listener(localserver::ListenAt("127.0.0.1", 0), [](int) {}).Port();
}

TEST_F(NetTest, FastestOfSeveralAddressesWins) {
  Listen(150, 1);
  auto fast = ReadyServer(loop, {.delay = 0.02}), slow = ReadyServer(loop, {.delay = 0.2});
  // The fastest stands last, so the order of the list can't be what decides.
  Connect(Socket_Arena, {ClosedPort(), slow->Port(), fast->Port()});
  ASSERT_TRUE(Until([this] { return received.size() == 2; }));
  EXPECT_EQ(last->Port, fast->Port());
  // The loser is disconnected. It sends the same ready message as the winner, but the list below
  // has it once.
  EXPECT_TRUE(Until([&] { return slow->Connections().empty(); }));
  EXPECT_EQ(fast->Connections().size(), 1u);
  Frames(3);
  EXPECT_EQ(received, (Texts{"connected", "150/1"}));
}

TEST_F(NetTest, RaceThatEveryAddressLosesFailsOnce) {
  Server mute(loop, {.probeInterval = 0});  // closes the connection instead of reporting that it is ready
  mute.entered = [](Connection& player) { player.Close(); };
  // Three failures of two kinds, refused and closed again, must add up to one "dropped".
  Connect(Socket_Arena, {ClosedPort(), mute.Port(), ClosedPort()});
  ASSERT_TRUE(Until([this] { return !received.empty(); }));
  Frames(3);
  EXPECT_EQ(received, (Texts{"dropped"}));
  EXPECT_EQ(net->GetSocket(Socket_Arena), nullptr);
}

TEST_F(NetTest, FallsBackToTcpWithoutAnAnswerByUdp) {
  net->ConnectTo(Socket_Depot, {{"127.0.0.1", ClosedPort(), ProtocolType_RUDP}},
                 [this](const Param& session) { Received("dropped", session); }, {});
  // The slot starts with UDP. Nothing answers there, and the attempt by TCP that follows is
  // refused as well, so the drop reports TCP and its error.
  EXPECT_EQ(net->GetSocket(Socket_Depot)->ProtoType, ProtocolType_RUDP);
  ASSERT_TRUE(Until([this] { return !received.empty(); }));
  EXPECT_EQ(last->ProtoType, ProtocolType_TCP);
  EXPECT_EQ(last->GetSocketState().mInitStateErrorMsg.substr(0, 18), "ConnectionRefused_");

  received.clear();
  auto server = ReadyServer(loop);
  // The same port number serves for both protocols: this server listens by TCP alone, and the
  // fallback reaches it.
  net->ConnectTo(Socket_Depot, {{"127.0.0.1", server->Port(), ProtocolType_RUDP}}, {},
                 [this](const Param& session) { Received("connected", session); });
  ASSERT_TRUE(Until([this] { return !received.empty(); }));
  EXPECT_EQ(last->ProtoType, ProtocolType_NativeTCP);
}

TEST_F(NetTest, EachSlotHasOneConnection) {
  auto server = ReadyServer(loop);
  Connect(Socket_Depot, {server->Port()});
  // Repeated while the first attempt is still running, and below once it has succeeded: neither
  // may open a second connection or report "connected" again.
  Connect(Socket_Depot, {server->Port()});
  ASSERT_TRUE(Until([this] { return !received.empty(); }));
  Connect(Socket_Depot, {server->Port()});
  Frames(5);
  EXPECT_EQ(server->Connections().size(), 1u);

  // ActiveDisconnect reports the drop to the callback, while Disconnect, used further down, is
  // silent.
  net->ActiveDisconnect(Socket_Depot);
  Frames(3);
  EXPECT_EQ(received, (Texts{"connected", "dropped"}));
  Connect(Socket_Depot, {server->Port()});
  ASSERT_TRUE(Until([this] { return received.size() == 3; }));
  net->Disconnect(Socket_Depot);
  Frames(3);
  EXPECT_EQ(received, (Texts{"connected", "dropped", "connected"}));

  Connect(Socket_Depot, {server->Port()});
  ASSERT_TRUE(Until([this] { return received.size() == 4; }));
  net->ActiveDisconnect(Socket_Depot);
  // The drop of ActiveDisconnect is delivered in a later frame, so a Disconnect before that still
  // takes it back.
  net->Disconnect(Socket_Depot);
  Frames(3);
  EXPECT_EQ(received.size(), 4u) << "nobody wants to know any more";
}

TEST_F(NetTest, ReconnectFromTheDropKeepsTheWait) {
  bool shown = false;
  Services::Ins().ShowWaitingOverlay = [&](float) { shown = true; };
  Services::Ins().HideWaitingOverlay = [&] { shown = false; };
  const int closed = ClosedPort();
  // One address connects directly, two start a race, and the wait has to survive in both.
  for (std::size_t count : {1, 2}) {
    const auto server = ReadyServer(loop);
    received.clear();
    net->ConnectTo(Socket_Arena, std::vector(count, ConnectInfo{"127.0.0.1", closed}),
                   [&](const Param&) { Connect(Socket_Arena, {server->Port()}); }, {});
    // Between the drop and the new attempt the slot may be empty, hence the check for null.
    ASSERT_TRUE(
        Until([&] { return net->GetSocket(Socket_Arena) && net->GetSocket(Socket_Arena)->Port == server->Port(); }));
    // An ended wait would hide the overlay in this call, so it proves that the drop didn't end the
    // wait.
    WaitingManager::Update();
    EXPECT_TRUE(shown);
    ASSERT_TRUE(Until([this] { return !received.empty(); }));
    EXPECT_TRUE(Until([&] {  // the server is ready
      WaitingManager::Update();
      return !shown;
    }));
    net->Disconnect(Socket_Arena);
    Frames(2);
    // Waits are shared by the whole program and would otherwise reach into the next round.
    WaitingManager::Reset();
  }
}

TEST_F(NetTest, DisconnectingEndsTheWait) {
  bool shown = false;
  Services::Ins().ShowWaitingOverlay = [&](float) { shown = true; };
  Services::Ins().HideWaitingOverlay = [&] { shown = false; };
  const auto server = ReadyServer(loop);
  for (std::size_t count : {1, 2}) {
    Connect(Socket_Arena, std::vector(count, server->Port()));
    // The overlay appears within the call that connects, before any frame.
    EXPECT_TRUE(shown);
    net->Disconnect(Socket_Arena);
    Frames(2);
    WaitingManager::Update();
    EXPECT_FALSE(shown) << count;
  }
  EXPECT_EQ(received, Texts{});
}

TEST_F(NetTest, SendingWhileConnectingDoesNoHarm) {
  auto server = ReadyServer(loop);
  int pings = 0;
  server->On(9, 1, [&](Connection&, const MessageObject&) { ++pings; });
  const auto ping = MessageObject::New(9, 1, PROTO_PING_PONG::TCM_PING{.clt_tick = 1});
  Listen(150, 1);
  Connect(Socket_Arena, {server->Port()});
  // A message sent before the connection stands is discarded, not kept for later: of the two
  // pings, the server gets the second.
  NetSubsystem::SendNetMessage(Socket_Arena, ping);
  ASSERT_TRUE(Until([this] { return received.size() == 2; }));
  NetSubsystem::SendNetMessage(Socket_Arena, ping);
  EXPECT_TRUE(Until([&] { return pings == 1; }));
  // Gives the first ping time to turn up after all.
  Frames(5);
  EXPECT_EQ(pings, 1);
}

}  // namespace
