/*
 * Checks how the detector measures the way to battle gateways: it gets a list of areas, connects
 * to their gateways, pings them and sends a report to the lobby, where the test picks it up. The
 * report travels over Socket_Depot, so SetUp connects that slot first. Battle servers imitate
 * distance by delaying their line.
 */
#include "net/session/SpeedDetector.h"

#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TEAM.h"
#include "tests/net/session/NetTest.h"

namespace {

using namespace PROTO_CMD_TYPE;

using localserver::Connection;
using localserver::Server;
using PROTO_TEAM::TSM_ARENA_COUNTRY_CITY;

struct SpeedTest : NetTest {
  // A lobby server that stores the report.
  Server lobby{loop, {.probeInterval = 0}};
  // Null until the lobby has received a report, which is what Reported waits for.
  std::shared_ptr<PROTO_TEAM::TCM_ARENA_COUNTRY_CITY> report;
  void SetUp() override {
    lobby.On(CMD_TYPE_SOCIAL_TEAM, PROTO_TEAM::CM_ARENA_COUNTRY_CITY,
             [this](Connection&, const MessageObject& message) {
               report = message.Rec<PROTO_TEAM::TCM_ARENA_COUNTRY_CITY>();
             });
    Connect(SocketType::Socket_Depot, {lobby.Port()});
    ASSERT_TRUE(Until([this] { return !lobby.Connections().empty() && !received.empty(); }));
    Frames(5);
  }
  std::unique_ptr<Server> Battle(double delay) {
    // The delay applies in both directions, so half of it is set: 0.08 gives 40 ms there and 40 ms
    // back.
    auto server = std::make_unique<Server>(loop, Server::Options{.line = {.delay = delay / 2}, .probeInterval = 0});
    server->entered = [](Connection& player) { player.Send(CMD_TYPE_ARENA_MAIN, PROTO_ARENA_MAIN::SM_ARENA_READY); };
    return server;
  }
  static PROTO_TEAM::TArenaAreaGateway Gateway(int port) {
    return {
        .szAddress = std::string("127.0.0.1"), .unPort = std::uint32_t(port), .unType = ProtocolType_RUDP, .unRTT = 0};
  }
  // Runs frames of a tenth of a second until the report arrives.
  bool Reported() {
    // Short frames move the bytes; the engine's step of 0.1 makes pauses between pings pass
    // quickly.
    for (int i = 0; i < 3000 && !report; ++i) {
      Frames(3);
      game.engine.Step(0.1);
    }
    return report != nullptr;
  }
};

TEST_F(SpeedTest, ReportsTheMeanOfFivePings) {
  const auto near = Battle(0.02), far = Battle(0.08), gone = Battle(0);
  // Accepts the connection but closes it at once, so it can't be measured.
  gone->entered = [](Connection& player) { player.Close(); };
  auto areas = std::make_shared<TSM_ARENA_COUNTRY_CITY>();
  areas->vecArenaArea.push_back(
      {.szArenaArea = std::string("east"), .vecGateways = {Gateway(far->Port()), Gateway(gone->Port())}});
  areas->vecArenaArea.push_back({.szArenaArea = std::string("west"), .vecGateways = {Gateway(near->Port())}});
  ArenaCountryCitySpeedDetector::ReceiveArenaCountryCityMessage(areas);
  ASSERT_TRUE(Reported());

  // A failure needs no pings and is known before any mean. The closed gateway thus puts "east"
  // first, although "west" is nearer, and comes before the slower one that the list named first.
  ASSERT_EQ(report->vecArenaArea.size(), 2u);  // in the order of their first results
  const auto& [east, west] = std::tie(report->vecArenaArea[0], report->vecArenaArea[1]);
  EXPECT_EQ(east.szArenaArea, "east");
  ASSERT_EQ(east.vecGateways.size(), 2u);
  EXPECT_EQ(east.vecGateways[0].unPort, std::uint32_t(gone->Port()));
  EXPECT_EQ(east.vecGateways[0].unRTT, UINT32_MAX) << "nobody should be sent there";
  // Real sockets and scheduling add some milliseconds, hence the tolerance.
  EXPECT_NEAR(east.vecGateways[1].unRTT, 80, 15);
  ASSERT_EQ(west.vecGateways.size(), 1u);
  EXPECT_NEAR(west.vecGateways[0].unRTT, 20, 15);
  // The list said RUDP; the report names the protocol that the connection ended up with.
  EXPECT_EQ(west.vecGateways[0].unType, ProtocolType_NativeTCP);
}

TEST_F(SpeedTest, ANewListEndsTheRunningDetection) {
  const auto first = Battle(0), second = Battle(0);
  // Pointers, because an initializer list copies its elements and a unique_ptr can't be copied.
  for (const auto* server : {&first, &second}) {
    auto areas = std::make_shared<TSM_ARENA_COUNTRY_CITY>();
    areas->vecArenaArea.push_back({.szArenaArea = std::string("a"), .vecGateways = {Gateway((*server)->Port())}});
    ArenaCountryCitySpeedDetector::ReceiveArenaCountryCityMessage(areas);
    // Gives the first detection time to get under way before the second list replaces it.
    Frames(10);
  }
  // The first server's connection is closed, and the report names the second server alone.
  EXPECT_TRUE(first->Connections().empty());
  ASSERT_TRUE(Reported());
  EXPECT_EQ(report->vecArenaArea.front().vecGateways.front().unPort, std::uint32_t(second->Port()));
}

}  // namespace
