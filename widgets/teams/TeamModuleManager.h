#pragma once

#include "core/state/LoginDatas.h"
#include "state/match/team/TeamRecord.h"

// The team for the endless mode. It is another one than that for battles against teams.
struct TeamModuleManager : LoginDatas<TeamModuleManager> {
  TeamRecord team;
};
