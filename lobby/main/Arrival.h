#pragma once

#include "core/state/LoginDatas.h"

#include <cstddef>

class UIBase;

// What opens by itself on the main screen while nothing covers it, one after the other: new ranks, rewards that arrived
// too early, then the guide. After a login there are greetings too (MainEntrances::Greet), unless the guide is active.
struct Arrival : LoginDatas<Arrival> {
  // Several times a second. `greets`: not in the moment in which the screen is uncovered, since players who go from one
  // team to another only pass through it.
  void Step(bool greets);
  // Whether the player sees the main screen: nothing covers it, and nothing is about to, such as a battle's result.
  // What only shines for a moment waits for this.
  bool InSight() const;
  void CelebrateOver(const Ref<UIBase>& room);  // results and new ranks alone, when they stay in a room of the lobby

  // A battle that the player has left is over while they are on another screen. They aren't called away from there: its
  // result waits until they are back on the main screen or in a room.
  void ResultArrived() { mResultWaits = true; }

private:
  void ShowResult();
  bool Lead();
  void Greet();

  double mOpen = 0;  // Clock::Now, since when nothing has covered the screen
  double mLed = -1;  // when the guide last had them
  double mGreeted = -1;
  std::size_t mNext = 0;
  bool mOffered = false, mResultWaits = false;
};
