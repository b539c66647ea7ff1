/*
 * Hands tasks to one worker thread through a queue guarded by a mutex. One condition variable
 * wakes the worker, the other wakes those who wait for the queue to become empty.
 */
#include "core/util/EngineThreadQueue.h"

#include "base/Guard.h"

void EngineThreadQueue::DoTask(std::shared_ptr<GameThreadTask> task) {
  {
    std::scoped_lock hold(lock_);
    if (stopped_) return;
    tasks_.push_back(std::move(task));
    if (!thread_.joinable()) thread_ = std::thread([this] { Work(); });
  }
  arrived_.notify_one();
}

void EngineThreadQueue::Work() {
  std::unique_lock hold(lock_);
  while (true) {
    arrived_.wait(hold, [this] { return stopped_ || !tasks_.empty(); });
    if (stopped_) break;
    // The task stays in the queue while it runs, so an empty queue means that nothing is running
    // either.
    auto task = tasks_.front();
    hold.unlock();
    const bool done = Guard("EngineThreadQueue", [&] { task->RunThreadTask(); });
    task.reset();
    hold.lock();
    if (done)
      tasks_.pop_front();
    else
      stopped_ = true;
    if (tasks_.empty()) finished_.notify_all();
  }
  // Dropped tasks must leave the queue too, or WaitForFinish would block forever after a stop.
  tasks_.clear();
  finished_.notify_all();
}

void EngineThreadQueue::WaitForFinish() {
  std::unique_lock hold(lock_);
  finished_.wait(hold, [this] { return tasks_.empty(); });
}

bool EngineThreadQueue::TaskRunning() {
  std::scoped_lock hold(lock_);
  return !tasks_.empty();
}

void EngineThreadQueue::Dispose() {
  {
    std::scoped_lock hold(lock_);
    stopped_ = true;
  }
  arrived_.notify_one();
  if (thread_.joinable()) thread_.join();
}
