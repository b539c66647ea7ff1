/*
 * Shows the time left as minutes and seconds and, in the last half minute, adds red digits, an
 * animation and an effect on the local player's vehicle. It may be called as often as the caller
 * likes, because everything after the comparison with the last shown second runs once per change.
 */
#include "battle/hud/parts/MatchClock.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/util/Text.h"
#include "ui/binding.h"
#include "ui/motion/TweenPlayback.h"

MatchClock::MatchClock(const Ref<engine::Node>& root)
    : mRoot(root),
      mMinutes(UIBinding::GetUIComponet<engine::Label>(root, "TimeTextM")),
      mSeconds(UIBinding::GetUIComponet<engine::Label>(root, "TimeTextS")) {}

bool MatchClock::Show(int secondsLeft) {
  constexpr int kHurry = 30, kLast = 10;                          // s
  constexpr int kTick = 10020, kLastTick = 10021, kOver = 10022;  // StdBattleEffect
  constexpr engine::Color kRed{1, 0.28f, 0.22f, 1};
  // Negative times are caught before the exchange and so leave mShown alone. It starts at -1, so
  // the first valid time counts as new, even 0.
  if (secondsLeft < 0 || std::exchange(mShown, secondsLeft) == secondsLeft) return false;
  UISetters::UpdateLabel(mMinutes, GameUtil::GetTimeStr(secondsLeft / 60));
  UISetters::UpdateLabel(mSeconds, GameUtil::GetTimeStr(secondsLeft % 60));
  if (secondsLeft > kHurry) return true;
  for (const auto& label : {mMinutes, mSeconds})
    if (label) label->color = kRed;
  UICommonUtil::PlayAnimation(mRoot);
  // From 30 to 11 seconds this plays kTick, from 10 to 1 kLastTick, and at 0 kOver.
  if (const Ref<VehicleBase> vehicle = VehicleLocalPlayer::GetVehicle())
    vehicle->EffectManager().PlayEffect(secondsLeft == 0 ? kOver : secondsLeft <= kLast ? kLastTick : kTick);
  return true;
}
