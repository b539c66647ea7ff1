#pragma once

struct StdTeamMode;

// What the player needs for modes that take fuel.
namespace MatchFuel {

bool IsEnough(const StdTeamMode& mode);
bool Need(const StdTeamMode& mode);  // the same; offers fuel to players who lack it

}  // namespace MatchFuel
