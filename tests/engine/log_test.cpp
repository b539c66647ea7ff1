/*
 * Logs from the main thread, another thread and the hook itself. Main-thread lines reach the hook
 * at once, others wait for Engine::Step(), and the hook's own are not passed back, which would
 * recurse.
 */
#include "engine/log.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

TEST(Log, TheHookGetsOtherThreadsLinesInTheNextFrameAndNeverItsOwn) {
  engine::Engine engine;
  std::string received;
  const Callback<void(engine::LogLevel, const std::string&)> hook = [&](engine::LogLevel, const std::string& text) {
    EXPECT_TRUE(engine::MainThread::Current());
    received += text + ";";
    engine::LogError("from the hook");
  };
  engine::onLog += hook;
  engine::LogWarning("main {0}", 1);
  std::thread([] { engine::LogError("other"); }).join();
  EXPECT_EQ(received, "main 1;");
  engine.Step(0.01);
  EXPECT_EQ(received, "main 1;other;");
  // The hook captures local variables, so it must leave the global list before they go.
  engine::onLog -= hook;
}

}  // namespace
