#pragma once

#include "core/state/RunDatas.h"

#include <functional>

// What begins the game once its tables are there. A recording has its own beginning.
struct FirstStep : RunDatas<FirstStep> {
  std::function<void()> take;
};

// Until there is a login and a lobby, the login's stage takes the first step, which leads to a free-run map; and
// leaving that for the lobby ends the program.
void LoginLeadsToFreeRun();
