#pragma once

#include "net/socket/TcpSocket.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <random>

namespace localserver {

// How bad the network between server and players is. Each way has its own troubles.
struct BadNetworkOptions {
  double delay = 0;        // seconds that everything needs to the other side
  double stall = 0;        // sometimes nothing gets through for up to this many seconds
  int split = 0;           // data arrives in pieces of up to this many bytes; 0: unchanged
  double drop = 0;         // the connection breaks after this many seconds; 0: never
  std::uint32_t seed = 1;  // of the random choices
};

// Carries what the server and one player send each other, as badly as asked, in order. Belongs to the loop's thread.
class BadNetwork {
public:
  BadNetwork(std::shared_ptr<IoLoop> loop, std::shared_ptr<TcpSocket> socket, const BadNetworkOptions& options);

  bool Write(std::span<const std::uint8_t> bytes);
  void Close();                                                       // once everything written before has left
  void Set(const BadNetworkOptions& options) { options_ = options; }  // what is on its way arrives as it would have

  // Data from the player. True if the bytes can be used at once; else `arrive` gets copies of them, piece by piece.
  using Arrive = std::function<void(std::span<std::uint8_t> piece)>;
  bool Read(std::span<const std::uint8_t> bytes, const Arrive& arrive);
  void AfterRead(std::function<void()> work);  // once all their data has arrived

private:
  struct Direction {
    double free = 0;                                         // when the last of what was sent arrives
    double stalls = 0;                                       // when the next stall begins
    std::shared_ptr<int> pieces = std::make_shared<int>(0);  // that are on their way
  };
  bool Bad() const { return options_.delay > 0 || options_.stall > 0 || options_.split > 0; }
  void Carry(Direction& way, std::span<const std::uint8_t> bytes, const Arrive& arrive);
  double Random(double most) { return std::uniform_real_distribution(0.0, most)(random_); }

  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<TcpSocket> socket_;
  BadNetworkOptions options_;
  std::minstd_rand random_;
  Direction out_, in_;
};

}  // namespace localserver
