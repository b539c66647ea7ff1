#pragma once

// What a screen holds while it lies over a running battle: the player has their cursor back, and, if it asks for that,
// the camera stands still and the battle's controls are hidden. What several ask for lasts until the last of them has
// gone.
//
//   std::optional<BattleCover> mCover;               // of the screen
//   mCover.emplace(BattleCover::kStopsAndHides);     // in ShowUI
//   mCover.reset();                                  // in HideUI
class BattleCover {
public:
  enum Effects { kFreesCursor = 0, kStopsCamera = 1, kHidesControls = 2, kStopsAndHides = 3 };
  explicit BattleCover(Effects effects = kFreesCursor);
  ~BattleCover();
  BattleCover(const BattleCover&) = delete;
  BattleCover& operator=(const BattleCover&) = delete;

  static bool Any();

private:
  const Effects effects_;
};
