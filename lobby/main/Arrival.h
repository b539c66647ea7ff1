#pragma once

#include "core/state/LoginDatas.h"

#include <cstddef>

class UIBase;

// What comes to the player when he stands before the main screen and nothing lies over it, one thing after the other:
// the ranks that he has risen to, then the guide for as long as it leads him. After a login he is greeted
// (MainEntrances::Greet), unless the guide has him.
struct Arrival : LoginDatas<Arrival> {
  void Step();                                  // several times a second
  void CelebrateOver(const Ref<UIBase>& room);  // his new ranks alone, when he stays in a room of the lobby

private:
  bool Lead();
  void Greet();

  double mOpen = 0;  // Clock::Now, since when nothing lies over the screen
  double mLed = -1;  // when the guide last had him
  double mGreeted = -1;
  std::size_t mNext = 0;
  bool mOffered = false;
};
