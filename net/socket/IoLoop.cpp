/*
 * Waits with poll for all sources and for an eventfd through which other threads interrupt the
 * wait. Add, Post and At just queue their argument under lock_; at the end of a turn RunPosted
 * takes over new sources and runs the work that is due. sources_ and polled_ have no lock and
 * belong to the turning thread.
 */
#include "net/socket/IoLoop.h"

#include "base/Clock.h"
#include "base/Guard.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <system_error>

IoLoop::IoLoop() : wakeFd_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
  if (wakeFd_ < 0) throw std::system_error(errno, std::generic_category(), "eventfd");
}
IoLoop::~IoLoop() { close(wakeFd_); }

void IoLoop::Add(std::shared_ptr<Source> source) {
  {
    std::scoped_lock hold(lock_);
    added_.push_back(std::move(source));
  }
  Wake();
}

void IoLoop::Post(std::function<void()> work) {
  {
    std::scoped_lock hold(lock_);
    posted_.push_back(std::move(work));
  }
  Wake();
}

void IoLoop::At(double time, std::function<void()> work) {
  {
    std::scoped_lock hold(lock_);
    timed_.emplace(time, std::move(work));
  }
  Wake();
}

void IoLoop::Wake() {
  // While the flag is set a wake-up is already pending, so further calls need no write.
  if (!woken_.exchange(true)) eventfd_write(wakeFd_, 1);
}

void IoLoop::Turn(int milliseconds) {
  // Removes sources that have ended. Sources wake the loop before their wanted events change, so no change is missed.
  polled_.clear();
  // Remaining sources and polled_ keep the same order, so one index serves both below; the eventfd
  // comes last.
  std::erase_if(sources_, [this](const auto& source) {
    const pollfd wanted = source->Wanted();
    if (wanted.fd >= 0) polled_.push_back(wanted);
    return wanted.fd < 0;
  });
  polled_.push_back({wakeFd_, POLLIN, 0});
  if (poll(polled_.data(), polled_.size(), Wait(milliseconds)) > 0) {
    if (polled_.back().revents) {
      eventfd_t count;
      // Read before clearing the flag: in the other order, a Wake in between could lose its write
      // here and leave the flag set, and later calls would no longer wake the loop.
      eventfd_read(wakeFd_, &count);
      woken_.exchange(false);
    }
    for (std::size_t i = 0; i < sources_.size(); ++i)
      if (polled_[i].revents) Guard("IoLoop", [&] { sources_[i]->Ready(polled_[i].revents); });
  }
  RunPosted();
}

int IoLoop::Wait(int milliseconds) {
  std::scoped_lock hold(lock_);
  if (timed_.empty()) return milliseconds;
  // Rounded up, or poll would return before the work is due: 2.3 milliseconds become 3, and
  // overdue work gives 0.
  const int due = int(std::clamp(std::ceil((timed_.begin()->first - Clock::Now()) * 1000), 0.0, 1e9));
  return milliseconds < 0 ? due : std::min(milliseconds, due);
}

void IoLoop::RunPosted() {
  std::vector<std::function<void()>> work;
  {
    std::scoped_lock hold(lock_);
    sources_.insert(sources_.end(), std::move_iterator(added_.begin()), std::move_iterator(added_.end()));
    added_.clear();
    work.swap(posted_);
    const auto due = timed_.upper_bound(timed_.empty() ? 0 : Clock::Now());
    for (auto timed = timed_.begin(); timed != due; ++timed) work.push_back(std::move(timed->second));
    timed_.erase(timed_.begin(), due);
  }
  // The lock is released by now, so work may itself call Post or At.
  for (const auto& step : work) Guard("IoLoop", step);
}

void IoLoop::Clear() {
  // Declared before the lock, these are destroyed after it is released, so destructors may use the
  // loop.
  std::vector<std::shared_ptr<Source>> sources = std::move(sources_), added;
  std::vector<std::function<void()>> posted;
  std::multimap<double, std::function<void()>> timed;
  std::scoped_lock hold(lock_);
  added.swap(added_);
  posted.swap(posted_);
  timed.swap(timed_);
}

IoThread::IoThread()
    : thread_([loop = loop_](std::stop_token stop) {
        while (!stop.stop_requested()) loop->Turn(-1);
        loop->Turn(0);  // sends what was written just before the sockets were closed
        loop->Clear();
      }) {}

IoThread::~IoThread() {
  // The stop request must precede the wake-up, or the thread could wait again without having seen
  // it.
  thread_.request_stop();
  loop_->Wake();
}
