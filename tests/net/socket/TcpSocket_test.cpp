/*
 * Tests TcpSocket with a client and a server in one process. The sockets work on the thread of
 * IoThread and report to an Owner, which notes the events under its lock; the test's thread sleeps
 * in Until until the one it needs has happened. Connect brings up both ends through the listener,
 * and the tests then send, close or break the connection and look at the callbacks and the
 * recorded SocketState.
 */
#include "net/socket/TcpSocket.h"

#include "localserver/Listener.h"
#include "net/socket/SocketHelper.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <numeric>

namespace {

using localserver::Listener, localserver::ListenAt;

using Bytes = std::vector<std::uint8_t>;

// Records the events of a socket, so that the test's thread can wait for them.
class Owner : public ISocketOwner {
public:
  void SocketConnected() override {
    Note([this] { connected = true; });
  }
  void SocketDisconnect() override {
    Note([this] { ++disconnects; });
  }
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) override {
    Note([&] { received.insert(received.end(), bytes.begin(), bytes.end()); });
    // Read on the loop's thread without the lock, so a test has to set `refusal` before it
    // connects.
    error = refusal;
    return refusal.empty();
  }
  template <class F> bool Until(F good) {
    std::unique_lock hold(lock);
    // The condition is checked with the lock held, so it must not take the lock itself. False
    // after ten seconds.
    return changed.wait_for(hold, std::chrono::seconds(10), good);
  }

  std::mutex lock;
  std::condition_variable changed;
  bool connected = false;
  int disconnects = 0;
  Bytes received;
  std::string refusal;
  bool SocketBusy() const override { return busy; }
  // Atomic, as the test's thread may write it while the loop's thread asks.
  std::atomic<bool> busy = false;  // doesn't read

private:
  template <class F> void Note(F change) {
    std::scoped_lock hold(lock);
    change();
    changed.notify_all();
  }
};

struct SocketTest : testing::Test {
  // Declared first and so destroyed last, after the sockets and the listener that use its loop.
  IoThread thread;
  std::shared_ptr<Owner> client = std::make_shared<Owner>(), server = std::make_shared<Owner>();
  std::shared_ptr<TcpSocket> clientSocket = std::make_shared<TcpSocket>(thread.Loop(), client);
  std::shared_ptr<TcpSocket> serverSocket = std::make_shared<TcpSocket>(thread.Loop(), server);
  std::shared_ptr<Listener> listener =
      std::make_shared<Listener>(ListenAt("127.0.0.1", 0), [this](int fd) { serverSocket->Adopt(fd); });

  void Connect(const std::string& host = "127.0.0.1") {
    thread.Loop()->Add(listener);
    clientSocket->Init(host, listener->Port());
    // Waits for the client's end only. The server may adopt its end a little later, so tests that
    // use it have to wait for a sign of it.
    ASSERT_TRUE(client->Until([this] { return client->connected; }));
  }
};

TEST_F(SocketTest, MuchInOrderBothWaysThenClose) {
  Connect("localhost");
  Bytes all(3'000'000);
  // The bytes count from 0 to 255 over and over. As 1000 is no multiple of 256, neighbouring
  // blocks begin with different values, and swapping them would show.
  std::iota(all.begin(), all.end(), std::uint8_t{0});
  for (std::size_t at = 0; at < all.size(); at += 1000) ASSERT_TRUE(clientSocket->Send({all.data() + at, 1000}));
  ASSERT_TRUE(server->Until([&] { return server->received.size() == all.size(); }));
  EXPECT_EQ(server->received, all);

  // What was sent just before closing still arrives.
  serverSocket->Send(Bytes{1, 2, 3});
  serverSocket->Close(CloseFlag::Local);
  ASSERT_TRUE(client->Until([this] { return client->disconnects > 0; }));
  EXPECT_EQ(client->received, (Bytes{1, 2, 3}));
  // The side that closes isn't told about it.
  EXPECT_EQ(server->disconnects, 0);
  EXPECT_FALSE(clientSocket->Send(Bytes{1}));
  const SocketState state = clientSocket->State();
  EXPECT_TRUE(state.bReceiveStateError && state.bCanTriggerNetReconnect);
  // An orderly end of the stream is recorded as an error of receiving, yet allows a reconnect.
  EXPECT_EQ(state.mReceiveStateErrorMsg, "receiveSize is 0");
  EXPECT_EQ(state.mCloseMsg.substr(0, 19), "1_Connected:True t:");
}

