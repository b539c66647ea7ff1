/*
 * Accepts players by TCP and, if wanted, UDP, exchanges cipher keys with them and passes their
 * requests to the handlers registered by command. Accept creates a Connection and opens it;
 * received bytes then run through line_ and the PackStream to HandlePackage, which deals with
 * gateway commands at once and gives requests to Handle, directly or through the queue that Work
 * empties later. Requests count only in the state Entered, which begins when the client has
 * repeated the keys. connections_ and leaving_ own the connections, while their timers hold weak
 * pointers.
 */
#include "localserver/Server.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "protocol/PROTO_PING_PONG.h"

#include <unistd.h>

#include <algorithm>
#include <random>

namespace localserver {

using namespace PROTO_GATEWAY;

namespace {
constexpr double kKeySeconds = 30;  // time limit for the key exchange: games load at the same time
// Checked between requests, not during one: a slow handler can exceed it, and then the next
// request waits.
constexpr double kTurn = 0.005;     // s that the requests of one player may take in one turn of the loop
// Bytes of answers that a player hasn't read. Beyond this they get no more: many such players would fill the memory.
constexpr std::size_t kMostUnread = 256 << 10;
}  // namespace

// The connection must already belong to a shared_ptr, or weak_from_this would give the socket and
// the timers an empty pointer. line_ must exist before the first Send, because Write goes through
// it.
void Connection::Open(int fd) {
  host_ = OwnAddress(fd);
  sameMachine_ = !host_.empty() && PeerAddress(fd) == host_;
  socket_ = std::make_shared<TcpSocket>(server_.loop_, weak_from_this());
  socket_->Adopt(fd);
  line_.emplace(server_.loop_, socket_, server_.options_.line);
  if (server_.options_.filter) filter_ = server_.options_.filter();
  std::random_device random;
  keys_ = server_.options_.keys.value_or(std::pair{random(), random()});
  credit_ = server_.options_.requests;
  counted_ = Clock::Now();
  // The keys themselves are sent unencrypted. Nothing may follow them before the client's answer, since the client
  // couldn't tell whether it is encrypted.
  Send(NetGatePack::SerializeGate(GATE_INIT_CRYPTO, keys_.first, keys_.second));
  // Must stay after the Send: the client can't decipher anything before it has read the keys.
  InitRC4(keys_.second, keys_.first);
  After(kKeySeconds, &Connection::Doubt);
  ExpectLogin();
  if (const double drop = server_.options_.line.drop; drop > 0) After(drop, &Connection::Break);
}

void Connection::After(double seconds, void (Connection::*call)()) {
  server_.loop_->At(Clock::Now() + seconds, [weak = weak_from_this(), call] {
    if (const auto self = weak.lock()) (self.get()->*call)();
  });
}

// Closes connections that never answer the keys or never log in: they use up descriptors that other players need.
void Connection::Doubt() {
  // An answered key exchange and a login leave neither condition true, so timers needn't be
  // cancelled.
  if (state_ == Keys || (stranger_ && server_.options_.loginSeconds > 0)) Close();
}

// A login frees the network's place. A later false, as after a logout, takes a place again and
// starts a new time limit; repeating false returns early, so it can't extend the limit.
void Connection::Known(bool known) {
  if (known) return stranger_.reset();
  if (stranger_) return;
  stranger_ = server_.strangers_.Add(network_);
  ExpectLogin();
}

void Connection::ExpectLogin() {
  if (const double seconds = server_.options_.loginSeconds; seconds > 0) After(seconds, &Connection::Doubt);
}

// Unlike Close, this goes through Ended, so a player who had entered is still reported to the
// server's `left`.
void Connection::Break() {
  socket_->Close(CloseFlag::Local);
  Ended();
}

void Connection::Send(const MessageObject& message) {
  const auto send = [this](const MessageObject& said) {
    PackStream::Send(NetProtocolManager::SerializeMessageObject(said, NetProtocolManager::Sender::Server));
  };
  // The filter may turn one message into none or several. They go out through the lambda, since
  // Send would filter them again.
  if (!filter_) return send(message);
  for (const MessageObject& said : filter_(message, true)) send(said);
}

// With a filter, the packages are cut apart and deserialized so that it sees each message; what
// can't be deserialized isn't sent.
void Connection::SendPackages(std::span<std::uint8_t> packages) {
  if (!filter_) {
    PackStream::Send(packages);
    return;
  }
  PackCutter().Feed(packages, [this](TPACK_HEAD head, std::span<const std::uint8_t> body) {
    if (const auto message =
            NetProtocolManager::DeserializeMessageObject(head, body, NetProtocolManager::Sender::Server))
      Send(*message);
  });
}

// Forget comes last: it may release the last pointer to this connection, so no member may be used
// after it. Closed is set first, which stops Work and makes a later Ended return.
void Connection::Close() {
  state_ = Closed;
  line_->Close();
  server_.Forget(*this);
}

void Connection::SocketDisconnect() {
  line_->AfterRead([weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->Ended();
  });
}

// `self` keeps the connection alive after Forget, for Leave. Exchanging the state reports a player
// at most once, and not at all if the keys were never answered.
void Connection::Ended() {
  const auto self = shared_from_this();
  if (state_ == Closed) return;
  const bool entered = std::exchange(state_, Closed) == Entered;
  server_.Forget(*this);
  if (entered) server_.Leave(self);
}

// If Read returns false, the bytes are left to `later`. A fault found then can't be returned to
// the socket any more, so `later` breaks the connection itself.
bool Connection::SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) {
  if (server_.options_.wire) server_.options_.wire(false, bytes);
  const auto later = [weak = weak_from_this()](std::span<std::uint8_t> piece) {
    const auto self = weak.lock();
    std::string fault;
    if (self) self->turn_ = Clock::Now();
    if (self && self->state_ != Closed && !self->PackStream::SocketRecevied(piece, fault)) self->Break();
  };
  turn_ = Clock::Now();
  return !line_->Read(bytes, later) || PackStream::SocketRecevied(bytes, error);
}

