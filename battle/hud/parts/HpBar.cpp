/*
 * Animates hit points from values passed in each frame: the front bar takes the new share
 * directly, while trail and number keep their own state and catch up.
 */
#include "battle/hud/parts/HpBar.h"

#include "ui/binding.h"

#include <algorithm>
#include <cmath>

HpBar::HpBar(const Ref<engine::Node>& root)
    : mForeground(UIBinding::GetUIComponet<engine::Sprite>(root, "HPForeground")),
      mMiddleground(UIBinding::GetUIComponet<engine::Sprite>(root, "HPMiddleground")),
      mNumber(UIBinding::GetUIComponet<engine::Label>(root, "VehicleHp")),
      mMaximum(UIBinding::GetUIComponet<engine::Label>(root, "VehicleMaxHp")) {}

void HpBar::SetColor(engine::Color color) {
  if (mForeground) mForeground->color = color;
}

void HpBar::Show(int hp, int maxHp, float seconds) {
  // s; per second; maximum hit points per second
  constexpr float kTrailDelay = 0.4f, kTrailSpeed = 10, kCounting = 1.5f;
  const float share = maxHp > 0 ? std::clamp(float(hp) / float(maxHp), 0.f, 1.f) : 0;
  // Each further loss starts the delay again, so the trail waits until the hits pause. Gains lift
  // it at once.
  if (share < std::exchange(mShare, share)) mDelay = kTrailDelay;
  mDelay -= seconds;
  if (mJump || mTrail < share)
    mTrail = share;
  else if (mDelay < 0)
    mTrail = std::lerp(mTrail, share, std::min(1.f, seconds * kTrailSpeed));

  // With 1000 maximum hit points and a frame of 0.02 s, the number moves by at most 30. Full hit
  // points are shown without counting.
  const float way = float(hp) - mCount, step = float(maxHp) * kCounting * seconds;
  mCount = mJump || hp == maxHp ? float(hp) : mCount + std::clamp(way, -step, step);
  mJump = false;

  if (mForeground) mForeground->fillAmount = share;
  if (mMiddleground) mMiddleground->fillAmount = mTrail;
  const int shown = std::max(0, int(std::lround(mCount)));
  if (std::exchange(mShownHp, shown) != shown) UISetters::UpdateLabel(mNumber, std::to_string(shown));
  if (std::exchange(mShownMaximum, maxHp) != maxHp) UISetters::UpdateLabel(mMaximum, "/" + std::to_string(maxHp));
}
