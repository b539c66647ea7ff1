#pragma once

// A screen holds this while it covers a running battle: the player gets the mouse cursor back, and optionally the
// camera stops, the battle's controls are hidden, and its keys don't work, except Esc. With several holders the effect
// lasts until the last one is gone.
//
//   std::optional<BattleCover> mCover;               // of the screen
//   mCover.emplace(BattleCover::kStopsAndHides);     // in ShowUI
//   mCover.reset();                                  // in HideUI
class BattleCover {
public:
  enum Effects { kFreesCursor = 0, kStopsCamera = 1, kHidesControls = 2, kStopsAndHides = 3, kStopsKeys = 4 };
  explicit BattleCover(int effects = kFreesCursor);  // a sum of `Effects`
  ~BattleCover();
  BattleCover(const BattleCover&) = delete;
  BattleCover& operator=(const BattleCover&) = delete;

  static bool Any();
  static bool StopsKeys();
  static bool HidesControls();

private:
  const int effects_;
};
