#pragma once

#include "net/socket/TcpSocket.h"

#include <cstdint>
#include <random>

namespace localserver {

// How bad the network between server and players is.
struct LineOptions {
  double delay = 0;        // seconds that everything from the server needs
  double stall = 0;        // every now and then nothing gets through for up to so many seconds
  int split = 0;           // what is sent arrives in pieces of up to so many bytes; 0: as it comes
  double drop = 0;         // the connection breaks after so many seconds; 0: never
  std::uint32_t seed = 1;  // of the random choices
};

// Carries what the server sends to one player, as badly as asked, in order. Belongs to the loop's thread.
class Line {
public:
  Line(std::shared_ptr<IoLoop> loop, std::shared_ptr<TcpSocket> socket, const LineOptions& options);

  bool Write(std::span<const std::uint8_t> bytes);
  void Close();  // once everything written before has left
  void Set(const LineOptions& options) { options_ = options; }  // what was written before arrives as it would have

private:
  void Later(std::function<void()> work);
  double Random(double most) { return std::uniform_real_distribution(0.0, most)(random_); }

  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<TcpSocket> socket_;
  LineOptions options_;
  std::minstd_rand random_;
  double free_ = 0;  // when the last of what was written arrives
};

}  // namespace localserver