bool Connection::Write(std::span<const std::uint8_t> bytes) {
  if (server_.options_.wire) server_.options_.wire(true, bytes);
  return line_->Write(bytes);
}

// Once a request waits, those after it must queue too, or they would overtake it. Only the first
// one queued starts a timer; Work renews it while requests remain.
void Connection::HandlePackage(TPACK_HEAD head, std::span<const std::uint8_t> body) {
  if (head.btCmdType == CMD_TYPE_GATE) return HandleGate(head.btCommand, body);
  if (state_ != Entered) return;
  if (waiting_.empty() && NeedWait() == Wait::None) return Handle(head, body);
  if (waiting_.empty()) WorkAt(Clock::Now());
  waiting_.push_back({head, Bytes(body.begin(), body.end())});
}

Connection::Wait Connection::NeedWait() {
  if (socket_->Unsent() > kMostUnread) return Wait::Pause;
  const double now = Clock::Now();
  const double most = server_.options_.requests;
  // With 20 requests per second, 0.25 s without any adds 5 to the credit, but it never exceeds 20,
  // the most that can come in a burst.
  if (most > 0) credit_ = std::min(most, credit_ + most * (now - std::exchange(counted_, now)));
  if (most > 0 && credit_ < 1) return Wait::Pause;
  if (now - turn_ >= kTurn || server_.turnTime_.IsUp(network_)) return Wait::Turn;
  // None has already paid for a request, so callers ask only when they have one to handle.
  --credit_;
  return Wait::None;
}

void Connection::WorkAt(double time) {
  due_ = time;
  server_.loop_->At(time, [weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->Work();
  });
}

void Connection::Work() {
  turn_ = Clock::Now();
  const std::size_t before = waiting_.size();
  Wait wait = Wait::None;
  while (state_ == Entered && !waiting_.empty() && (wait = NeedWait()) == Wait::None) {
    const Request next = std::move(waiting_.front());
    waiting_.pop_front();
    Handle(next.head, next.body);
  }
  if (state_ != Entered) waiting_.clear();
  // SocketBusy was true while requests waited, so the socket must be told to go on reading.
  if (waiting_.empty()) return socket_->Wake();
  constexpr double kPause = 0.05;  // s until more of their requests are handled
  if (wait == Wait::Pause) return WorkAt(Clock::Now() + kPause);
  WorkAt(waiting_.size() < before ? Clock::Now() : due_);  // those who had no turn yet keep their place
}

void Connection::Handle(TPACK_HEAD head, std::span<const std::uint8_t> body) {
  length_ = sizeof head + body.size();
  auto message = NetProtocolManager::DeserializeMessageObject(head, body, NetProtocolManager::Sender::Client);
  if (message && filter_) {
    std::vector<MessageObject> heard = filter_(std::move(*message), false);
    if (heard.empty()) return;
    message = std::move(heard.front());
  }
  const auto handler = server_.handlers_.find({head.btCmdType, head.btCommand});
  const Server::Handler& work = handler != server_.handlers_.end() ? handler->second : server_.other;
  if (!message || !work) return;
  // The time is charged to the player's network, whose account NeedWait checks before the next
  // request.
  server_.turnTime_.Measure(network_, [&] { Guard("localserver::Server", [&] { work(*this, *message); }); });
}

