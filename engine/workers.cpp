/*
 * Runs work on background threads and hands its results to the thread that calls FinishAll. Run
 * queues work under a rising number; Loop takes the oldest, runs it without the lock and files the
 * returned Finish under that number. FinishAll empties this map in order.
 */
#include "engine/workers.h"

#include "base/Guard.h"
#include "engine/engine.h"

#include <algorithm>

namespace engine {

Workers::Workers(Engine& engine) {
  engine.At(Phase::Loads, [this] { FinishAll(); });
}

Workers::~Workers() {
  for (auto& thread : threads_) thread.request_stop();
}

void Workers::Run(std::function<Finish()> work) {
  std::scoped_lock hold(lock_);
  waiting_.push_back({nextNumber_++, std::move(work)});
  // Allows 1 to 4 threads: 8 cores give 4, 2 cores give 1, and an unknown count, reported as 0,
  // also gives 1.
  const std::size_t most = std::clamp(std::thread::hardware_concurrency(), 2u, 5u) - 1;
  if (threads_.size() < std::min(most, waiting_.size()))
    threads_.emplace_back([this](std::stop_token stop) { Loop(stop); });
  changed_.notify_all();
}

void Workers::Loop(std::stop_token stop) {
  std::unique_lock hold(lock_);
  // At a stop, the wait still returns true while work is queued; the second test is what drops
  // that work.
  while (changed_.wait(hold, stop, [this] { return !waiting_.empty(); }) && !stop.stop_requested()) {
    auto [number, work] = std::move(waiting_.front());
    waiting_.pop_front();
    ++running_;
    hold.unlock();
    Finish finish;
    Guard("Workers", [&] { finish = work(); });
    work = nullptr;  // released before the main thread continues, which must hold the last reference to shared objects
    hold.lock();
    --running_;
    if (finish) finished_.emplace(number, std::move(finish));
    if (waits) changed_.notify_all();
  }
}

void Workers::FinishAll() {
  std::map<std::uint64_t, Finish> finished;
  {
    std::unique_lock hold(lock_);
    if (waits) changed_.wait(hold, [this] { return waiting_.empty() && running_ == 0; });
    finished.swap(finished_);
  }
  // Runs without the lock, so that a finish may call Run.
  for (const auto& [number, finish] : finished) Guard("Workers", finish);
}

}  // namespace engine
