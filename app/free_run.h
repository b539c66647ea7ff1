#pragma once

#include "core/state/RunDatas.h"

#include <functional>

// Recordings, tests and "--map" start directly in a battle. With a first step there is no login and no lobby, and
// leaving the battle ends the program.
struct FirstStep : RunDatas<FirstStep> {
  std::function<void()> take;  // runs once the tables are loaded; empty: the game begins with the login

  static void ReplaceLogin();  // of the start-up sequence, after the stages
};
