#include "localserver/Server.h"

#include "base/Clock.h"
#include "net/codec/GameNetProtocolDefine.h"

#include <gtest/gtest.h>

namespace {

using localserver::Connection;
using localserver::Server;

// A player who speaks in plain bytes, on the server's own loop.
struct Player : ISocketOwner {
  void SocketConnected() override {}
  void SocketDisconnect() override { closed = true; }
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string&) override {
    received.insert(received.end(), bytes.begin(), bytes.end());
    return true;
  }
  Bytes received;
  bool closed = false;
};

struct ServerTest : testing::Test {
  ServerTest() {
    GameNetProtocolDefine::InitializeGameNetProtocolCM();
    GameNetProtocolDefine::InitializeGameNetProtocolSM();
  }
  void Start(localserver::LineOptions line = {}) {
    server = std::make_unique<Server>(loop, Server::Options{.line = line, .keys = {{0, 0}}});
    server->entered = [this](Connection&) { log += "entered "; };
    server->left = [this](Connection&) { log += "left "; };
    server->On(10, 2, [this](Connection&, const MessageObject&) { log += "10/2 "; });
    socket->Init("127.0.0.1", server->Port());
    ASSERT_TRUE(Until([this] { return player->received.size() == 12; }));
  }
  template <class F> bool Until(F good) {
    for (int i = 0; i < 5000 && !good(); ++i) {
      clock.Advance(0.001);
      loop->Turn(1);
    }
    return good();
  }
  void Say(Bytes bytes) { socket->Send(bytes); }

  static inline const Bytes kAnswer{16, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, kReady{4, 0, 10, 2};
  Clock::Stepped clock;
  std::shared_ptr<IoLoop> loop = std::make_shared<IoLoop>();
  std::shared_ptr<Player> player = std::make_shared<Player>();
  std::shared_ptr<TcpSocket> socket = std::make_shared<TcpSocket>(loop, player);
  std::unique_ptr<Server> server;
  std::string log;
};

TEST_F(ServerTest, HandlersRunOnceTheKeysAreAnswered) {
  Start();
  Say(kReady);
  Say(kAnswer);
  Say(kReady);
  Say({4, 0, 10, 77});  // no such command
  Say(kReady);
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
  EXPECT_EQ(log, "");
}

TEST_F(ServerTest, WhoNeverAnswersTheKeysGoes) {
  Start();
  clock.Advance(29);
  loop->Turn(0);
  EXPECT_FALSE(player->closed);
  clock.Advance(2);
  EXPECT_TRUE(Until([this] { return player->closed; }));
}

TEST_F(ServerTest, LineBreaksWhenAsked) {
  Start({.drop = 2});
  Say(kAnswer);
  ASSERT_TRUE(Until([this] { return !log.empty(); }));
  EXPECT_FALSE(player->closed);
  clock.Advance(2);
  EXPECT_TRUE(Until([this] { return player->closed; }));
  EXPECT_EQ(log, "entered left ");
}

}  // namespace
