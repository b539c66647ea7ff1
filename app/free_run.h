#pragma once

#include "core/state/RunDatas.h"

#include <string>

// Where the game begins: the row or scene of a free-run map; empty: the first.
struct StartMap : RunDatas<StartMap> {
  std::string name;
};

// Until there is a login and a lobby, the login's stage leads to a free-run map, and leaving that for the lobby ends the
// program.
void LoginLeadsToFreeRun();
