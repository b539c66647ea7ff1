/*
 * Draws a target's hit points and decides, from what changed since the last call, whether to play
 * the burst. The bar's share is read before and after its update, so that crossing the red limit
 * or reaching zero is noticed in the call where it happens.
 */
#include "battle/hud/parts/TargetBar.h"

#include "ui/binding.h"
#include "ui/motion/TweenPlayback.h"

#include <utility>

TargetBar::TargetBar(const Ref<engine::Node>& root, engine::Color color)
    : mBar(root),
      mColor(color),
      mName(UIBinding::GetUIComponet<engine::Label>(root, "TargetName")),
      mBurst(UIBinding::GetUIGameObject(root, "Burst")),
      mDanger(UIBinding::GetUIGameObject(root, "Danger")),
      mJolts(UIBinding::GetUIGameObject(root, "ProgressBar")) {}

void TargetBar::SetName(const std::string& name) { UISetters::UpdateLabel(mName, name); }

void TargetBar::Show(int hp, int maxHp, float seconds) {
  constexpr float kLittle = 0.3f;
  constexpr int kHeavy = 1000;  // hit points lost in one hit
  constexpr engine::Color kRed{1, 0.28f, 0.22f, 1};
  const float before = mBar.Share();
  mBar.Show(hp, maxHp, seconds);
  const float share = mBar.Share();
  mBar.SetColor(share <= kLittle ? kRed : mColor);
  UISetters::UpdateActive(mDanger, share > 0 && share <= kLittle);
  const int lost = std::exchange(mHp, hp) - hp;  // negative in the first frame
  const bool falls = (before > kLittle && share <= kLittle) || (before > 0 && share <= 0);
  // Falling from 5000 to 3999 loses 1001 and is enough alone; a loss of 1000 or less needs one of
  // the two crossings. Repairs give a negative loss and never play it.
  if (!(lost > kHeavy || (lost > 0 && falls)) || !mBurst) return;
  mBurst->SetActive(true);
  UICommonUtil::PlayAnimation(mBurst);
  UICommonUtil::PlayAnimation(mJolts);
}
