#include "widgets/growth/ReadingTime.h"

#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <cmath>

void ReadingTime::Begin(int seconds) {
  mEnd = GameManager::RealtimeSinceStartup() + seconds;
  CountDown();
}

void ReadingTime::CountDown() {
  if (IsOver()) return;
  TimerSubsystem::After(1, {*this, [this, end = mEnd] {
                              if (end != mEnd) return;  // it has begun again
                              CountDown();
                              changed();
                            }});
}

int ReadingTime::Left() const { return std::max(0, int(std::ceil(mEnd - GameManager::RealtimeSinceStartup()))); }

std::string ReadingTime::Text() const { return IsOver() ? std::string() : Format(L("ID_XGuardTime"), Left()); }
