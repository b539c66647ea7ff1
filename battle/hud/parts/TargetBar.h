#pragma once

#include "battle/hud/parts/HpBar.h"

#include <string>

// The hit points of something that a battle is about: an HpBar under its name, red when little is left and then with a
// warning around it ("Danger"), with an effect ("Burst") at heavy hits, when it turns red, and when it falls.
class TargetBar {
public:
  TargetBar() = default;
  explicit TargetBar(const Ref<engine::Node>& root, engine::Color color);
  void SetName(const std::string& name);
  void Show(int hp, int maxHp, float seconds);

private:
  HpBar mBar;
  engine::Color mColor;
  Ref<engine::Label> mName;
  Ref<engine::Node> mBurst, mDanger, mJolts;  // mJolts: the bar, if its layout has it move at the same moments
  int mHp = 0;                                // in the last frame
};
