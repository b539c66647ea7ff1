#include "battle/hud/parts/MatchClock.h"

#include "battle/hud/parts/HudSound.h"
#include "core/util/Text.h"
#include "ui/binding.h"
#include "ui/motion/TweenPlayback.h"

MatchClock::MatchClock(const Ref<engine::Node>& root)
    : mRoot(root),
      mMinutes(UIBinding::GetUIComponet<engine::Label>(root, "TimeTextM")),
      mSeconds(UIBinding::GetUIComponet<engine::Label>(root, "TimeTextS")) {}

void MatchClock::Show(int secondsLeft) {
  constexpr int kHurry = 30, kLast = 10;
  constexpr engine::Color kRed{1, 0.28f, 0.22f, 1};
  if (secondsLeft < 0 || std::exchange(mShown, secondsLeft) == secondsLeft) return;
  UISetters::UpdateLabel(mMinutes, GameUtil::GetTimeStr(secondsLeft / 60));
  UISetters::UpdateLabel(mSeconds, GameUtil::GetTimeStr(secondsLeft % 60));
  if (secondsLeft > kHurry) return;
  for (const auto& label : {mMinutes, mSeconds})
    if (label) label->color = kRed;
  UICommonUtil::PlayAnimation(mRoot);
  PlayHudSound(secondsLeft == 0 ? "battle_horn" : secondsLeft <= kLast ? "battle_tick_last" : "battle_tick");
}
