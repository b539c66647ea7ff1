#pragma once

#include "engine/ui/label.h"

// Minutes and seconds that are left. In the last 30 seconds they are red and tick.
class MatchClock {
public:
  MatchClock() = default;
  explicit MatchClock(const Ref<engine::Node>& root);  // with labels "TimeTextM" and "TimeTextS" below it
  bool Show(int secondsLeft);                          // whether it shows another second than before

private:
  Ref<engine::Node> mRoot;
  Ref<engine::Label> mMinutes, mSeconds;
  int mShown = -1;
};
