/*
 * Runs real servers and their clients over loopback sockets in one thread, on one event loop.
 * Nothing moves unless a test turns the loop, and time passes only when a test advances the
 * stepped clock, so limits of many seconds are checked at once. A connection first gets 12 bytes
 * with the keys and has to send the right answer before its requests reach a handler. The handlers
 * write to a log, which the tests compare as text. The later tests put an HTTP server on the same
 * loop.
 */
#include "localserver/Server.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Format.h"
#include "localserver/http/HttpServer.h"
#include "net/codec/GameNetProtocolDefine.h"

#include <gtest/gtest.h>

#include <sys/socket.h>
#include <unistd.h>

#include <deque>
#include <utility>

namespace {

using localserver::Connection;
using localserver::Server;

// A client that sends and receives unencrypted bytes, on the server's own event loop.
struct Player : ISocketOwner {
  void SocketConnected() override {}
  void SocketDisconnect() override { closed = true; }
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string&) override {
    received.insert(received.end(), bytes.begin(), bytes.end());
    return true;
  }
  // A busy owner makes its socket stop reading, so this plays a client that leaves everything in
  // the buffers.
  bool SocketBusy() const override { return deaf; }
  Bytes received;
  bool closed = false, deaf = false;
};

struct ServerTest : testing::Test {
  ServerTest() {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
  }
  void Start(localserver::BadNetworkOptions line = {}) { Start(Server::Options{.line = line}); }
  void Start(Server::Options options) {
    options.keys = {{0, 0}};
    server = std::make_unique<Server>(loop, options);
    server->entered = [this](Connection&) { log += "entered "; };
    server->left = [this](Connection&) { log += "left "; };
    server->On(10, 2, [this](Connection&, const MessageObject&) { log += "10/2 "; });
    socket->Init("127.0.0.1", server->Port());
    // The 12 bytes are the server's keys. Each test that calls Start goes on from here: connected,
    // but with no answer given yet.
    ASSERT_TRUE(Until([this] { return player->received.size() == 12; }));
  }
  template <class F> bool Until(F good) {
    // Each round advances the clock by a millisecond, so a wait takes up to 5 seconds of the time
    // that the server's limits are measured in.
    for (int i = 0; i < 5000 && !good(); ++i) {
      clock.Advance(0.001);
      loop->Turn(1);
    }
    return good();
  }
  void Say(Bytes bytes) { socket->Send(bytes); }

