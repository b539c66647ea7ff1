#pragma once

#include "protocol/PROTO_TASKCOND.h"

// StdTaskComplete::completeCondition, for conditions that have no number in the protocol. Only what counts them or
// names them includes this file: a new number compiles nothing else.
inline constexpr PROTO_TASKCOND::ETaskCondType kSilverSpent{121}, kForged{122}, kRankedBattle{130};
