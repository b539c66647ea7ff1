/*
 * Tasks run one after another on a separate thread, and WaitForFinish blocks until that thread is
 * done. The log has no lock, so a test may read it just after such a wait.
 */
#include "core/util/EngineThreadQueue.h"

#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

struct Task : GameThreadTask {
  explicit Task(std::function<void()> work) : work(std::move(work)) {}
  void RunThreadTask() override { work(); }
  std::function<void()> work;
};

struct WorkerTest : testing::Test {
  TestGame game;
  EngineThreadQueue& worker = EngineThreadQueue::Ins();
  std::string log;  // written by the worker, read after WaitForFinish
  void Do(std::function<void()> work) { worker.DoTask(std::make_shared<Task>(std::move(work))); }
};

TEST_F(WorkerTest, RunsTasksInOrderOnItsOwnThread) {
  // With nothing queued this has to return at once.
  worker.WaitForFinish();
  const auto here = std::this_thread::get_id();
  for (char c : {'a', 'b', 'c'})
    Do([this, c, here] {
      EXPECT_NE(std::this_thread::get_id(), here);
      log += c;
    });
  worker.WaitForFinish();
  EXPECT_EQ(log, "abc");
  EXPECT_FALSE(worker.TaskRunning());
}

TEST_F(WorkerTest, StopsAfterAFailureAndDropsTheRest) {
  Do([] { throw std::runtime_error("broken"); });
  Do([this] { log += "after"; });
  worker.WaitForFinish();
  // The failure is lasting: tasks added later are dropped too, and waiting for them still returns.
  Do([this] { log += "later"; });
  worker.WaitForFinish();
  EXPECT_EQ(log, "");
}

}  // namespace
