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
  waiting_.push_back(std::move(work));
  const std::size_t most = std::clamp(std::thread::hardware_concurrency(), 2u, 5u) - 1;
  if (threads_.size() < std::min(most, waiting_.size()))
    threads_.emplace_back([this](std::stop_token stop) { Loop(stop); });
  changed_.notify_one();
}

void Workers::Loop(std::stop_token stop) {
  std::unique_lock hold(lock_);
  while (changed_.wait(hold, stop, [this] { return !waiting_.empty(); }) && !stop.stop_requested()) {
    auto work = std::move(waiting_.front());
    waiting_.pop_front();
    hold.unlock();
    Finish finish;
    Guard("Workers", [&] { finish = work(); });
    work = nullptr;  // before the main thread goes on, which must be the last to hold what both share
    hold.lock();
    if (finish) finished_.push_back(std::move(finish));
  }
}

void Workers::FinishAll() {
  std::vector<Finish> finished;
  {
    std::scoped_lock hold(lock_);
    finished.swap(finished_);
  }
  for (const Finish& finish : finished) Guard("Workers", finish);
}

}  // namespace engine
