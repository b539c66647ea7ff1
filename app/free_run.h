#pragma once

#include "core/state/RunDatas.h"

#include <functional>

// Recordings, tests and "--map" lead straight into a battle: with a first step there is neither login nor lobby, and
// who leaves the battle for the lobby ends the program.
struct FirstStep : RunDatas<FirstStep> {
  std::function<void()> take;  // once the tables are there; empty: the game begins with the login

  static void ReplaceLogin();  // of the start-up sequence, after the stages
};
