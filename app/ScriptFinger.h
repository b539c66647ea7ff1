#pragma once

#include "engine/math/types.h"

#include <string>

// Words of scripts that wait for the screen, however long a machine or server needs; what follows them waits too:
//
//   2  see LoginButton      # until it can be pressed
//   3  press LoginButton
//   3  press MemberItem Ann  # of several, the one that says so
//   4  list                 # prints what can be pressed, where it is, and what it says
class ScriptFinger {
public:
  explicit ScriptFinger(double patience = 180) : patience_(patience) {}  // s of game time
  bool Take(const std::string& text);                                    // false: none of these words
  bool Waits() const { return !wanted_.empty(); }
  // Each frame. True while the script must wait; throws when that takes too long.
  bool Busy(double now);

private:
  double patience_;
  std::string wanted_;  // the object's name and its caption; empty: nothing to do
  bool presses_ = false;
  double since_ = -1, seen_ = -1, pressed_ = -1;
  engine::Vec2 at_;
};
