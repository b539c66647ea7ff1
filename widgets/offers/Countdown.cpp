/*
 * Shows the time left until a moment of the server's clock and calls `OnEnd` when it has passed.
 * `Until` stores the moment and draws it at once; after that the `Tick` component redraws through
 * `Refresh` when the server's second changes. Both paths share `mEnded`, which keeps the callback
 * from repeating with every tick after the end.
 */
#include "widgets/offers/Countdown.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "state/activities/ActivityDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/NumberElapseAni.h"

#include <algorithm>

// A component of the countdown's object, so that it runs only while that is visible.
class Countdown::Tick : public engine::Component {
public:
  Ref<Countdown> owner;
  void OnEnable() override {
    // The current Unix time is never -1, so the first update after appearing redraws without
    // waiting for the next second.
    mSecond = -1;
    if (owner) owner->mComes = true;
  }
  void OnUpdate() override {
    const std::int64_t now = GlobalDatas::Datas().CurServerTime();
    if (owner && std::exchange(mSecond, now) != now) owner->Refresh();
  }

private:
  std::int64_t mSecond = -1;
};

namespace {

using Clock::kDay, Clock::kHour, Clock::kMinute;

struct Digits {
  const char *place, *unit;
  // The unit's length in seconds, and the number at which it wraps round. 0 is for days, which go
  // on counting.
  std::int64_t seconds, most;
};
constexpr Digits kDigits[] = {{"CDTimeDayParent", "ID_Day", kDay, 0},
                              {"CDTimeHourParent", "ID_Hour", kHour, 24},
                              {"CDTimeMinuteParent", "ID_Minute", kMinute, 60},
                              {"CDTimeSecondParent", "ID_Second", 1, 60}};

}  // namespace

void Countdown::LoadUI() {
  RootObj->GetOrAdd<Tick>()->owner = this;
  for (const Digits& one : kDigits)
    if (const auto place = Part<engine::Node>(one.place)) UpdateLabel(place, "CDTimeLabel", L(one.unit));
}

std::string Countdown::TextOf(std::int64_t seconds) {
  seconds = std::max<std::int64_t>(0, seconds);
  // With 200530 s, 200530 % 86400 leaves 27730, which is 07:42:10; the 2 whole days go in front of
  // it below.
  const std::string clock =
      Format("{0:00}:{1:00}:{2:00}", seconds % kDay / kHour, seconds % kHour / kMinute, seconds % kMinute);
  return seconds < kDay ? clock : Format(L("ID_DaysAndClock"), seconds / kDay, clock);
}

std::int64_t Countdown::Left() const {
  return std::max<std::int64_t>(0, mUntil - GlobalDatas::Datas().CurServerTime());
}

void Countdown::Until(std::int64_t unixTime, std::string text) {
  if (unixTime == kNever) unixTime = 0;
  // Only a different moment arms the callback again. Setting the same one, as a screen may do when
  // `OnEnd` refills it, leaves the flag alone and so can't start a loop. 0 counts as ended from
  // the start.
  if (std::exchange(mUntil, unixTime) != unixTime) mEnded = unixTime == 0;
  mText = std::move(text);
  UpdateActive(RootObj, unixTime != 0);
  // no OnEnd in this call, since that often fills the whole screen again
  const bool ended = std::exchange(mEnded, true);
  Refresh();
  // With the flag put back, a new moment that has already passed calls `OnEnd` from a later tick.
  mEnded = ended;
}

void Countdown::UntilChangeOf(std::uint32_t event) {
  const ActivityDatas& events = ActivityDatas::Ins();
  const auto* one = events.Find(event);
  const bool begins = one && one->start_time > GlobalDatas::Datas().CurServerTime();
  Until(events.EndOf(event), begins ? "ID_TimeToStart" : "");
}

void Countdown::Refresh() {
  const std::int64_t left = Left();
  std::string text = TextOf(left);
  if (!mText.empty()) text = Format(L(mText), text, "");  // some languages have a gap for the unit, too
  if (const auto own = RootObj->Get<engine::Label>())
    UpdateLabel(own, std::move(text));
  else
    UpdateLabel("Left", std::move(text));
  // The 200530 s from above fill the places with 2, 7, 42 and 10.
  for (const Digits& one : kDigits)
    ShowDigits(one.place, one.most ? left / one.seconds % one.most : left / one.seconds);
  // Cleared only after all digits have been drawn, since `ShowDigits` reads it; `OnEnable` sets it
  // again.
  mComes = false;
  if (left > 0)
    mEnded = false;  // also after an end that was too early, when the server's clock has been set back
  else if (!std::exchange(mEnded, true))
    OnEnd();
}

void Countdown::ShowDigits(const char* place, std::int64_t value) {
  const auto parent = Part<engine::Node>(place);
  const auto digits = parent ? GetUIComponet<engine::Label>(parent, "CDTime") : nullptr;
  // A layout may lack any of these places and show the label alone.
  if (!digits) return;
  const auto roll = digits->Node().GetOrAdd<NumberElapseAni>();
  if (mComes)
    roll->PlayNumberEnterAni(int(value), digits->size.y);
  else
    roll->PlayNumberElapseAni(int(value), digits->size.y);
}
