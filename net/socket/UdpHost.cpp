#include "net/socket/UdpHost.h"

#include "base/Bytes.h"
#include "base/Clock.h"
#include "base/RateLimit.h"

#include <enet/enet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <random>
#include <span>

namespace {

constexpr std::size_t kPeers = 512, kPeersOfOne = 32;  // peers of a server; peers with the same address
// Unconfirmed bytes; beyond this, nothing more is read from the descriptor.
constexpr std::size_t kMostOnWay = 256 << 10;
constexpr std::size_t kMostUnread = 8 << 20;   // bytes that the user of the descriptor hasn't read
constexpr std::size_t kPacket = 1 << 14;       // bytes of the longest packet that a stream sends
constexpr std::size_t kMostWaiting = 1 << 20;  // received bytes of a peer that wait for a missing packet
constexpr double kTick = 0.01, kAnswer = 2;  // s: between two checks for retransmissions; timeout for a server's answer
constexpr double kTurn = 0.005;              // s that a host may take before it's the turn of the loop's other sources
constexpr enet_uint32 kSilence = 4000, kGivesUp = 8000;  // ms without a confirmation until a peer is dropped
constexpr enet_uint32 kSilentStranger = 1000, kStrangerGivesUp = 2000;  // the same before it is connected

// Commands that one peer may send, at once and per second. Games send some hundred, but a server that handles all that
// fit through its line has no time for anything else.
constexpr double kBurst = 4000, kPerSecond = 1000;

std::size_t CountCommands(std::span<const std::uint8_t> commands) {
  std::size_t count = 0;
  while (!commands.empty()) {
    ++count;
    const int kind = commands[0] & ENET_PROTOCOL_COMMAND_MASK;
    std::size_t size = enet_protocol_command_size(commands[0]);
    if (size == 0 || size > commands.size()) break;
    if (kind >= ENET_PROTOCOL_COMMAND_SEND_RELIABLE && kind != ENET_PROTOCOL_COMMAND_BANDWIDTH_LIMIT &&
        kind != ENET_PROTOCOL_COMMAND_THROTTLE_CONFIGURE) {  // data follows, of this length
      const std::size_t at = kind == ENET_PROTOCOL_COMMAND_SEND_RELIABLE ? 4 : 6;
      size += std::size_t(commands[at] << 8 | commands[at + 1]);
    }
    commands = commands.subspan(std::min(size, commands.size()));
  }
  return count;
}

// Whether a datagram is ignored: it's lost on purpose, or a known peer hasn't sent it or sends too much.
int Ignores(ENetHost* host, ENetEvent*) {
  static thread_local std::minstd_rand random(1);
  if (UdpHost::loses > 0 && std::uniform_real_distribution(0.0, 1.0)(random) < UdpHost::loses) return 1;
  const std::span datagram(host->receivedData, host->receivedDataLength);
  if (datagram.size() < 2) return 1;
  const unsigned head = unsigned(datagram[0] << 8 | datagram[1]);
  const std::size_t number = head & ENET_PROTOCOL_MAXIMUM_PEER_ID;
  if (number >= host->peerCount) return 0;  // it wants to connect
  ENetPeer& peer = host->peers[number];
  // The checksum includes the connection's random id, which replaces it there.
  const std::size_t sumAt = head & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? 4 : 2, begin = sumAt + 4;
  if (datagram.size() < begin) return 1;
  const ENetBuffer signedParts[]{{.data = datagram.data(), .dataLength = sumAt},
                                 {.data = &peer.connectID, .dataLength = 4},
                                 {.data = datagram.data() + begin, .dataLength = datagram.size() - begin}};
  const enet_uint32 sum = enet_crc32(signedParts, std::size(signedParts));
  if (std::memcmp(&sum, &datagram[sumAt], 4) != 0) return 1;
  return !static_cast<RateLimit*>(peer.data)->Take(Clock::Now(), double(CountCommands(datagram.subspan(begin))));
}

std::string AddressOf(const ENetPeer& peer) {
  char text[64] = "";
  enet_address_get_host_ip(&peer.address, text, sizeof text);
  return text;
}

}  // namespace

