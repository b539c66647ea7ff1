/*
 * Runs both ends of a UDP connection over the loopback interface and checks them under loss,
 * against foreign datagrams and against silence. The host hands over an accepted connection as a
 * descriptor, which an ordinary TcpSocket adopts; its owner sends the bytes back, so the player's
 * side can compare them. Data only moves while a test turns the shared loop, which it does through
 * Until. The rate of simulated loss is static and would outlast a test.
 */
#include "net/socket/UdpHost.h"

#include "base/Clock.h"
#include "net/socket/TcpSocket.h"

#include <enet/enet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <optional>

namespace {

// Both ends on one loop, which the test runs. The server returns everything that it receives.
struct UdpTest : testing::Test {
  struct Owner : ISocketOwner {
    std::vector<std::uint8_t> received;
    bool connected = false, over = false;
    void SocketConnected() override { connected = true; }
    void SocketDisconnect() override { over = true; }
    bool SocketRecevied(std::span<std::uint8_t> bytes, std::string&) override {
      received.insert(received.end(), bytes.begin(), bytes.end());
      // Null at the player's end: only the callback of the host sets it, and only for the server.
      if (echo) echo->Send(bytes);
      return true;
    }
    std::shared_ptr<TcpSocket> echo;
  };

  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  std::shared_ptr<Owner> player = std::make_shared<Owner>(), server = std::make_shared<Owner>();
  std::string peer;
  // Port 0 lets the system choose a free one, which the tests read with Port().
  std::shared_ptr<UdpHost> host = UdpHost::Listen(loop, "127.0.0.1", 0, [this](int fd, const std::string& address) {
    peer = address;
    server->echo = std::make_shared<TcpSocket>(loop, server);
    server->echo->Adopt(fd);
  });
  std::shared_ptr<TcpSocket> socket = std::make_shared<TcpSocket>(loop, player);

  ~UdpTest() override {
    // Static, so the loss would otherwise go on in the tests that follow.
    UdpHost::loses = 0;
    loop->Clear();
  }
  template <class F> bool Until(F good, double seconds = 10) {
    const double end = Clock::Now() + seconds;
    while (!good() && Clock::Now() < end) loop->Turn(5);
    // Asks once more, so a condition that the last turn has fulfilled still counts.
    return good();
  }
};

TEST_F(UdpTest, AllArrivesInOrderThoughPacketsGetLost) {
  ASSERT_TRUE(host);
  UdpHost::loses = 0.05;
  socket->InitUdp("localhost", host->Port());
  ASSERT_TRUE(Until([&] { return player->connected; }));
  std::vector<std::uint8_t> sent(300'000);
  // The top byte of a 32-bit product that wraps: 0, 158, 60 and so on. Swapped or missing pieces
  // show up in the comparison, which equal bytes would hide.
  std::ranges::generate(sent, [i = 0u]() mutable { return std::uint8_t((i++ * 2654435761u) >> 24); });
  ASSERT_TRUE(socket->Send(sent));
  ASSERT_TRUE(Until([&] { return player->received.size() >= sent.size(); }, 30));
  EXPECT_EQ(player->received, sent);
  EXPECT_EQ(peer, "127.0.0.1");

  // Battles send small packets, and often: the slowest answers arrive after two round trips.
  std::vector<double> times;
  for (int i = 0; i < 200; ++i) {
    player->received.clear();
    const double start = Clock::Now();
    socket->Send(std::vector<std::uint8_t>(60));
    ASSERT_TRUE(Until([&] { return player->received.size() >= 60; }));
    times.push_back(Clock::Now() - start);
  }
  std::ranges::sort(times);
  // The 200 times are sorted, so index 100 is the median, and 198 of them are no later than index
  // 197, which makes 99 %. They are recorded without a limit, as they depend on the machine.
  RecordProperty("median_ms", std::to_string(times[100] * 1000));
  RecordProperty("latest_ms", std::to_string(times[199] * 1000));
  std::printf("median %.1f ms, 99 %% %.1f ms, latest %.1f ms\n", times[100] * 1000, times[197] * 1000,
              times[199] * 1000);

  socket->Close(CloseFlag::Local);
  EXPECT_TRUE(Until([&] { return server->over; })) << "the server is notified about the end";
}

// The checksum includes a secret of the connection. Without it, anybody could end a player's connection.
TEST_F(UdpTest, DatagramsWithoutAChecksumAreIgnored) {
  const std::unique_ptr<ENetHost, void (*)(ENetHost*)> stranger(enet_host_create(nullptr, 1, 1, 0, 0),
                                                                enet_host_destroy);
  // ENet wants the host in network byte order, but the port in that of the machine.
  ENetAddress address{.host = htonl(INADDR_LOOPBACK), .port = enet_uint16(host->Port())};
  for (const bool sums : {false, true}) {
    stranger->checksum = sums ? enet_crc32 : nullptr;
    ENetPeer* peer = enet_host_connect(stranger.get(), &address, 1, 0);
    const auto connected = [&] {
      ENetEvent event;
      // A timeout of 0 returns at once, so that Until can turn the server's loop in between.
      enet_host_service(stranger.get(), &event, 0);
      return peer->state == ENET_PEER_STATE_CONNECTED;
    };
    // Without sums this takes the whole second. The second round shows that the same attempt
    // succeeds with them.
    EXPECT_EQ(Until(connected, 1), sums);
    // Frees the only peer that this host was created with; the next round couldn't connect
    // otherwise.
    enet_peer_reset(peer);
  }
}

TEST_F(UdpTest, AnAttemptWithoutAnAnswerEndsSoon) {
  // Taken by a socket that doesn't answer.
  const int silent = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  socklen_t size = sizeof address;
  ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&address), size), 0);
  // Reads back the port that the system chose for port 0.
  ASSERT_EQ(getsockname(silent, reinterpret_cast<sockaddr*>(&address), &size), 0);
  socket->InitUdp("127.0.0.1", ntohs(address.sin_port));
  EXPECT_TRUE(Until([&] { return player->over; }, 4));
  EXPECT_FALSE(player->connected);
  close(silent);
}

}  // namespace
