#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <vector>

// Some properties have no values of their own in the sheets, since each is a fixed share of another one: who is faster
// is also faster in turns, and who sees further also sees helicopters further. Adds those that follow one of the list.
void AddFollowingProps(std::vector<PROTO_ARENA_LOGIC::TProp>& props);
