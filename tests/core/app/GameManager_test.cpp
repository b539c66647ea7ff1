/*
 * Checks the life cycle of subsystems and manager systems, and the clocks and frame rates that
 * GameManager derives from its steps. The small systems below write what happens to them into one
 * shared log, and the first test compares that log after each phase. Some throw on purpose, to
 * show that the others still get their calls.
 */
#include "core/app/GameManager.h"

#include "engine/input.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

// The manager constructs the systems, so they reach the log through this pointer. It has to be set
// before the game is made, and the string must outlive the game, because destructors write to it
// too.
std::string* sLog = nullptr;

struct First : ISubsystem {
  void Init() override { *sLog += GameManager::GetSubsystem<First>() ? "first finds itself " : "first "; }
  ~First() override { *sLog += "~first "; }
  void Update() override { throw std::runtime_error("broken"); }
  void OnApplicationQuit() override { throw std::runtime_error("broken"); }
};
struct Second : ISubsystem {
  void Init() override { *sLog += GameManager::GetSubsystem<First>() ? "second " : "second finds nobody "; }
  // Logs whether First can still be found, which proves that subsystems are destroyed in reverse
  // order.
  ~Second() override { *sLog += GameManager::GetSubsystem<First>() ? "~second " : "~second finds nobody "; }
  void Update() override { *sLog += "update "; }
  void OnApplicationFocus(bool focus) override { *sLog += focus ? "focus " : "no focus "; }
  void OnApplicationQuit() override { *sLog += "quit "; }
};
struct Broken : ISubsystem {
  void Init() override { throw std::runtime_error("no device"); }
};
// Leaves EnableUpdate as it is, so its OnUpdate is not expected in the log, while its clean-up is.
struct Sleeper : IManagerSystem {
  void OnUpdate(float) override { *sLog += "sleeper "; }
  void DestroyClearUp() override { *sLog += "clear "; }
};
struct Runner : IManagerSystem {
  bool EnableUpdate() const override { return true; }
  void OnUpdate(float) override { *sLog += "runner "; }
};

TEST(GameManager, StartsStepsAndQuitsInOrderWhateverOneOfThemThrows) {
  std::string log;
  sLog = &log;
  EXPECT_EQ(GameManager::GetSubsystem<First>(), nullptr);
  {
    TestGame game({Subsystem<First>("First"), Subsystem<Broken>("Broken"), Subsystem<Second>("Second")},
                  {ManagerSystem<Sleeper>("Sleeper"), ManagerSystem<Runner>("Runner")});
    // First didn't find itself: a subsystem can be looked up only after its Init has returned.
    // Broken threw in Init and so is not found at all.
    EXPECT_EQ(log, "first second ");
    EXPECT_EQ(GameManager::GetSubsystem<Broken>(), nullptr);
    // The lookup goes by the exact type; asking for the base class finds nothing.
    EXPECT_EQ(GameManager::GetSubsystem<ISubsystem>(), nullptr);
    EXPECT_EQ(GameManager::GetSubsystem<Second>()->SystemName, "Second");
    EXPECT_EQ(GameManager::GetManagerSystem<Runner>()->GManager, GameManager::Manager());
    log.clear();
    game.Step();
    EXPECT_EQ(log, "update runner ");
    log.clear();
    engine::Module<engine::Input>().LoseFocus();
    game.Step();
    EXPECT_EQ(log, "no focus update runner ");
    log.clear();
  }
  // The quit calls come first, then the managers' clean-up, then the destructors.
  EXPECT_EQ(log, "quit clear ~second ~first ");
  EXPECT_EQ(GameManager::Manager(), nullptr);
}

TEST(GameManager, ClocksAreConstantWithinAFrameAndIncludeSleep) {
  TestGame game;
  game.Step(1);
  EXPECT_DOUBLE_EQ(GameManager::RealtimeSinceStartup(), 1);
  game.clock.Advance(3600);
  EXPECT_DOUBLE_EQ(GameManager::RealtimeSinceStartup(), 1);
  // Returning from a pause reads the clock again without a step: 1 + 3600.
  game.manager.OnApplicationPause(false);
  EXPECT_DOUBLE_EQ(GameManager::RealtimeSinceStartup(), 3601);
  game.Step(0.5);
  // The real delta includes the hour between the frames, 3600 + 0.5, while the system delta is
  // just what the step was given.
  EXPECT_FLOAT_EQ(GameManager::RealDeltaTime(), 3600.5f);
  EXPECT_FLOAT_EQ(GameManager::SystemDeltaTime(), 0.5f);
}

TEST(GameManager, AveragesTheFrameRateOverItsWindows) {
  TestGame game;
  game.Step(0.05);
  GameManager::StartRecordFps();
  EXPECT_EQ(int(GameManager::FPS()), 20);
  game.Step(0.04);  // ends the current window
  EXPECT_EQ(int(GameManager::FPS()), 25);
  game.Step(0);  // frames without a duration are ignored
  for (int i = 0; i < 6; ++i) game.Step(0.02);
  EXPECT_EQ(int(GameManager::FPS()), 50);
  EXPECT_NEAR(GameManager::AverageFPS(), 38, 0.01);  // (25 + 50) / 2 + 0.5
  GameManager::StopRecordFps();
  // Recording has stopped, so this slow frame no longer changes the rate.
  game.Step(1);
  EXPECT_EQ(int(GameManager::FPS()), 50);
}

}  // namespace
