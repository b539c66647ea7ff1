#pragma once

#include <cstdint>

struct StdTeamMode;

// What battles cost in fuel. Some modes only begin with it; in the others, players without fuel fight without rewards.
namespace MatchFuel {

std::int64_t CostOf(const StdTeamMode& mode);
bool IsEnough(const StdTeamMode& mode);
bool Need(const StdTeamMode& mode);  // the same; offers fuel to players who lack it

}  // namespace MatchFuel
