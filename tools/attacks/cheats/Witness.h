#pragma once

#include "localserver/battle/Battle.h"
#include "localserver/battle/VehiclePath.h"

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <utility>

// How an enemy's game sees the vehicles, by what the server passes on to it. Simpler than the game itself, which
// computes each turn.
class Witness final : public localserver::BattleClient {
public:
  // `own`: its vehicle. `liarsCamp`: whose pushes of others it counts.
  Witness(localserver::Battle& battle, int own, std::uint32_t liarsCamp)
      : battle_(battle), own_(own), liarsCamp_(liarsCamp) {}
  void Send(std::span<const std::uint8_t> package) override;
  void Close() override { closed = true; }

  localserver::Place PlaceOf(const localserver::Seat& vehicle) const;  // where it sees a vehicle now

  std::map<std::pair<int, int>, int> received;  // packages by their commands
  double pushed = 0;                            // m/s that enemies of the liar have got by pushes
  int moved = 0;                                // how often its own vehicle was stopped or moved by others
  bool closed = false;

private:
  struct Seen {
    localserver::Place at;
    float speed = 0;  // m/s; negative: backwards
    int frame = 0;
    bool follows = false;  // its reports: it has had an order since it last stopped
    std::optional<localserver::VehiclePath> path{};
  };
  Seen& Known(int vehicle);
  void Follow(int vehicle, const Seen& report);

  localserver::Battle& battle_;
  const int own_;
  const std::uint32_t liarsCamp_;
  std::map<int, Seen> seen_;
};
