#pragma once

#include <cstdint>
#include <random>
#include <span>
#include <string>
#include <vector>

namespace localserver {

inline constexpr int kNewcomerRank = 3;   // players below this rank fight among themselves
inline constexpr int kNewcomerSeats = 5;  // per side
inline constexpr int kOneLifeRank = 6;    // players below this rank get no battles without respawning

struct MatchVehicle {
  std::uint32_t id = 0;    // StdVehicle
  int type = 0, rank = 0;  // the rank that unlocks it
  int grade = 1;           // upgrade level
};

struct MatchPlayer {
  std::string role;
  int rank = 1;
  MatchVehicle vehicle{};
  int strength = 0;  // of the vehicle; in the ladder the player's score
};

// Players who stay together: a team, or a single player.
struct MatchUnit {
  std::string id;
  std::uint32_t mode = 0;
  std::vector<MatchPlayer> players;
  std::string guild{};  // all its units fight on the same side; empty: guilds don't matter
  bool Newcomers() const;
};

struct MatchSeat {
  std::string role;  // empty: a computer player
  std::string unit;
  int camp = 0;
  MatchVehicle vehicle{};
  std::string guild{};
};

// Distributes the units between the sides, and chooses vehicles for empty seats: first camp 0, then camp 1, `perSide`
// seats each. Requires `Fit`.
std::vector<MatchSeat> MakeSides(std::vector<MatchUnit> units, int perSide, std::span<const MatchVehicle> vehicles,
                                 std::mt19937& random);

int PeopleOf(std::span<const MatchSeat> seats, int camp);

// Whether the units can be distributed between two sides of this size.
bool Fit(std::span<const MatchUnit> units, int perSide);

}  // namespace localserver
