#pragma once

struct StdTeamMode;

// What the player needs for modes that take fuel.
namespace MatchFuel {

bool IsEnough(const StdTeamMode& mode);
bool Need(const StdTeamMode& mode);  // the same; who hasn't enough is asked whether they buy some

}  // namespace MatchFuel