// Otherwise the unsent data would fill the memory.
TEST_F(SocketTest, APeerThatNeverReadsIsDisconnected) {
  server->busy = true;
  Connect();
  const Bytes block(1 << 20);
  // Send takes blocks of 1 MiB until too much is waiting, then returns false, well before the
  // hundred are through if the limit works.
  for (int i = 0; i < 100 && clientSocket->Send(block); ++i) {
  }
  EXPECT_TRUE(client->Until([this] { return client->disconnects == 1; }));
  EXPECT_FALSE(clientSocket->Send(block));
}

TEST_F(SocketTest, ResetAllowsNoReconnect) {
  int accepted = -1;
  listener = std::make_shared<Listener>(ListenAt("127.0.0.1", 0), [&](int fd) { accepted = fd; });
  Connect();
  // Runs on the loop's thread, where the listener also stored `accepted`.
  thread.Loop()->Post([&] {
    // Lingering for zero seconds makes `close` reset the connection instead of ending it in order.
    const linger hard{1, 0};
    setsockopt(accepted, SOL_SOCKET, SO_LINGER, &hard, sizeof hard);
    close(accepted);
  });
  ASSERT_TRUE(client->Until([this] { return client->disconnects > 0; }));
  const SocketState state = clientSocket->State();
  EXPECT_EQ(state.mReceiveStateErrorMsg.substr(0, 16), "ConnectionReset_");
  EXPECT_FALSE(state.bCanTriggerNetReconnect);
}

TEST_F(SocketTest, FailedConnect) {
  // The port has to be read before the listener is destroyed; afterwards nobody listens there.
  const int closed = listener->Port();
  listener.reset();
  clientSocket->Init("127.0.0.1", closed);
  ASSERT_TRUE(client->Until([this] { return client->disconnects > 0; }));
  EXPECT_EQ(clientSocket->State().mInitStateErrorMsg.substr(0, 18), "ConnectionRefused_");
  // Names under ".invalid" are reserved and never resolve.
  serverSocket->Init("no-such-host.invalid", 80);
  ASSERT_TRUE(server->Until([this] { return server->disconnects > 0; }));
  EXPECT_EQ(serverSocket->State().mInitStateErrorMsg.substr(0, 13), "HostNotFound_");
  EXPECT_FALSE(client->connected || server->connected);
}

// Otherwise nobody joins a friend whose provider shares one IPv4 address among many homes.
TEST_F(SocketTest, NamesWithBothKindsOfAddressesLeadToTheOneThatAnswers) {
  const std::string six = "::ffff:127.0.0.1";  // leads to this machine even if that has no IPv6
  const auto kept = [&](const std::string& four) {
    std::vector addresses{six, four};
    // The listener isn't in the loop here. The system completes connections to a listening port by
    // itself, which is enough for this check.
    SocketHelper::KeepOneKind(addresses, listener->Port());
    return addresses;
  };
  EXPECT_EQ(kept("127.0.0.9"), std::vector{six}) << "nobody listens there";
  // If both answer, the IPv4 address is kept, although it comes second.
  EXPECT_EQ(kept("127.0.0.1"), std::vector<std::string>{"127.0.0.1"});
}

TEST_F(SocketTest, InvalidBytesEndTheConnection) {
  client->refusal = "no sense";
  Connect();
  ASSERT_TRUE(clientSocket->Send(Bytes{1}));
  // Data received proves that the server's socket has taken over its connection; before that it
  // couldn't send.
  ASSERT_TRUE(server->Until([this] { return !server->received.empty(); }));
  serverSocket->Send(Bytes{1});
  ASSERT_TRUE(client->Until([this] { return client->disconnects > 0; }));
  EXPECT_EQ(clientSocket->State().mReceiveStateErrorMsg.substr(0, 11), "no sense t:");
  // The refusing side closes the connection, so the peer notices too.
  ASSERT_TRUE(server->Until([this] { return server->disconnects > 0; }));
}

TEST_F(SocketTest, LocalCloseIsSilent) {
  Connect();
  clientSocket->Close(CloseFlag::Local);
  // Once the peer knows of the close, a callback to the client would have had its chance to come.
  ASSERT_TRUE(server->Until([this] { return server->disconnects > 0; }));
  EXPECT_EQ(client->disconnects, 0);
  EXPECT_FALSE(clientSocket->SocketConnected());
  EXPECT_EQ(clientSocket->State().mCloseFlag, CloseFlag::Local);
}

}  // namespace
