/*
 * Imitates a slow, stalling connection around a TcpSocket by delaying and splitting the bytes in
 * both directions. Carry queues pieces on the loop, and each direction keeps the time of its
 * latest delivery and a count of pieces under way. While that count isn't zero, later data,
 * closing and follow-up work queue behind it, so nothing overtakes.
 */
#include "localserver/BadNetwork.h"

#include "base/Bytes.h"
#include "base/Clock.h"

#include <algorithm>

namespace localserver {

BadNetwork::BadNetwork(std::shared_ptr<IoLoop> loop, std::shared_ptr<TcpSocket> socket,
                       const BadNetworkOptions& options)
    : loop_(std::move(loop)), socket_(std::move(socket)), options_(options), random_(options.seed) {}

// Pieces are delivered one by one without extra delay, so a connection can catch up.
void BadNetwork::Carry(Direction& way, std::span<const std::uint8_t> bytes, const Arrive& arrive) {
  // The time never moves back: if free is 10.5, then at 10.2 with a delay of 0.1 it stays 10.5.
  way.free = std::max(way.free, Clock::Now() + options_.delay);
  if (options_.stall > 0 && Clock::Now() >= way.stalls) {  // however much is sent meanwhile
    way.free += Random(options_.stall);
    way.stalls = way.free + Random(2);
  }
  while (!bytes.empty()) {
    std::size_t length = bytes.size();
    // A split of 3 gives pieces of 1 to 3 bytes.
    if (options_.split > 0) length = std::min<std::size_t>(length, 1 + random_() % std::uint32_t(options_.split));
    ++*way.pieces;
    loop_->At(way.free, [arrive, pieces = way.pieces,
                         piece = Bytes(bytes.begin(), bytes.begin() + std::ptrdiff_t(length))]() mutable {
      --*pieces;
      arrive(piece);
    });
    bytes = bytes.subspan(length);
  }
}

bool BadNetwork::Write(std::span<const std::uint8_t> bytes) {
  if (!Bad() && *out_.pieces == 0) return socket_->Send(bytes);
  Carry(out_, bytes, [socket = socket_](std::span<std::uint8_t> piece) { socket->Send(piece); });
  return true;
}

void BadNetwork::Close() {
  if (*out_.pieces == 0) return socket_->Close(CloseFlag::Local);
  loop_->At(out_.free, [socket = socket_] { socket->Close(CloseFlag::Local); });
}

// True means that the caller handles the bytes itself now; false means that they come later
// through arrive.
bool BadNetwork::Read(std::span<const std::uint8_t> bytes, const Arrive& arrive) {
  if (!Bad() && *in_.pieces == 0) return true;
  Carry(in_, bytes, arrive);
  return false;
}

void BadNetwork::AfterRead(std::function<void()> work) {
  if (*in_.pieces == 0)
    work();
  else
    loop_->At(in_.free, std::move(work));
}

}  // namespace localserver
