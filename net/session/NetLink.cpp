/*
 * Collects what a connection receives and hands it to the session in batches. SocketRecevied lets
 * the stream process a chunk, during which HandlePackage and GatewayCommand fill `fresh_` without
 * a lock. The result is then merged into `news_` under the lock, and Take swaps it out. The count
 * of unhandled bytes links both sides: it makes the socket pause, and Take wakes it again.
 */
#include "net/session/NetLink.h"

#include "base/Clock.h"
#include "net/codec/NetGatePack.h"
#include "net/codec/NetProtocolManager.h"

#include <utility>

using namespace PROTO_GATEWAY;

namespace {
constexpr std::size_t kMostUnhandled = 8 << 20;  // bytes that the game hasn't handled; nothing is received beyond this
}

std::shared_ptr<NetLink> NetLink::Connect(const std::shared_ptr<IoLoop>& loop, const std::string& ip, int port,
                                          bool udp) {
  // The link must already be owned by a shared pointer, because the socket is given it.
  auto link = std::make_shared<NetLink>();
  link->socket_ = std::make_shared<TcpSocket>(loop, link);
  if (udp)
    link->socket_->InitUdp(ip, port);
  else
    link->socket_->Init(ip, port);
  return link;
}

void NetLink::Take(News& news) {
  // The emptied vector keeps its memory and goes back into `news`, so the swap below hands it to
  // the receiving side for the next messages.
  std::vector<Received> messages = std::move(news.messages);
  messages.clear();
  news = {};
  news.messages = std::move(messages);
  std::unique_lock hold(lock_);
  std::swap(news, news_);
  // The old count decides: the socket needs waking only if it had reached the limit.
  if (std::exchange(unhandled_, 0) < kMostUnhandled) return;
  // SocketBusy takes the same lock, which isn't recursive, so the socket is woken without it.
  hold.unlock();
  socket_->Wake();
}

bool NetLink::SocketBusy() const {
  std::scoped_lock hold(lock_);
  return unhandled_ >= kMostUnhandled;
}

TPACK_HEAD NetLink::LastHead() const {
  std::scoped_lock hold(lock_);
  return lastHead_;
}

std::size_t NetLink::ReceiveLenght() const {
  std::scoped_lock hold(lock_);
  return waiting_;
}

void NetLink::SocketConnected() {
  std::scoped_lock hold(lock_);
  news_.connected = true;
}

void NetLink::SocketDisconnect() {
  std::scoped_lock hold(lock_);
  news_.closed = true;
}

bool NetLink::SocketRecevied(std::span<std::uint8_t> bytes, std::string& error) {
  const bool good = PackStream::SocketRecevied(bytes, error);
  std::scoped_lock hold(lock_);
  // All received bytes count, also those of packages that are incomplete or give no message.
  unhandled_ += bytes.size();
  lastHead_ = Cutter().LastHead();
  waiting_ = Cutter().Waiting();
  // `exchange` resets the fresh values, so the next chunk doesn't report them twice. The merge
  // also happens when the stream reported an error, so messages before it aren't lost.
  news_.keyed |= std::exchange(fresh_.keyed, false);
  news_.gateFailures += std::exchange(fresh_.gateFailures, 0);
  if (const int answers = std::exchange(fresh_.heartbeatAnswers, 0)) {
    news_.heartbeatAnswers += answers;
    news_.heartbeatTime = fresh_.heartbeatTime;
  }
  auto &from = fresh_.messages, &to = news_.messages;
  // Swapping is enough if the session has taken everything; otherwise the new messages are
  // appended, which keeps their order of arrival.
  if (to.empty())
    to.swap(from);
  else
    to.insert(to.end(), std::move_iterator(from.begin()), std::move_iterator(from.end()));
  from.clear();
  return good;
}

// The general decoder comes first. What it can't turn into a message is tried as a gateway
// command, and only a gateway package that fails there too is counted.
void NetLink::HandlePackage(TPACK_HEAD head, std::span<const std::uint8_t> body) {
  if (auto message = NetProtocolManager::DeserializeMessageObject(head, body))
    fresh_.messages.push_back({std::move(*message), Clock::Now()});
  else if (head.btCmdType == CMD_TYPE_GATE && !GatewayCommand(head.btCommand, body))
    ++fresh_.gateFailures;
}

bool NetLink::GatewayCommand(std::uint8_t command, std::span<const std::uint8_t> body) {
  if (command == GATE_INIT_CRYPTO) {
    const auto keys = NetGatePack::DeserializeGate<2>(body);
    if (!keys) return false;
    const auto [unDecode, unEncode] = *keys;
    // The answer is the first packet that is encrypted with the new keys.
    InitRC4(unDecode, unEncode);
    Send(NetGatePack::SerializeGate(GATE_INIT_CRYPTO, unDecode, unEncode, 0));
    fresh_.keyed = true;
    return true;
  }
  const auto time = NetGatePack::DeserializeGate<1>(body);
  if (!time) return false;
  // The answer goes out from here, so it doesn't wait for the game's next frame. The session gets
  // the time as a message as well.
  if (command == GATE_KEEPACTIVE) {
    Send(NetGatePack::SerializeGate(GATE_KEEPACTIVE_RESULT, (*time)[0]));
    fresh_.messages.push_back({MessageObject::New(CMD_TYPE_GATE, command, (*time)[0]), Clock::Now()});
  } else if (command == GATE_KEEPACTIVE_RESULT) {
    // The gateway echoes whole seconds, so this is up to a second too long.
    ++fresh_.heartbeatAnswers;
    // A heartbeat sent at 100.9 s carries 100, so an answer at 101.1 s gives 101100 - 100000 =
    // 1100 ms, though it took 200.
    fresh_.heartbeatTime = Clock::UnixMilliseconds() - std::int64_t((*time)[0]) * 1000;
  } else {
    return false;
  }
  return true;
}
