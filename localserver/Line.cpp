/*
 * Delays what the server sends by booking copies of it on the loop. Write moves free_ only
 * forwards and Later books work for that time, so no piece, nor the final Close, is booked ahead
 * of earlier data.
 */
#include "localserver/Line.h"

#include "base/Bytes.h"
#include "base/Clock.h"

#include <algorithm>

namespace localserver {

Line::Line(std::shared_ptr<IoLoop> loop, std::shared_ptr<TcpSocket> socket, const LineOptions& options)
    : loop_(std::move(loop)), socket_(std::move(socket)), options_(options), random_(options.seed) {}

bool Line::Write(std::span<const std::uint8_t> bytes) {
  const bool bad = options_.delay > 0 || options_.stall > 0 || options_.split > 0;
  if (!bad && free_ <= Clock::Now()) return socket_->Send(bytes);
  // With a delay of 0.1 s, writes at 5.00 and 5.02 leave at 5.10 and 5.12. If a stall moves the
  // first to 5.30, the second is also booked for 5.30.
  free_ = std::max(free_, Clock::Now() + options_.delay);
  if (options_.stall > 0 && Random(1) < 0.05) free_ += Random(options_.stall);
  while (!bytes.empty()) {
    std::size_t length = bytes.size();
    if (options_.split > 0) length = std::min<std::size_t>(length, 1 + random_() % std::uint32_t(options_.split));
    Later([socket = socket_, piece = Bytes(bytes.begin(), bytes.begin() + std::ptrdiff_t(length))] {
      socket->Send(piece);
    });
    bytes = bytes.subspan(length);
    if (options_.split > 0) free_ += 0.001;  // so that the other side really reads them one by one
  }
  return true;
}

void Line::Close() {
  if (free_ <= Clock::Now()) return socket_->Close(CloseFlag::Local);
  Later([socket = socket_] { socket->Close(CloseFlag::Local); });
}

void Line::Later(std::function<void()> work) { loop_->At(free_, std::move(work)); }

}  // namespace localserver
