#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace localserver {

// Opening times of the special modes, permitted vehicles, and the number of rewarded battles a day:
// data/server/calendar.tsv. Modes that aren't listed there are always open. Modes are EMatchModes.
class Calendar {
public:
  explicit Calendar(Lobby& lobby) : lobby_(lobby) {}

  std::vector<PROTO_TEAM::TDayModel> Week() const;
  void Need(std::uint32_t mode, std::uint32_t vehicle) const;  // refuses what can't fight now; a StdVehicle

  bool IsOpen(std::uint32_t mode) const;
  // The current opening, or else the next; Unix time. Empty: the mode isn't listed.
  std::optional<std::pair<std::int64_t, std::int64_t>> Opening(std::uint32_t mode) const;
  void OpenFor(std::uint32_t mode, std::int64_t seconds);  // whatever its hours are: for trying it

  std::vector<PROTO_TEAM::TPVEDATE> Runs(const Player& player) const;
  bool CountRun(const Player& player, std::uint32_t mode) const;  // false: they have had all of today's

  bool IsHot(std::uint32_t mode, std::int64_t unixTime) const;  // battles that begin then have higher rewards

  // How often they have won there, ever, by how hard it was: 1 to 3.
  static Counter Victories(const Player& player, std::uint32_t mode, int difficulty);
  static std::vector<std::uint32_t> Victories(const Player& player, std::uint32_t mode);  // the easy ones first
  static Counter BestWave(const Player& player);  // that they have reached in the endless mode

private:
  Lobby& lobby_;
  std::map<std::uint32_t, std::pair<std::int64_t, std::int64_t>> opened_;
};

}  // namespace localserver