  // Both start with their whole length in two bytes, the lower one first: 16 and 4. In kReady the
  // command follows, the 10 and 2 that Start sets a handler for.
  static inline const Bytes kAnswer{16, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, kReady{4, 0, 10, 2};
  Clock::Stepped clock;
  // The socket is made from the loop and the player, so both have to be declared before it.
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  std::shared_ptr<Player> player = std::make_shared<Player>();
  std::shared_ptr<TcpSocket> socket = std::make_shared<TcpSocket>(loop, player);
  std::unique_ptr<Server> server;
  std::string log;
};

TEST_F(ServerTest, HandlersRunOnceTheKeysAreAnswered) {
  Start();
  // This request comes before the answer to the keys, so no handler may see it. Only the two after
  // the answer count.
  Say(kReady);
  Say(kAnswer);
  Say(kReady);
  Say({4, 0, 10, 77});  // no such command
  Say(kReady);
  // The 18 characters are "entered " with 8 and "10/2 " twice with 5 each. The unknown command
  // adds nothing and doesn't end the connection.
  ASSERT_TRUE(Until([this] { return log.size() == 18; }));
  socket->Close(CloseFlag::Local);
  ASSERT_TRUE(Until([this] { return server->Connections().empty(); }));
  EXPECT_EQ(log, "entered 10/2 10/2 left ");
}

TEST_F(ServerTest, WrongAnswerToTheKeysEndsTheConnection) {
  Start();
  Bytes wrong = kAnswer;
  wrong[4] = 1;
  Say(wrong);
  Say(kReady);
  EXPECT_TRUE(Until([this] { return player->closed; }));
  // The client never entered, so there is no "left" either, and the correct request after the
  // wrong answer is not handled.
  EXPECT_EQ(log, "");
}

TEST_F(ServerTest, ClientsThatDontAnswerTheKeysAreDisconnected) {
  Start();
  clock.Advance(29);
  loop->Turn(0);
  EXPECT_FALSE(player->closed);
  // 29 seconds were still allowed, and 31 are too many.
  clock.Advance(2);
  EXPECT_TRUE(Until([this] { return player->closed; }));
}

TEST_F(ServerTest, ClientsWithoutLoginAreLimitedInNumberAndTime) {
  Start(Server::Options{.loginSeconds = 40, .strangers = 3});
  Say(kAnswer);
  ASSERT_TRUE(Until([this] { return !log.empty(); }));
  std::deque<std::pair<std::shared_ptr<Player>, std::shared_ptr<TcpSocket>>> others;
  const auto connect = [&] {
    auto& [owner, link] = others.emplace_back(std::make_shared<Player>(), nullptr);
    link = std::make_shared<TcpSocket>(loop, owner);
    link->Init("127.0.0.1", server->Port());
    // A client that is let in gets the keys, and one above the limit is closed. Either ends the
    // wait.
    EXPECT_TRUE(Until([&] { return owner->received.size() == 12 || owner->closed; }));
    return !owner->closed;
  };
  EXPECT_TRUE(connect());
  EXPECT_TRUE(connect());
  // The fixture's own client and the two above are the three strangers allowed.
  EXPECT_FALSE(connect());
  // The first client now counts as logged in, which frees a place for one more stranger.
  server->Connections().front()->Known(true);
  EXPECT_TRUE(connect());
  // This is a second more than loginSeconds. The strangers have to go, and the known client stays.
  clock.Advance(41);
  EXPECT_TRUE(Until([this] { return server->Connections().size() == 1; }));
  EXPECT_FALSE(player->closed);
}

TEST_F(ServerTest, RequestsAboveTheRateLimitWait) {
  Start(Server::Options{.requests = 20});
  Say(kAnswer);
  Bytes many;
  for (int i = 0; i < 100; ++i) many.insert(many.end(), kReady.begin(), kReady.end());
  Say(many);
  // Each "10/2 " has one slash and "entered " has none, so the slashes count the requests.
  const auto handled = [this] { return std::ranges::count(log, '/'); };
  ASSERT_TRUE(Until([&] { return handled() > 0; }));
  EXPECT_LE(handled(), 20);
  // 50 steps of 0.1 are 5 seconds. At 20 requests a second that is just enough for all 100, so
  // none was dropped, only delayed.
  for (int i = 0; i < 50; ++i) {
    clock.Advance(0.1);
    loop->Turn(0);
  }
  EXPECT_EQ(handled(), 100);
}

TEST_F(ServerTest, ClientsThatNeverReadAreDisconnected) {
  Start();
  // The fixture's client goes, so that the deaf one is the only connection and front() below is
  // sure to find it.
  socket->Close(CloseFlag::Local);
  const int deaf = ::socket(AF_INET, SOCK_STREAM, 0), little = 4096;
  // The small buffer has to be set before connecting. With a large one, the system would take much
  // of the data for a client that reads nothing.
  setsockopt(deaf, SOL_SOCKET, SO_RCVBUF, &little, sizeof little);
  const auto address = SocketHelper::ParseAddress("127.0.0.1", server->Port());
  ASSERT_EQ(connect(deaf, address.Get(), address.length), 0);
  ASSERT_EQ(write(deaf, kAnswer.data(), kAnswer.size()), ssize_t(kAnswer.size()));
  ASSERT_TRUE(Until([this] { return log == "entered " && server->Connections().size() == 1; }));
  Bytes much(60'000);
  // A pack starts with its length, the lower byte first: 60000 is 234 * 256 + 96, so the bytes are
  // 96 and 234.
  much[0] = std::uint8_t(much.size());
  much[1] = std::uint8_t(much.size() >> 8);
  // 120 packs of 60000 bytes are 7.2 million, so that a part has to stay with the server.
  for (int i = 0; i < 120; ++i) server->Connections().front()->PackStream::Send(std::span(much));
  for (int i = 0; i < 20; ++i) loop->Turn(0);  // the operating system's buffers fill up
  clock.Advance(9);
  loop->Turn(0);
  EXPECT_EQ(log, "entered ");
  // After 9 seconds without progress the client was still connected, and after 11 it has to be
  // gone.
  clock.Advance(2);
  EXPECT_TRUE(Until([this] { return log == "entered left "; }));
  close(deaf);
}

TEST_F(ServerTest, HeartbeatsOfPlayersWhoNeverReadArentAnswered) {
  constexpr std::size_t kHeartbeats = 1'500'000;
  std::size_t sent = 0;
  // Only outgoing bytes are added, since out is 0 for those that come in.
  Start(
      Server::Options{.wire = [&sent](bool out, std::span<const std::uint8_t> bytes) { sent += out * bytes.size(); }});
  Say(kAnswer);
  ASSERT_TRUE(Until([this] { return !log.empty(); }));
  player->deaf = true;
  const auto one = NetGatePack::SerializeGate(PROTO_GATEWAY::GATE_KEEPACTIVE, 7);
  Bytes many;
  for (int i = 0; i < 1000; ++i) many.insert(many.end(), one.begin(), one.end());
  // 1500 rounds of 1000 heartbeats each. The turn after each round lets the server work on them
  // while more arrive.
  for (std::size_t i = 0; i < kHeartbeats / 1000; ++i) {
    Say(many);
    loop->Turn(0);
  }
  for (int i = 0; i < 100; ++i) loop->Turn(0);
  // Some answers have to go out first, or the limit below would also hold for a server that
  // answers no heartbeat at all.
  EXPECT_GT(sent, 100'000u);
  EXPECT_LT(sent, kHeartbeats * one.size() * 3 / 4);
}

TEST_F(ServerTest, ACrowdFromOneNetworkDelaysNobodyElse) {
  constexpr int kCrowd = 30, kRequests = 20;
  Start();
  int busy = 0;
  double answered = 0;
  server->On(10, 2, [&](Connection& from, const MessageObject&) {
    // The crowd's 600 requests take 2.4 seconds at this rate, far more than the 0.05 that the
    // other client may wait.
    clock.Advance(0.004);  // the request takes that long
    (from.Network() == "127.0.0.9" ? answered = Clock::Now() : double(++busy));
  });
  std::deque<std::pair<std::shared_ptr<Player>, std::shared_ptr<TcpSocket>>> others;
  const auto connect = [&](const char* from, int requests) {
    const auto own = SocketHelper::ParseAddress(from, 0), to = SocketHelper::ParseAddress("127.0.0.1", server->Port());
    const int fd = ::socket(AF_INET, SOCK_STREAM, 0);
    // The server tells networks apart by the sender's address, so each client is bound to its own
    // one. Port 0 leaves the choice of the port to the system.
    ASSERT_EQ(bind(fd, own.Get(), own.length), 0);
    ASSERT_EQ(::connect(fd, to.Get(), to.length), 0);
    auto& [owner, link] = others.emplace_back(std::make_shared<Player>(), nullptr);
    link = std::make_shared<TcpSocket>(loop, owner);
    link->Adopt(fd);
    ASSERT_TRUE(Until([&] { return owner->received.size() == 12; }));
    link->Send(kAnswer);
    for (int i = 0; i < requests; ++i) link->Send(kReady);
  };
  connect("127.0.0.9", 0);
  for (int i = 0; i < kCrowd; ++i) connect("127.0.0.1", kRequests);
  // The crowd's requests have to be waiting already when the other client asks.
  for (int i = 0; i < 3; ++i) loop->Turn(1);
  const double asked = Clock::Now();
  others.front().second->Send(kReady);
  ASSERT_TRUE(Until([&] { return answered > 0; }));
  EXPECT_LT(answered - asked, 0.05);
  // Some of the crowd still waits at this point, so the quick answer didn't come just because the
  // work was done.
  EXPECT_LT(busy, kCrowd * kRequests);
  // The crowd is slowed down, but all of its requests are handled in the end.
  EXPECT_TRUE(Until([&] { return busy == kCrowd * kRequests; }));
}

// Strangers could otherwise keep the server busy with requests that never end.
TEST_F(ServerTest, HttpRequestsMayComeInPiecesButNotWithEndlessHeads) {
  localserver::HttpServer http(
      loop, localserver::ListenAt("127.0.0.1", 0),
      [](const localserver::HttpRequest& request) {
        // The answer repeats each part of the request, so one comparison shows how all of them
        // were read.
        return localserver::HttpAnswer{.body = request.path + " " + request.query + " " + request.body + " at " +
                                               request.host};
      },
      localserver::TurnTime(loop),
      [](const std::string& path) { return path == "/share" ? 80'000 : localserver::kUsualBody; });
  // Sends a request on a new connection in pieces of the given size and returns all that comes
  // until the server closes it. The loop turns after each piece, so with a size of 1 the server
  // has to cope with a break at every place.
  const auto ask = [&](std::string_view request, std::size_t piece) {
    *player = {};
    socket = std::make_shared<TcpSocket>(loop, player);
    socket->Init("127.0.0.1", http.Port());
    EXPECT_TRUE(Until([this] { return socket->SocketConnected(); }));
    for (; !request.empty(); request.remove_prefix(std::min(piece, request.size()))) {
      const std::string_view next = request.substr(0, piece);
      Say(Bytes(next.begin(), next.end()));
      loop->Turn(1);
    }
    EXPECT_TRUE(Until([this] { return player->closed; }));
    return std::string(player->received.begin(), player->received.end());
  };
  EXPECT_TRUE(ask("POST /a/b?c=1 HTTP/1.1\r\ncontent-length: 4\r\n\r\nbody", 1)
                  .ends_with("\r\n\r\n/a/b c=1 body at 127.0.0.1"));
  const std::string chunked = "POST /a HTTP/1.1\r\nTransfer-Encoding: Chunked\r\n\r\n";
  // Chunk sizes are hexadecimal: 4 for "body" and B, which is 11, for " of", a line break and
  // "pieces". The ";a=b" after a size and the "End" line after the last chunk don't belong to the
  // body.
  for (const std::size_t piece : {1, 99})
    EXPECT_TRUE(ask(chunked + "4;a=b\r\nbody\r\nB\r\n of\r\npieces\r\n0\r\nEnd: 1\r\n\r\n", piece)
                    .ends_with("/a  body of\r\npieces at 127.0.0.1"));
  // This is the largest number that 64 bits hold. Added to what is already there it would wrap
  // around to a small one, so it has to be refused as too large.
  EXPECT_TRUE(ask(chunked + "ffffffffffffffff\r\nbody", 99).starts_with("HTTP/1.1 413"));
  EXPECT_TRUE(ask(chunked + "-1\r\nbody", 99).starts_with("HTTP/1.1 400"));
  // Behind a router, only the players know the server's address.
  for (const auto& [header, host] : {std::pair{"tanks.example:8001", "tanks.example"},
                                     {"203.0.113.7", "203.0.113.7"},
                                     {"[::1]:8001", "127.0.0.1"},
                                     {"a/b\"", "127.0.0.1"}})
    EXPECT_TRUE(ask(Format("GET / HTTP/1.1\r\nHost: {0}\r\n\r\n", header), 99).ends_with(Format(" at {0}", host)));
  // /share may have a body of 80000 bytes, but these 20000 still belong to the head, which has a
  // lower limit.
  EXPECT_TRUE(ask("POST /share HTTP/1.1" + std::string(20'000, '\r'), 5000).starts_with("HTTP/1.1 413"));
  // 70000 bytes are too many for a usual path, and the announced length is enough to refuse them.
  // The same length passes for /share below.
  EXPECT_TRUE(ask("POST /a HTTP/1.1\r\nContent-Length: 70000\r\n\r\n", 99).starts_with("HTTP/1.1 413"));
  const std::string picture(70'000, 'x');
  EXPECT_TRUE(ask("POST /share?a HTTP/1.1\r\nContent-Length: 70000\r\n\r\n" + picture, 5000)
                  .ends_with(" a " + picture + " at 127.0.0.1"));
}

// Otherwise clients could ask for more and more, and fill the memory with what they never read.
TEST_F(ServerTest, AnswersThatNobodyReadsCountAsRequests) {
  int answered = 0;
  localserver::HttpServer http(loop, localserver::ListenAt("127.0.0.1", 0), [&](const localserver::HttpRequest&) {
    ++answered;
    // An answer of 3 million bytes doesn't fit into the system's buffers, so a part of it stays
    // with the server until the client reads.
    return localserver::HttpAnswer{.body = std::string(3'000'000, 'x')};
  });
  std::deque<std::pair<std::shared_ptr<Player>, std::shared_ptr<TcpSocket>>> clients;
  const auto ask = [&](bool reads) {
    auto& [client, link] = clients.emplace_back(std::make_shared<Player>(), nullptr);
    client->deaf = !reads;
    link = std::make_shared<TcpSocket>(loop, client);
    link->Init("127.0.0.1", http.Port());
    EXPECT_TRUE(Until([&] { return link->SocketConnected() || client->closed; }));
    const std::string_view request = "GET /club/1.jpg HTTP/1.1\r\n\r\n";
    link->Send(Bytes(request.begin(), request.end()));
    for (int i = 0; i < 5; ++i) loop->Turn(1);
  };
  constexpr int kMost = 100;
  for (int i = 0; i < kMost + 20; ++i) ask(false);
  // The last 20 of the 120 clients get no answer, because the 100 before them still hold theirs.
  EXPECT_EQ(answered, kMost);
  for (int i = 0; i < 30; ++i) {  // seconds
    clock.Advance(1);
    loop->Turn(1);
  }
  ask(true);
  EXPECT_EQ(answered, kMost + 1) << "those who never read have lost their connections";
  EXPECT_TRUE(Until([&] { return clients.back().first->closed; }));
  // The head comes on top of the 3 million bytes of the body, so the whole answer is more than
  // that.
  EXPECT_GT(clients.back().first->received.size(), 3'000'000u);
}

// While others keep the server busy, those who connect at the same time would fill the queue.
TEST_F(ServerTest, ACrowdIsAcceptedAtOnce) {
  Start();
  constexpr std::size_t kCrowd = 100;
  std::vector<std::shared_ptr<TcpSocket>> links;
  const auto to = SocketHelper::ParseAddress("127.0.0.1", server->Port());
  for (std::size_t i = 0; i < kCrowd; ++i) {
    const int fd = ::socket(AF_INET, SOCK_STREAM, 0);
    // The system completes the connection by itself and queues it. The loop hasn't turned yet, so
    // all 100 are waiting when it does.
    ASSERT_EQ(::connect(fd, to.Get(), to.length), 0);
    links.push_back(std::make_shared<TcpSocket>(loop, player));
    links.back()->Adopt(fd);
  }
  loop->Turn(1);
  // One turn has to take the whole queue. The one more is the fixture's own client.
  EXPECT_EQ(server->Connections().size(), kCrowd + 1);
}

// Large downloads have no time limit, as long as the client keeps reading.
TEST_F(ServerTest, LargeFilesArriveWhole) {
  const auto file = std::filesystem::temp_directory_path() / ("large_" + std::to_string(getpid()));
  Bytes bytes(9'000'000);
  // The value changes every 999 bytes, so pieces that are missing or in the wrong order show up in
  // the comparison.
  for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = std::uint8_t(i / 999);
  ASSERT_TRUE(GameUtil::SaveByteToFile(file, bytes));
  localserver::HttpServer http(loop, localserver::ListenAt("127.0.0.1", 0), [&](const localserver::HttpRequest&) {
    return localserver::HttpAnswer{.body = "", .file = file};
  });
  socket->Init("127.0.0.1", http.Port());
  ASSERT_TRUE(Until([this] { return socket->SocketConnected(); }));
  const std::string_view request = "GET /large HTTP/1.1\r\n\r\n";
  Say(Bytes(request.begin(), request.end()));
  for (int i = 0; i < 2000 && !player->closed; ++i) {
    // The client reads only in every other round and pauses for 3 seconds in between. Together the
    // pauses may last far longer than a client may go without reading, but no single one does.
    player->deaf = i % 2;
    clock.Advance(player->deaf ? 3 : 0.1);
    // After a pause the socket has to be told to look at its owner again, or it wouldn't go on
    // reading.
    socket->Wake();
    loop->Turn(1);
  }
  EXPECT_TRUE(player->closed);
  ASSERT_GT(player->received.size(), bytes.size());
  // The head of the answer comes first, so the file is compared with the end of what arrived.
  EXPECT_TRUE(std::equal(bytes.begin(), bytes.end(), player->received.end() - std::ptrdiff_t(bytes.size())));
  std::filesystem::remove(file);
}

TEST_F(ServerTest, ConnectionBreaksAfterTheSetTime) {
  Start({.drop = 2});
  Say(kAnswer);
  ASSERT_TRUE(Until([this] { return !log.empty(); }));
  EXPECT_FALSE(player->closed);
  clock.Advance(2);
  EXPECT_TRUE(Until([this] { return player->closed; }));
  // For the handlers, a connection that breaks is the same as a player who leaves.
  EXPECT_EQ(log, "entered left ");
}

}  // namespace
