#pragma once

#include "base/Bytes.h"
#include "base/Clock.h"
#include "core/event/MessageObject.h"
#include "localserver/BadNetwork.h"
#include "localserver/Listener.h"
#include "localserver/NetworkLimits.h"
#include "net/codec/NetGatePack.h"
#include "net/codec/NetProtocolManager.h"
#include "net/socket/PackStream.h"
#include "net/socket/UdpHost.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace localserver {

class Server;

// For tests: what arrives instead of a message from or to a player. None: it is lost.
using MessageFilter = std::function<std::vector<MessageObject>(MessageObject message, bool sent)>;

// The gateway end of one player's connection: exchanges the keys, deciphers, answers heartbeats, and probes the player.
class Connection final : public PackStream, public std::enable_shared_from_this<Connection> {
public:
  explicit Connection(Server& server) : server_(server) {}

  using PackStream::Send;
  void Send(const MessageObject& message);
  template <class T>
  requires requires { &T::kRecord; }
  void Send(T record) {
    Send(NetProtocolManager::MessageOf(std::move(record)));
  }
  template <class Type, class Command> void Send(Type type, Command command) {
    Send(MessageObject::New(type, command));
  }
  // Packages that have been serialized already, since several players get them.
  void SendPackages(std::span<std::uint8_t> packages);
  const std::string& Host() const { return host_; }  // the server's address, as the player reached it
  void SetHost(std::string host) { host_ = std::move(host); }
  const std::string& Network() const { return network_; }  // the player's
  std::size_t Length() const { return length_; }           // of the request that is being handled, in bytes
  bool FromSameMachine() const { return sameMachine_; }
  // Applies from now on. `drop` can only be set for all players together.
  void SetLine(const BadNetworkOptions& options) { line_->Set(options); }
  // Calls once the player's game has received everything that was sent until now; never if the connection drops before.
  void WhenReceived(std::function<void()> call);
  // Closes the connection after everything sent before has been written; the server's `left` isn't called.
  void Close();
  // Whether the player has logged in. The time without a login is limited, and so is the number of such connections per
  // network.
  void Known(bool known);

private:
  friend class Server;
  void Open(int fd);
  void After(double seconds, void (Connection::*call)());  // unless the connection ends before
  void ExpectLogin();
  void Doubt();
  void Probe();
  void Break();                           // closes a faulty or silent connection
  void Ended();                           // the player has disconnected
  enum class Wait { None, Turn, Pause };  // for the next turn of the loop, or for a while
  Wait NeedWait();                        // None: the player's next request can be handled
  void WorkAt(double time);
  void Work();
  void Handle(TPACK_HEAD head, std::span<const std::uint8_t> body);

  void SocketConnected() override {}
  void SocketDisconnect() override;
  bool SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) override;
  bool SocketBusy() const override { return !waiting_.empty(); }
  void HandlePackage(TPACK_HEAD head, std::span<const std::uint8_t> body) override;
  void HandleGate(std::uint8_t command, std::span<const std::uint8_t> body);
  bool Write(std::span<const std::uint8_t> bytes) override;

  Server& server_;
  std::string host_, network_;
  bool sameMachine_ = false;
  ConnectionLimit::Place stranger_;  // counts the connection until the player has logged in
  std::optional<BadNetwork> line_;
  MessageFilter filter_;
  std::pair<std::uint32_t, std::uint32_t> keys_;
  enum { Keys, Entered, Closed } state_ = Keys;  // waiting for the answer to the keys; in use; closed

  // A connection with too many requests at once waits: nothing more is read from it until this has been handled.
  struct Request {
    TPACK_HEAD head;
    Bytes body;
  };
  std::deque<Request> waiting_;
  std::size_t length_ = 0;
  double credit_ = 0, counted_ = 0;  // requests that the player may make at once, and when that was calculated
  double turn_ = 0;                  // since when the player's requests have been handled in this turn of the loop
  double due_ = 0;                   // when the waiting requests are handled
  std::deque<std::function<void()>> probes_;  // calls that wait for the answers to unanswered probes
};

// A game server for one machine: listens, answers pings, and calls the handler of every other command. All of it
// happens on the thread that turns the loop, which several servers may share. Destroy it there, or after that thread
// has ended.
class Server {
public:
  using Handler = std::function<void(Connection&, const MessageObject&)>;

  struct Options {
    std::string ip = "127.0.0.1";
    int port = 0;      // 0: a free one
    bool udp = false;  // players can also connect by UDP
    int socket = -1;   // a socket that already listens; replaces ip and port
    BadNetworkOptions line{};
    double probeInterval = 30;      // seconds between two probes of a player; 0: none
    double loginSeconds = 0;        // time limit for the login; 0: none
    int strangers = 0;              // connections per network that haven't logged in; 0: unlimited
    int requests = 0;               // handled per second and player; 0: unlimited
    bool answersHeartbeats = true;  // false: a gateway that hangs behind an open connection
    // For data to and from the player; random if not given.
    std::optional<std::pair<std::uint32_t, std::uint32_t>> keys{};
    std::function<MessageFilter()> filter{};  // makes one for each player
    // Sees all bytes as they are transmitted.
    std::function<void(bool sent, std::span<const std::uint8_t> bytes)> wire{};
  };

  Server(std::shared_ptr<IoLoop> loop, Options options) : Server(loop, std::move(options), TurnTime(loop)) {}
  Server(std::shared_ptr<IoLoop> loop, Options options, TurnTime turnTime);
  ~Server();
  int Port() const { return listener_->Port(); }
  bool HasUdp() const { return udp_ != nullptr; }  // at the same port

  // Each command has one handler: a new one replaces it.
  template <class Type, class Command> void On(Type type, Command command, Handler handler) {
    handlers_[{std::uint32_t(type), std::uint32_t(command)}] = std::move(handler);
  }
  std::function<void(Connection&)> entered;  // the keys are exchanged: time to send the ready message
  std::function<void(Connection&)> left;     // the player has disconnected, or the connection has broken
  Handler other;                             // gets the commands that have no handler

  const std::vector<std::shared_ptr<Connection>>& Connections() const { return connections_; }

private:
  friend class Connection;
  void Accept(int fd, const std::string& network);
  void Forget(Connection& connection);
  void Leave(const std::shared_ptr<Connection>& connection, double since = Clock::Now());

  const std::shared_ptr<IoLoop> loop_;
  const Options options_;
  ConnectionLimit strangers_;
  const TurnTime turnTime_;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  std::map<std::pair<std::uint32_t, std::uint32_t>, Handler> handlers_;
  std::vector<std::shared_ptr<Connection>> connections_;
  std::deque<std::shared_ptr<Connection>> leaving_;  // closed; their players leave in the loop's next turns
  std::shared_ptr<Listener> listener_;
  std::shared_ptr<UdpHost> udp_;
};

}  // namespace localserver
