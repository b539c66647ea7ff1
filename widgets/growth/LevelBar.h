#pragma once

#include <algorithm>
#include <cmath>

// The way to the next level, on a bar that follows its value and runs full once for each level. Values are levels with
// the share of the next one, such as 3.4.
//
//   mBar.To(float(level) + share, highest);  // then mBar.Jump(), if it wasn't seen before
//   if (mBar.Step(seconds)) UpdateFillAmount(line, mBar.Share());
class LevelBar {
public:
  void To(float value, int highest) {
    to_ = value;
    highest_ = float(highest);
  }
  void Jump() { shown_ = to_; }
  bool Step(float seconds) {  // false: it has arrived
    constexpr float kSpeed = 6, kThere = 0.005f;
    if (shown_ == to_) return false;
    shown_ += (to_ - shown_) * std::min(1.0f, kSpeed * seconds);
    if (std::abs(to_ - shown_) < kThere) shown_ = to_;
    return true;
  }
  float Share() const { return shown_ >= highest_ ? 1 : shown_ - std::floor(shown_); }

private:
  float shown_ = 0, to_ = 0, highest_ = 0;
};
