#pragma once

#include "net/socket/TcpSocket.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <random>

namespace localserver {

// Simulated network trouble between the server and its players. Both directions are independent of each other.
struct BadNetworkOptions {
  double delay = 0;        // latency of each direction in seconds
  double stall = 0;        // longest of the occasional pauses in which no data arrives, in seconds
  int split = 0;           // data arrives in pieces of up to this many bytes; 0: unchanged
  double drop = 0;         // the connection breaks after this many seconds; 0: never
  std::uint32_t seed = 1;  // for the random choices
};

// Passes on what the server and one player send each other, in order and with the simulated trouble. Use it on the
// loop's thread only.
class BadNetwork {
public:
  BadNetwork(std::shared_ptr<IoLoop> loop, std::shared_ptr<TcpSocket> socket, const BadNetworkOptions& options);

  bool Write(std::span<const std::uint8_t> bytes);
  void Close();                                                       // after all data written before has been sent
  void Set(const BadNetworkOptions& options) { options_ = options; }  // data in transit keeps its old delay

  // Data from the player. True if the bytes can be used at once; else `arrive` gets copies of them, piece by piece.
  using Arrive = std::function<void(std::span<std::uint8_t> piece)>;
  bool Read(std::span<const std::uint8_t> bytes, const Arrive& arrive);
  void AfterRead(std::function<void()> work);  // after all of the player's data has arrived

private:
  struct Direction {
    double free = 0;                                         // arrival time of the last data that was sent
    double stalls = 0;                                       // when the next stall begins
    std::shared_ptr<int> pieces = std::make_shared<int>(0);  // still in transit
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