void Connection::HandleGate(std::uint8_t command, std::span<const std::uint8_t> body) {
  if (command == GATE_INIT_CRYPTO) {
    const auto answer = NetGatePack::DeserializeGate<3>(body);
    // A second answer is ignored, since the state is no longer Keys; a first one with wrong keys
    // closes the connection.
    if (state_ != Keys || !answer) return;
    if (std::pair{(*answer)[0], (*answer)[1]} != keys_) return Close();
    state_ = Entered;
    if (server_.options_.probeInterval > 0) After(server_.options_.probeInterval, &Connection::Probe);
    if (server_.entered) server_.entered(*this);
  } else if (command == GATE_KEEPACTIVE && server_.options_.answersHeartbeats && socket_->Unsent() <= kMostUnread) {
    if (const auto time = NetGatePack::DeserializeGate<1>(body))
      Send(NetGatePack::SerializeGate(GATE_KEEPACTIVE_RESULT, (*time)[0]));
  } else if (command == GATE_KEEPACTIVE_RESULT && !probes_.empty()) {
    const auto call = std::move(probes_.front());
    // Removed before the call, which may itself add a probe. The oldest entry belongs to the
    // answer that has just arrived.
    probes_.pop_front();
    if (call) Guard("localserver::Connection", call);
  }
}

void Connection::Probe() {
  // The empty call still takes a place in probes_, so that answers and calls stay paired.
  WhenReceived({});
  After(server_.options_.probeInterval, &Connection::Probe);
}

// Packages arrive in order and games answer each probe, so the answer confirms everything that was sent before it.
void Connection::WhenReceived(std::function<void()> call) {
  constexpr std::size_t kMostUnanswered = 1000;  // no game gets there, and each takes some memory
  // Breaks from the loop and not here, where the caller is still using the connection.
  if (probes_.size() == kMostUnanswered) After(0, &Connection::Break);
  probes_.push_back(std::move(call));
  Send(NetGatePack::SerializeGate(GATE_KEEPACTIVE, Clock::UnixTime()));
}

Server::Server(std::shared_ptr<IoLoop> loop, Options options, TurnTime turnTime)
    : loop_(std::move(loop)),
      options_(std::move(options)),
      strangers_(options_.strangers),
      turnTime_(std::move(turnTime)) {
  const int socket = options_.socket >= 0 ? options_.socket : ListenAt(options_.ip, options_.port);
  // Must exist before the UDP host, which takes its port from Port(): with port 0 the number is
  // only known now.
  listener_ = std::make_shared<Listener>(socket, [this](int fd) { Accept(fd, NetworkOf(fd)); });
  loop_->Add(listener_);
  if (options_.udp)
    udp_ = UdpHost::Listen(loop_, options_.socket >= 0 ? OwnAddress(socket) : options_.ip, Port(),
                           [this](int fd, const std::string& peer) { Accept(fd, peer); });
  if (options_.udp && !udp_)
    ReportException("localserver::Server",
                    Format("the UDP port {0} is in use, or the address isn't IPv4: battles only use TCP", Port()));
  On(PROTO_PING_PONG::PROTO_PING_PONG, PROTO_PING_PONG::CM_PING, [](Connection& player, const MessageObject& message) {
    if (const auto ping = message.Rec<PROTO_PING_PONG::TCM_PING>())
      player.Send(PROTO_PING_PONG::TSM_PONG{.clt_tick = ping->clt_tick});
  });
}

Server::~Server() {
  // No new player may arrive while the connections are closed. Each Close removes its connection
  // from the list, so the loop ends.
  listener_->Close();
  if (udp_) udp_->Close();
  while (!connections_.empty()) connections_.back()->Close();
}

void Server::Accept(int fd, const std::string& network) {
  ConnectionLimit::Place place = strangers_.Enter(network);
  if (!place) return void(close(fd));
  connections_.emplace_back(new Connection(*this));  // not by `make_shared`: its timers would keep all of its memory
  connections_.back()->network_ = network;
  connections_.back()->stranger_ = std::move(place);
  // Comes last, since Open needs the shared_ptr in the list.
  connections_.back()->Open(fd);
}

// When a thousand players leave at once, the others don't wait until it is done.
void Server::Leave(const std::shared_ptr<Connection>& connection, double since) {
  if (!left) return;
  if (!turnTime_.IsUp(connection->network_))
    return turnTime_.Measure(connection->network_, [&] { Guard("localserver::Server", [&] { left(*connection); }); });
  leaving_.push_back(connection);  // not in the loop's task: the connection holds the loop
  loop_->At(since, [this, since, alive = std::weak_ptr(alive_)] {  // those who had no time yet keep their place
    // alive_ ends with the server, so a task that runs later returns before it touches `this`.
    if (!alive.lock()) return;
    const std::shared_ptr<Connection> next = std::move(leaving_.front());
    leaving_.pop_front();
    Leave(next, since);
  });
}

void Server::Forget(Connection& connection) {
  std::erase_if(connections_, [&](const auto& one) { return one.get() == &connection; });
}

}  // namespace localserver
