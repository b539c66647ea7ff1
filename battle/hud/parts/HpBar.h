#pragma once

#include "engine/ui/label.h"

// Hit points, as `HpBar.ui` lays them out: the bar falls at once, a second one follows it, and the number counts.
// Layouts may leave any of them out.
class HpBar {
public:
  HpBar() = default;
  explicit HpBar(const Ref<engine::Node>& root);
  void Show(int hp, int maxHp, float seconds);  // each frame
  void Jump() { mJump = true; }  // the next values belong to another vehicle: show them without animation
  void SetColor(engine::Color color);
  float Share() const { return mShare; }

private:
  Ref<engine::Sprite> mForeground, mMiddleground;
  Ref<engine::Label> mNumber, mMaximum;
  float mShare = 1, mTrail = 1, mCount = 0;
  float mDelay = 0;  // s until the second bar follows
  int mShownHp = -1, mShownMaximum = -1;
  bool mJump = true;
};
