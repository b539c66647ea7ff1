#pragma once

#include "core/state/LoginDatas.h"

#include <cstddef>

// What greets the player after he has logged in (MainEntrances::Greet): one screen after the other, each when the main
// screen lies on top again. A player whom the guide leads is left alone until his next login.
struct Greetings : LoginDatas<Greetings> {
  void Step();  // the main screen is there

private:
  std::size_t mNext = 0;
  bool mOffered = false;
  double mOpened = -1;  // Clock::Now
};
