#pragma once

struct StdTeamMode;

// Whether the player has the fuel without which a mode doesn't begin (rules/battle/ModeFuel.h).
namespace MatchFuel {

bool IsEnough(const StdTeamMode& mode);
bool Need(const StdTeamMode& mode);  // the same; offers fuel to players who lack it

}  // namespace MatchFuel
