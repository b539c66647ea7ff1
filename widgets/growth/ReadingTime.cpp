/*
 * Runs a countdown that keeps a button grey and fills its sprite. Begin sets the end time, and
 * CountDown draws the state and calls itself through a timer each second until the end. The time
 * left is always worked out from the clock, so late timers don't add up.
 */
#include "widgets/growth/ReadingTime.h"

#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "engine/ui/tween_kinds.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/setters.h"

#include <algorithm>
#include <cmath>

void ReadingTime::Blocks(const Ref<engine::Button>& button, const Ref<engine::Label>& label) {
  mButton = button;
  mLabel = label;
  if (button) Fills(UIBinding::GetUIGameObject(&button->Node(), "WaitSprite"));
}

void ReadingTime::Begin(int seconds) {
  mEnd = GameManager::RealtimeSinceStartup() + seconds;
  mSeconds = seconds;
  engine::BeginTween<engine::TweenFill>(mSprite, 0, 0.0f);
  CountDown();
}

void ReadingTime::CountDown() {
  if (mSprite) mSprite->SetActive(!IsOver());
  if (mLabel) UISetters::UpdateLabel(mLabel, Text());
  if (mButton) UISetters::UpdateNormalSprite(mButton, IsOver() ? "button.danger" : "button.quiet");
  if (IsOver()) return;
  constexpr float kStep = 1.1f;  // s; it would stop and start again if it ended before the next second
  // Aims at where the fill should be a second later: with 10 of 10 s left at 0.1, with the last
  // one left at 1.
  engine::BeginTween<engine::TweenFill>(mSprite, kStep, 1 - float(Left() - 1) / float(mSeconds));
  TimerSubsystem::After(1, {*this, [this, end = mEnd] {
                              // Without this check a second Begin would leave two chains of timers
                              // running.
                              if (end != mEnd) return;  // it has begun again
                              CountDown();
                              changed();
                            }});
}

// Rounded up: 0.2 s left still counts as 1, so IsOver waits for the real end.
int ReadingTime::Left() const { return std::max(0, int(std::ceil(mEnd - GameManager::RealtimeSinceStartup()))); }

std::string ReadingTime::Text() const { return IsOver() ? std::string() : Format(L("ID_XGuardTime"), Left()); }
