#include "localserver/lobby/Schedule.h"

#include "base/Clock.h"
#include "localserver/World.h"

#include <utility>

namespace localserver {

std::function<void()> Schedule::WhileOpen(std::function<void()> call) const {
  return [open = std::weak_ptr(open_), call = std::move(call)] {
    if (open.lock()) call();
  };
}

void Schedule::At(double time, std::function<void()> call) { loop_->At(time, WhileOpen(std::move(call))); }

void Schedule::After(double seconds, std::function<void()> work) {
  At(Clock::Now() + seconds, [this, work = std::move(work)] { lobby_.Do("localserver timer", work); });
}

void Schedule::Every(double seconds, std::function<void()> work) {
  Repeat(seconds, std::make_shared<const std::function<void()>>(std::move(work)));
}

void Schedule::Repeat(double seconds, const std::shared_ptr<const std::function<void()>>& work) {
  At(Clock::Now() + seconds, [this, seconds, work] {
    Repeat(seconds, work);  // first, so that the timer continues whatever fails, such as a full disk
    lobby_.Do("localserver timer", *work);
  });
}

void Schedule::Gradually(std::function<bool()> step) {
  const auto shared = std::make_shared<const std::function<bool()>>(std::move(step));
  lobby_.Running() ? GoOnAt(Clock::Now(), shared) : GoOn(Clock::Now(), shared);
}

void Schedule::GoOnAt(double time, const std::shared_ptr<const std::function<bool()>>& step) {
  At(time, [=, this] { GoOn(time, step); });
}

void Schedule::GoOn(double due, const std::shared_ptr<const std::function<bool()>>& step) {
  constexpr const char* kServer = "";  // its own work has as much time as one network
  constexpr double kPause = 1;         // s; on a full disk
  const TurnTime& turnTime = lobby_.world.turnTime;
  for (; !turnTime.IsUp(kServer); due = Clock::Now()) {
    bool stored = false, more = true;
    turnTime.Measure(kServer, [&] { stored = lobby_.Do("long work", [&] { more = (*step)(); }); });
    if (!stored) return GoOnAt(Clock::Now() + kPause, step);
    if (!more) return;
  }
  GoOnAt(due, step);  // those who had no time yet keep their place
}

void Schedule::TellOthers(const std::string& about, std::function<void()> send) {
  constexpr double kPause = 1;  // s
  const auto [told, isFirst] = told_.try_emplace(about);
  if (!isFirst) return void(told->second = std::move(send));
  At(Clock::Now() + kPause, [this, about] {
    const auto told = told_.find(about);
    if (told == told_.end()) return;
    if (!told->second) return void(told_.erase(told));
    Gradually([this, about] {  // very many may have changed at the same moment, such as midnight
      if (const auto last = told_.extract(about); last && last.mapped()) TellOthers(about, last.mapped());
      return false;
    });
  });
  send();
}

// ---- for players who are online

void Schedule::ForOnline(const std::function<void(Player&)>& work) {
  for (const Player& player : lobby_.Online()) forPlayer_[player.role].push_back(work);
  if (forPlayer_.empty() || std::exchange(catchesUp_, true)) return;
  Gradually([this] {  // one player after the other, so that nobody waits for all of them
    const auto next = forPlayer_.upper_bound(caughtUp_);
    if (!forPlayer_.empty()) WorkOff(caughtUp_ = next == forPlayer_.end() ? forPlayer_.begin()->first : next->first);
    return catchesUp_ = !forPlayer_.empty();
  });
}

void Schedule::CatchUp(RoleId role) {
  while (forPlayer_.contains(role) && lobby_.Do("postponed work", [&] { WorkOff(role); })) {
  }
}

void Schedule::WorkOff(RoleId role) {
  auto steps = forPlayer_.extract(role);
  const auto work = std::move(steps.mapped().front());
  steps.mapped().pop_front();
  if (!steps.mapped().empty()) forPlayer_.insert(std::move(steps));
  lobby_.IfUndone([this, role, work] {
    if (lobby_.Online(role)) forPlayer_[role].push_front(work);
  });
  Player player(lobby_, role);
  work(player);
}

}  // namespace localserver
