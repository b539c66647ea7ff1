/*
 * Keeps one-shot timers in a plain list and runs the due ones in each Update. Due times are
 * absolute, on a clock that stands still within a frame, so the timers of one step are judged by
 * the same moment. Ids are for callers; Update follows the serial, which stays unique while
 * callbacks change the list.
 */
#include "core/event/TimerSubsystem.h"

#include "base/Guard.h"
#include "core/app/GameManager.h"

#include <algorithm>

void TimerSubsystem::After(double seconds, const VoidFunctionCallback& step) {
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>()) timers->RegisteTime(seconds, step);
}

void TimerSubsystem::RegisteTime(double TotalTimeInSecond, const VoidFunctionCallback& CountDownFunc) {
  if (TotalTimeInSecond < 0.01) return CountDownFunc();
  // These ids count up from 1000000, which keeps them clear of callers' ids as long as those stay
  // lower.
  Add(nextId_++, TotalTimeInSecond, CountDownFunc);
}

void TimerSubsystem::RegisteTime(int ID, double TotalTimeInSecond, VoidFunctionCallback CountDownFunc) {
  if (!Find(ID)) Add(ID, TotalTimeInSecond, std::move(CountDownFunc));
}

void TimerSubsystem::RegisteFrame(VoidFunctionCallback Func) { Add(nextId_++, 0, std::move(Func)); }

void TimerSubsystem::Add(int id, double seconds, VoidFunctionCallback call) {
  timers_.push_back({id, nextSerial_++, GameManager::RealtimeSinceStartup() + seconds, std::move(call)});
}

const TimerSubsystem::Timer* TimerSubsystem::Find(int id) const {
  const auto found = std::ranges::find(timers_, id, &Timer::id);
  return found == timers_.end() ? nullptr : &*found;
}

void TimerSubsystem::UnregisteTime(int ID) {
  const auto found = std::ranges::find(timers_, ID, &Timer::id);
  if (found != timers_.end()) timers_.erase(found);
}

double TimerSubsystem::GetRemainTime(int ID) const {
  const Timer* timer = Find(ID);
  return timer ? std::max(0.0, timer->due - GameManager::RealtimeSinceStartup()) : 0;
}

void TimerSubsystem::Update() {
  // Callbacks may add, cancel and clear timers. New timers wait for the next frame; otherwise a callback that registers
  // itself again would never end the loop.
  const double now = GameManager::RealtimeSinceStartup();
  due_.clear();
  // Serials are collected, not pointers or ids: a callback may reallocate the list, or cancel id 7
  // and register it again, and the new timer 7 must not be taken for the old one.
  for (const Timer& timer : timers_)
    if (timer.due <= now) due_.push_back(timer.serial);
  for (std::size_t i = 0; i < due_.size(); ++i) {
    const std::uint64_t serial = due_[i];
    auto timer = std::ranges::find(timers_, serial, &Timer::serial);
    if (timer == timers_.end()) continue;
    Guard("TimerSubsystem", VoidFunctionCallback(timer->call));  // its id stays taken during the call
    timer = std::ranges::find(timers_, serial, &Timer::serial);
    if (timer != timers_.end()) timers_.erase(timer);
  }
}
