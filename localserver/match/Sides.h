#pragma once

#include <cstdint>
#include <random>
#include <span>
#include <string>
#include <vector>

namespace localserver {

inline constexpr int kNewcomerRank = 3;   // below it players fight among themselves
inline constexpr int kNewcomerSeats = 5;  // on each side

struct MatchVehicle {
  std::uint32_t id = 0;    // StdVehicle
  int type = 0, rank = 0;  // the rank that unlocks it
  int grade = 1;           // its upgrade level
};

struct MatchPlayer {
  std::string role;
  int rank = 1;
  MatchVehicle vehicle{};
  int strength = 0;  // of the vehicle; in the ladder the player's score there
};

// A group that fights together: a team, or one player.
struct MatchUnit {
  std::string id;
  std::uint32_t mode = 0;
  std::vector<MatchPlayer> players;
  std::string guild{};  // never split between the sides; empty: none counts
  bool Newcomers() const;
};

struct MatchSeat {
  std::string role;  // empty: the game drives
  std::string unit;
  int camp = 0;
  MatchVehicle vehicle{};
  std::string guild{};
};

// Distributes the units among the sides, and chooses vehicles for empty seats: camp 0 first, `perSide` seats each. The
// units must fit.
std::vector<MatchSeat> MakeSides(std::vector<MatchUnit> units, int perSide, std::span<const MatchVehicle> vehicles,
                                 std::mt19937& random);

int PeopleOf(std::span<const MatchSeat> seats, int camp);

// Whether units can be dealt to two sides of that size.
bool Fit(std::span<const MatchUnit> units, int perSide);

}  // namespace localserver
