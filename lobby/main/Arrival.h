#pragma once

#include "core/state/LoginDatas.h"

#include <cstddef>

class UIBase;

// What comes to the player when they stand before the main screen and nothing lies over it, one thing after the other:
// the ranks that they have risen to, rewards that came too early, then the guide for as long as it leads them. After a
// login they are greeted (MainEntrances::Greet), unless the guide has them.
struct Arrival : LoginDatas<Arrival> {
  void Step();                                  // several times a second
  void CelebrateOver(const Ref<UIBase>& room);  // their new ranks alone, when they stay in a room of the lobby

private:
  bool Lead();
  void Greet();

  double mOpen = 0;  // Clock::Now, since when nothing lies over the screen
  double mLed = -1;  // when the guide last had them
  double mGreeted = -1;
  std::size_t mNext = 0;
  bool mOffered = false;
};
