#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace localserver {

// Opening times of the special modes, permitted vehicles, and the number of rewarded battles per day:
// data/server/calendar.tsv. Modes that aren't listed there are always open. `mode` is an EMatchMode.
class Calendar {
public:
  static constexpr const char* kFile = "calendar.tsv";
  explicit Calendar(Lobby& lobby) : lobby_(lobby) {}

  std::vector<PROTO_TEAM::TDayModel> Week() const;
  // Refuses closed modes and forbidden vehicles (StdVehicle).
  void Need(std::uint32_t mode, std::uint32_t vehicle) const;

  bool IsOpen(std::uint32_t mode) const;
  // Begin and end of the current or next opening in Unix time. Empty: it never opens, or isn't listed.
  std::optional<std::pair<std::int64_t, std::int64_t>> Opening(std::uint32_t mode) const;
  void OpenFor(std::uint32_t mode, std::int64_t seconds);  // for tests: ignores the opening times

  std::vector<PROTO_TEAM::TPVEDATE> Runs(const Player& player) const;
  // After a battle that took so long. False: the day's rewarded battles were used up.
  bool CountRun(const Player& player, std::uint32_t mode, std::int64_t seconds = 0) const;

  bool IsHot(std::uint32_t mode, std::int64_t unixTime) const;  // battles that begin then give more rewards

  // Number of the player's victories on this difficulty, from 1 to 3.
  static Counter Victories(const Player& player, std::uint32_t mode, int difficulty);
  static std::vector<std::uint32_t> Victories(const Player& player, std::uint32_t mode);  // by difficulty
  static Counter BestWave(const Player& player);  // the highest wave that the player has reached in the endless mode

private:
  bool IsListed(std::uint32_t mode) const;

  Lobby& lobby_;
  std::map<std::uint32_t, std::pair<std::int64_t, std::int64_t>> opened_;
};

// Tells the game how many battles the player has left today in each of these modes.
void SendRuns(const Player& player);

}  // namespace localserver
