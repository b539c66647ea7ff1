#pragma once

#include "core/state/RunDatas.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

// Work for the background thread.
struct GameThreadTask {
  virtual ~GameThreadTask() = default;
  virtual void RunThreadTask() = 0;
};

// The one background worker: runs tasks one after the other, so that heavy computations overlap with the frame. The
// main thread must wait before it reads the results:
//
//   worker.WaitForFinish();  …draw what the last frame computed…  worker.DoTask(next);
//
// After a task that throws, the worker stops for the rest of the run and drops all further tasks.
class EngineThreadQueue : public RunDatas<EngineThreadQueue> {
public:
  ~EngineThreadQueue() override { Dispose(); }
  void DoTask(std::shared_ptr<GameThreadTask> task);
  void WaitForFinish();
  void Dispose();  // finishes the running task, drops the others

  // ---- Nothing in the game calls what follows.
  bool TaskRunning();

private:
  void Work();

  std::mutex lock_;
  std::condition_variable arrived_, finished_;
  std::deque<std::shared_ptr<GameThreadTask>> tasks_;  // the first one is running
  bool stopped_ = false;
  std::thread thread_;
};
