/*
 * Runs the game's sessions against servers on the same machine and checks the bytes exchanged, the
 * callbacks and the session's own figures. The line tests talk to a server that speaks the
 * protocol, over several kinds of network; the raw tests send handmade bytes, which allows for
 * broken or missing packages. Game time is stepped by the tests while the bytes cross real
 * sockets, so a result is awaited with Until, and the absence of one is checked after some more
 * frames.
 */
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PING_PONG.h"
#include "tests/net/session/NetTest.h"

#include <thread>

namespace localserver {
// GoogleTest finds this by the namespace of its argument, so it has to stay in that of
// BadNetworkOptions. Failures then show the parameter in words instead of bytes.
void PrintTo(const BadNetworkOptions& line, std::ostream* out) {
  *out << Format("delay {0}, stall {1}, pieces {2}", line.delay, line.stall, line.split);
}
}  // namespace localserver

namespace {

using namespace PROTO_CMD_TYPE;

using localserver::BadNetworkOptions;
using localserver::Connection;
using localserver::Server;
using enum SocketType;
using Texts = std::vector<std::string>;

// "0C 00 FF" as bytes.
Bytes Hex(const std::string& text) {
  Bytes bytes;
  // A byte takes two digits and a separator. Literals that are joined over several lines therefore
  // need a space at the end of each line but the last.
  for (std::size_t i = 0; i < text.size(); i += 3)
    bytes.push_back(std::uint8_t(std::stoi(text.substr(i, 2), nullptr, 16)));
  return bytes;
}

// All bytes of a server's connection.
struct Wire {
  // Directions are the server's: `sent` goes to the game.
  Bytes sent, received;
  auto Tap() {
    // The function keeps a pointer to this object, so a Wire has to be declared before the server
    // that uses it.
    return [this](bool out, ByteView bytes) {
      Bytes& stream = out ? sent : received;
      stream.insert(stream.end(), bytes.begin(), bytes.end());
    };
  }
};

// Runs with a perfect network, with split packets, and with all faults together.
struct LineTest : NetTest, testing::WithParamInterface<BadNetworkOptions> {
  // An interval of 0 keeps the server's probes out of the bytes that the tests count.
  Server::Options Options() const { return {.line = GetParam(), .probeInterval = 0}; }
};
// The names are made from `split` alone and must be unique, so a further set of options needs
// another `split`.
INSTANTIATE_TEST_SUITE_P(Lines, LineTest,
                         testing::Values(BadNetworkOptions{}, BadNetworkOptions{.split = 1},
                                         BadNetworkOptions{.split = 3},
                                         BadNetworkOptions{.delay = 0.05, .stall = 0.3, .split = 20}),
                         [](const auto& line) { return Format("Pieces{0}", line.param.split); });

TEST_P(LineTest, DialogueByteForByte) {
  Wire wire;
  auto options = Options();
  // Numbers travel with their low byte first: 0x12345678 is seen below as 78 56 34 12. The length
  // in front, 0C 00, counts the whole package: four bytes of head and eight of keys.
  options.keys = {0x12345678, 0xA1B2C3D4};
  options.wire = wire.Tap();
  // As long as the jump of the clock below, so that one probe falls due.
  options.probeInterval = 1000;
  Server server(loop, options);
  server.entered = [](Connection& player) { player.Send(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY); };
  Listen(150, 1);
  Listen(9, 1);

  Connect(Socket_Arena, {server.Port()});
  ASSERT_TRUE(Until([this] { return received.size() == 2; }));
  NetSubsystem::SendNetMessage(Socket_Arena, MessageObject::New(9, 1, PROTO_PING_PONG::TCM_PING{.clt_tick = 1.5}));
  ASSERT_TRUE(Until([this] { return received.size() == 3; }));
  EXPECT_EQ(received, (Texts{"connected", "150/1", "9/1"}));

  // The jump of the clock alone causes no heartbeat; the expected bytes have just the one from the
  // five-second frame further down.
  game.clock.Advance(1000);
  game.clock.SetUnixTime(0x5F5E1000);
  // The answer to the keys, the ping, and the answer to the probe.
  ASSERT_TRUE(Until([&] { return wire.received.size() == 16 + 9 + 8; }));
  // The next frame lasts five seconds. Taking them off beforehand gives the heartbeat a round,
  // known time, without which its bytes would differ from run to run.
  game.clock.SetUnixTime(0x65920080 - 5);
  Frame(5);
  // The count goes up with a heartbeat sent and returns to 0 with its answer.
  EXPECT_EQ(last->GetGateFlagCount(), 1);
  EXPECT_TRUE(Until([this] { return last->GetGateFlagCount() == 0; }));

  // The keys themselves travel plain and what follows is encrypted, so a single byte too many, too
  // few or out of order changes the rest of the stream. How the line cuts it into pieces must not
  // matter.
  EXPECT_EQ(wire.sent, Hex("0C 00 00 00 78 56 34 12 D4 C3 B2 A1 "                  // keys
                           "4B 91 2F D9 "                                          // ready
                           "4F D3 92 4E 1B 6B 27 2E 8D "                           // pong
                           "2C AF FE 07 3E 6D 6B 1F "                              // probe
                           "6C A8 73 AB B6 CF 7C A8"));                            // heartbeat answer
  EXPECT_EQ(wire.received, Hex("46 23 C6 20 8D 5B E1 33 F8 28 31 C0 2C 29 08 2F "  // answer to the keys
                               "A3 2B 0F 69 C6 C3 87 54 15 "                       // ping
                               "CA 66 31 A8 12 97 25 58 "                          // answer to the probe
                               "3B A0 9B AB 95 7F 02 BC"));                        // heartbeat
}

TEST_P(LineTest, SilentGatewayIsDroppedOnce) {
  const struct {
    SocketType slot;
    // The five-second frame in which the silent gateway is given up. For Socket_Arena, three such
    // frames leave the connection standing and the fourth ends it.
    int heartbeats;
  } cases[] = {{Socket_Depot, 5}, {Socket_Arena, 4}};
  for (const auto& [slot, heartbeats] : cases) {
    auto options = Options();
    options.answersHeartbeats = false;
    Server server(loop, options);
    bool entered = false;
    server.entered = [&](Connection&) { entered = true; };
    received.clear();
    Connect(slot, {server.Port()});
    ASSERT_TRUE(Until([&] { return entered; }));
    // Lets the game finish its side of the login, so that the count starts with the long frames.
    Frames(3);
    for (int i = 1; i < heartbeats; ++i) Frame(5);
    EXPECT_TRUE(net->IsSocketConnected(slot));
    Frame(5);
    EXPECT_FALSE(net->IsSocketConnected(slot));
    Frames(3);
    EXPECT_EQ(received, (Texts{"connected", "dropped"}));
    EXPECT_TRUE(last->IsGateTimeOut());
    // The gateway is at fault, but it was the game that closed the connection.
    EXPECT_EQ(last->GetSocketState().mCloseFlag, CloseFlag::Local);
  }
}

TEST_P(LineTest, LastMessagesArriveBeforeTheDisconnect) {
  Server server(loop, Options());
  // The close follows the message at once, so both may reach the game in the same frame. The
  // message has to be handled first, or the reason for the disconnect would be lost.
  server.entered = [](Connection& player) {
    player.Send(PROTO_ARENA_MAIN::TSM_ERROR{});
    player.Close();
  };
  Listen(150, 3);
  Connect(Socket_Arena, {server.Port()});
  ASSERT_TRUE(Until([this] { return received.size() == 3; }));
  Frames(3);
  EXPECT_EQ(received, (Texts{"connected", "150/3", "dropped"}));
  // An orderly close by the server leaves reconnecting allowed.
  EXPECT_TRUE(last->GetSocketState().bCanTriggerNetReconnect);
}

TEST_P(LineTest, ReconnectFromTheDropStartsPlain) {
  // With both keys 0 the answer stands readable: length 16 and zeros. Other keys encrypt that
  // answer from its first byte, so anything left over from the first connection's encryption would
  // show here.
  const struct {
    std::pair<std::uint32_t, std::uint32_t> keys;
    const char* answer;
  } cases[] = {{{1, 0xFFFFFFFF}, "EC 16 03 46 AF 23 5E 61 D9 CD EB 80 33 BC 52 87"},
               {{0, 0}, "10 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00"}};
  for (const auto& [keys, answer] : cases) {
    Server first(loop, Options());
    first.entered = [](Connection& player) { player.Close(); };
    Wire wire;
    auto options = Options();
    options.keys = keys;
    options.wire = wire.Tap();
    Server second(loop, options);

    received.clear();
    // The drop handler connects the same slot again while the drop is still being handled. The
    // first connection records nothing, so "connected" below can come from the second alone.
    net->ConnectTo(Socket_Depot, {{"127.0.0.1", first.Port()}},
                   [&](const Param&) { Connect(Socket_Depot, {second.Port()}); }, {});
    ASSERT_TRUE(Until([&] { return wire.received.size() == 16; }));
    EXPECT_EQ(wire.received, Hex(answer));
    Frames(3);
    Frame(5);
    EXPECT_TRUE(Until([&] { return wire.received.size() == 16 + 8; }));  // the heartbeat has started
    EXPECT_EQ(received, (Texts{"connected"}));
    // Frees the slot for the next round, before both servers of this one are destroyed.
    net->Disconnect(Socket_Depot);
    Frames(3);
  }
}

// Other gateways may send something else than the date.
TEST_F(NetTest, TheClockFollowsAGatewayThatHasAgreedWithIt) {
  constexpr std::uint32_t kNow = 1'700'000'000, kHour = 3'600;
  Server server(loop, {.probeInterval = 0});
  Connect(Socket_Depot, {server.Port()});
  ASSERT_TRUE(Until([this] { return received.size() == 1; }));
  Frames(20);
  GlobalDatas::Datas().SetCurServerTime(kNow);
  const auto after = [&](std::uint32_t stamp) {
    // Plays the gateway: sends a heartbeat package with a chosen time, whatever the server's own
    // clock says.
    server.Connections().front()->Send(NetGatePack::SerializeGate(PROTO_GATEWAY::GATE_KEEPACTIVE, stamp));
    Frames(20);
    return GlobalDatas::Datas().CurServerTime();
  };
  // The order of the three stamps matters. 123,456 is far from the game's 1,700,000,000 and is
  // ignored; a stamp equal to it changes nothing but shows that this gateway sends the date; after
  // that, even a stamp 3,600 seconds ahead is followed.
  EXPECT_NEAR(double(after(123'456)), kNow, 1);
  EXPECT_NEAR(double(after(kNow)), kNow, 1);
  EXPECT_NEAR(double(after(kNow + kHour)), kNow + kHour, 1);
}

// A server that sends exactly the given bytes.
struct RawServer : ISocketOwner, std::enable_shared_from_this<RawServer> {
  void SocketConnected() override {}
  void SocketDisconnect() override { closed = true; }
  // Accepts whatever comes and answers nothing, so a reply exists only if a test sends one.
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string&) override {
    received.insert(received.end(), bytes.begin(), bytes.end());
    return true;
  }
  void Listen(const std::shared_ptr<IoLoop>& loop) {
    // `shared_from_this` works only on an object that a shared_ptr already owns, so this can't be
    // done in the constructor. The listener hands what it accepts to this one socket: a RawServer
    // serves a single connection.
    socket = std::make_shared<TcpSocket>(loop, shared_from_this());
    listener = std::make_shared<localserver::Listener>(localserver::ListenAt("127.0.0.1", 0), [this](int fd) {
      socket->Adopt(fd);
      accepted = true;
    });
    loop->Add(listener);
  }
  std::shared_ptr<TcpSocket> socket;
  std::shared_ptr<localserver::Listener> listener;
  Bytes received;
  bool accepted = false, closed = false;
};

struct RawTest : NetTest {
  std::shared_ptr<RawServer> server = std::make_shared<RawServer>();

  void ConnectRaw(SocketType slot) {
    server->Listen(loop);
    Connect(slot, {server->listener->Port()});
    // Both ends have to know of the connection before a test speaks, as the two learn of it
    // separately.
    ASSERT_TRUE(Until([this] { return server->accepted && !received.empty(); }));
  }
  void Say(const std::string& hex) {
    server->socket->Send(Hex(hex));
    // Turns the loop without a frame of the game, so that sending takes no game time.
    for (int i = 0; i < 2; ++i) loop->Turn(0);
  }
};

TEST_F(RawTest, ImpossibleHeadEndsTheConnection) {
  Listen(150, 1);
  ConnectRaw(Socket_Arena);
  // A length of 3 is shorter than the head of four bytes. The package behind it is a correct 150/1
  // (96 01), which has a listener but must not be delivered any more.
  Say("03 00 96 01 04 00 96 01");
  ASSERT_TRUE(Until([this] { return received.size() == 2; }));
  Frames(3);
  EXPECT_EQ(received, (Texts{"connected", "dropped"}));
  EXPECT_EQ(last->GetSocketState().mReceiveStateErrorMsg.substr(0, 49),
            "Arithmetic operation resulted in an overflow. t:2");
  // The head that caused the error stays readable after the drop.
  EXPECT_EQ(last->GetReceiveHead().usLen, 3);
  EXPECT_TRUE(Until([this] { return server->closed; }));
}

TEST_F(RawTest, InvalidGatewayPackagesAreCounted) {
  ConnectRaw(Socket_Arena);
  // half the keys, an unknown command 3, and a ping without its time
  Say("08 00 00 00 78 56 34 12 08 00 00 03 01 02 03 04 04 00 00 01");
  ASSERT_TRUE(Until([this] { return last->GetProcessGateWayFailedCount() == 3; }));
  EXPECT_TRUE(server->received.empty());
  EXPECT_TRUE(net->IsSocketConnected(Socket_Arena));
}

TEST_F(RawTest, AServerWithoutKeysIsGivenUp) {
  ConnectRaw(Socket_Depot);
  // Fifteen seconds without keys are tolerated, thirty are not.
  for (int i = 0; i < 3; ++i) Frame(5);
  EXPECT_TRUE(net->IsSocketConnected(Socket_Depot));
  for (int i = 0; i < 3; ++i) Frame(5);
  EXPECT_FALSE(net->IsSocketConnected(Socket_Depot));
}

// The server couldn't decrypt what follows.
TEST_F(RawTest, NothingIsSentBeforeTheAnswerToTheServersKeys) {
  ConnectRaw(Socket_Arena);
  // The connection stands, but the server has sent no keys, so the game can't have answered them.
  NetSubsystem::SendNetMessage(Socket_Arena, MessageObject::New(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_PINGPONG));
  Frames(20);
  EXPECT_TRUE(server->received.empty());
}

TEST_F(RawTest, DisconnectWhileConnectingIsSilent) {
  server->Listen(loop);
  Connect(Socket_Depot, {server->listener->Port()});
  EXPECT_STREQ(net->GetSocketConnectState(Socket_Depot), "Connecting");
  net->Disconnect(Socket_Depot);
  Frames(20);
  EXPECT_TRUE(received.empty());
  EXPECT_TRUE(server->received.empty());
  // The system may have completed the connection before it was given up. Either the server saw
  // nothing, or it saw the connection come and go.
  EXPECT_EQ(server->accepted, server->closed);
  EXPECT_STREQ(net->GetSocketConnectState(Socket_Depot), "Not");
}

// Messages carry them as floats.
TEST_F(RawTest, TimesInABattleAreExactToTheMillisecondAlsoAfterWeeks) {
  // A float has 24 significant bits. Thirty days are 2,592,000,000 ms, where neighbouring floats
  // lie 256 apart and 15 ms would vanish; ten minutes into a battle, at 600,000 ms, they lie 1/16
  // apart.
  Frame(30 * Clock::kDay);
  GameManager::ClearGameTime();  // a battle begins
  Frame(600);
  const auto before = float(NetSubsystem::GetClientMTime());
  Frame(0.015);
  EXPECT_NEAR(float(NetSubsystem::GetClientMTime()) - before, 15, 1);
}

TEST_F(RawTest, PingFiguresOfABattle) {
  Listen(152, 99);
  ConnectRaw(Socket_Arena);
  for (std::size_t round = 1; round <= 2; ++round) {
    NetSubsystem::SendNetMessage(Socket_Arena,
                                 MessageObject::New(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_PINGPONG));
    // The ping counts as open although no keys have been exchanged and it therefore can't leave.
    EXPECT_EQ(last->GetPingpongFlagCount(), 1);
    // The first answer takes 30 ms, the second 60.
    game.clock.Advance(0.03 * double(round));
    // A package with nothing but its head: length 4, type 152 (98), command 99 (63).
    Say("04 00 98 63");
    // "connected" is the first entry, so the answer of round 1 is the second. The loop sleeps and
    // steps the engine instead of running whole frames, because the exact figures below allow no
    // further game time between ping and answer.
    for (int i = 0; i < 1000 && received.size() == round; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      game.engine.Step(0.001);
    }
    EXPECT_EQ(last->GetPingpongFlagCount(), 0);
  }
  EXPECT_EQ(last->GetPingpongSendToReceiveTimeLength(), 60);
  // The latest ping, 60, is reported by itself above; the one before it, 30, stands at the end of
  // these figures.
  EXPECT_EQ(last->GetPingpongFlagTime(), (std::array<float, 4>{0, 0, 0, 30}));
}

}  // namespace