// Passes data between a peer and the descriptor of its user.
class UdpHost::Stream final : public IoLoop::Source {
public:
  Stream(ENetPeer* peer, int fd) : peer_(peer), fd_(fd) {}
  ~Stream() override {
    if (fd_ >= 0) close(fd_);
  }

  void Take(std::span<const std::uint8_t> bytes) {
    if (fd_ < 0) return;
    rest_.insert(rest_.end(), bytes.begin(), bytes.end());
    Write();
  }
  void End() { peer_ = nullptr; }  // data that has arrived is still written

private:
  pollfd Wanted() override {
    if (fd_ < 0 || (!peer_ && rest_.empty())) {
      if (fd_ >= 0) close(std::exchange(fd_, -1));
      return {-1, 0, 0};
    }
    return {fd_, short((peer_ && onWay_ < kMostOnWay ? POLLIN : 0) | (rest_.empty() ? 0 : POLLOUT)), 0};
  }
  void Ready(short events) override {
    if (events & POLLOUT) Write();
    if (events & ~POLLOUT) Read();
  }

  void Read() {
    static thread_local std::array<std::uint8_t, kPacket> buffer;
    const ssize_t count = recv(fd_, buffer.data(), buffer.size(), 0);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (count <= 0) return HangUp();
    if (!peer_) return;
    ENetPacket* packet = enet_packet_create(buffer.data(), std::size_t(count), ENET_PACKET_FLAG_RELIABLE);
    packet->userData = &onWay_;
    packet->freeCallback = [](ENetPacket* sent) { *static_cast<std::size_t*>(sent->userData) -= sent->dataLength; };
    onWay_ += std::size_t(count);
    if (enet_peer_send(peer_, 0, packet) < 0) enet_packet_destroy(packet);
    enet_host_flush(peer_->host);
  }
  void Write() {
    while (!rest_.empty()) {
      const ssize_t count = send(fd_, rest_.data(), rest_.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
      if (count < 0 && errno == EAGAIN && rest_.size() < kMostUnread) return;
      if (count < 0) return HangUp();
      rest_.erase(rest_.begin(), rest_.begin() + count);
    }
  }
  void HangUp() {
    rest_.clear();
    if (fd_ >= 0) close(std::exchange(fd_, -1));
    if (peer_) enet_peer_disconnect_later(std::exchange(peer_, nullptr), 0);
  }

  ENetPeer* peer_;  // null: disconnected
  int fd_;
  std::size_t onWay_ = 0;  // bytes that the peer hasn't confirmed
  Bytes rest_;             // received, but not yet read by the user of the descriptor
};

UdpHost::UdpHost(const std::shared_ptr<IoLoop>& loop, _ENetHost* host, Opened opened)
    : loop_(loop), host_(host), opened_(std::move(opened)), limits_(host->peerCount, RateLimit(kBurst, kPerSecond)) {
  host_->intercept = Ignores;
  for (std::size_t i = 0; i < host_->peerCount; ++i) host_->peers[i].data = &limits_[i];
  host_->duplicatePeers = kPeersOfOne;
  host_->maximumPacketSize = kPacket;
  host_->maximumWaitingData = kMostWaiting;
  // Includes the connection's random id, so that nobody else can send in a peer's name.
  host_->checksum = enet_crc32;
}

UdpHost::~UdpHost() {
  for (const auto& [peer, stream] : streams_) enet_peer_disconnect_now(peer, 0);
  enet_host_destroy(host_);  // before the streams, whose bytes its packets count
}

std::shared_ptr<UdpHost> UdpHost::Listen(const std::shared_ptr<IoLoop>& loop, const std::string& ip, int port,
                                         Opened opened) {
  ENetAddress address{.host = ENET_HOST_ANY, .port = enet_uint16(port)};
  // It only knows IPv4. At "::", those who have that can connect, and all others use TCP.
  if (ip != "::" && enet_address_set_host_ip(&address, ip.c_str()) < 0) return nullptr;
  ENetHost* host = enet_host_create(&address, kPeers, 1, 0, 0);
  if (!host) return nullptr;
  std::shared_ptr<UdpHost> made(new UdpHost(loop, host, std::move(opened)));
  made->Start();
  return made;
}

void UdpHost::Connect(const std::shared_ptr<IoLoop>& loop, const SocketHelper::Address& address, Opened opened) {
  ENetHost* host = address.Family() == AF_INET ? enet_host_create(nullptr, 1, 1, 0, 0) : nullptr;
  if (!host) return opened(-1, "");
  const auto& v4 = *reinterpret_cast<const sockaddr_in*>(&address.storage);
  const ENetAddress to{.host = v4.sin_addr.s_addr, .port = ntohs(v4.sin_port)};
  ENetPeer* peer = enet_host_connect(host, &to, 1, 0);
  std::shared_ptr<UdpHost> made(new UdpHost(loop, host, std::move(opened)));
  made->Start();
  enet_host_flush(host);
  loop->At(Clock::Now() + kAnswer, [weak = made->weak_from_this(), peer] {
    const auto self = weak.lock();
    if (!self || self->streams_.contains(peer) || self->closes_) return;
    self->closes_ = true;
    enet_peer_reset(peer);
    self->opened_(-1, "");
  });
  made->Tick();
}

int UdpHost::Port() const { return host_->address.port; }

void UdpHost::Start() {
  if (const auto loop = loop_.lock()) loop->Add(shared_from_this());
}

pollfd UdpHost::Wanted() {
  const bool over = closes_ && streams_.empty();
  return {over ? -1 : host_->socket, short(pauses_ ? 0 : POLLIN), 0};
}

bool UdpHost::IsBusy() const {
  return std::ranges::any_of(std::span(host_->peers, host_->peerCount),
                             [](const ENetPeer& peer) { return peer.state != ENET_PEER_STATE_DISCONNECTED; });
}

void UdpHost::Tick() {
  const auto loop = loop_.lock();
  if (!loop || std::exchange(ticks_, true)) return;
  loop->At(Clock::Now() + kTick, [weak = weak_from_this()] {
    const auto self = weak.lock();
    if (!self) return;
    self->ticks_ = self->pauses_ = false;
    self->Serve();
  });
}

void UdpHost::Serve() {
  const double end = Clock::Now() + kTurn;
  ENetEvent event;
  while (enet_host_service(host_, &event, 0) > 0) {
    const auto stream = streams_.find(event.peer);
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      Open(event.peer);
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
      if (stream != streams_.end()) stream->second->Take({event.packet->data, event.packet->dataLength});
      enet_packet_destroy(event.packet);
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT && stream != streams_.end()) {
      stream->second->End();
      streams_.erase(stream);
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT && host_->peerCount == 1 && !std::exchange(closes_, true)) {
      opened_(-1, "");  // refused
    }
    if (Clock::Now() < end) continue;
    pauses_ = true;  // until the next tick: they arrive as fast as they are handled
    break;
  }
  // Connects that nobody confirms mustn't keep their places, since the sender's address may be forged.
  for (ENetPeer& peer : std::span(host_->peers, host_->peerCount))
    if (peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT || peer.state == ENET_PEER_STATE_CONNECTION_PENDING)
      enet_peer_timeout(&peer, 0, kSilentStranger, kStrangerGivesUp);
  if (!ticks_ && IsBusy()) Tick();
}

void UdpHost::Open(_ENetPeer* peer) {
  int ends[2];
  const auto loop = loop_.lock();
  if (!loop || closes_ || socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0, ends) < 0)
    return enet_peer_disconnect(peer, 0);
  enet_peer_timeout(peer, 0, kSilence, kGivesUp);
  const auto stream = std::make_shared<Stream>(peer, ends[0]);
  streams_.emplace(peer, stream);
  loop->Add(stream);
  if (host_->peerCount == 1) closes_ = true;  // a client's host ends with its one stream
  opened_(ends[1], AddressOf(*peer));
}
