/*
 * Runs the stage in which a player drives alone on a map, from entering through the countdown to
 * the return to the depot. The lock-step turns must advance while it runs and stop being ready
 * after it. A map that fails to load must also end in the depot.
 */
#include "battle/stage/RunMapStageEvent.h"

#include "tables/rows_battle.h"
#include "tests/battle/FreeRun.h"

TEST_F(FreeRun, LeadsToAMapCountsDownAndReturns) {
  // Vehicle ids count up from one run to the next, so the second run must not start again at
  // 10001.
  for (const int id : {10001, 10002}) {
    ASSERT_TRUE(RunMapStageEvent::Enter("ProvingGround"));
    StepUntil([] { return World().IsGameStart(); });
    EXPECT_TRUE(GameArenaManager::IsRunMapMode());
    EXPECT_TRUE(engine::Find("Hill"));
    const auto vehicle = RefCast<LateVehicle>(World().GetLocalVehicle());
    EXPECT_EQ(vehicle->GetVehicleID(), id);
    const StdHelpClientMap& map = *RunMapStageEvent::Ins().StdHCM;
    EXPECT_EQ(vehicle->GetPosition(), (engine::Vec3{map.BornPoint_x, map.BornPoint_y, map.BornPoint_z}));
    EXPECT_EQ(vehicle->GetAngle(), 0) << "spawn points have no heading";
    EXPECT_EQ(World().GetTimeToStartGame(), 5);
    EXPECT_FALSE(World().IsGameReady());
    const int frame = LockStepManager::Instance().GameTurn();
    // 110 steps of 0.05 s are 5.5 s, just longer than the countdown of 5 s.
    for (int i = 0; i < 110; ++i) game.Step(0.05);
    EXPECT_TRUE(World().IsGameReady());
    EXPECT_GT(LockStepManager::Instance().GameTurn(), frame + 50);

    StageSubsystem::EnterDepotStage();
    // The reference turns empty once the stage has destroyed the vehicle, although the test still
    // holds it.
    EXPECT_FALSE(vehicle);
    EXPECT_FALSE(World().GetLocalVehicle());
    EXPECT_FALSE(LockStepManager::Instance().IsReady());
  }
}

TEST_F(FreeRun, AMapThatCantBeLoadedLeadsBack) {
  EXPECT_FALSE(RunMapStageEvent::Enter("Atlantis"));
  testing::internal::CaptureStderr();
  // The scene is cut off after its first brace, so entering succeeds and the failure comes later,
  // during loading.
  files.Write("Scenes/ProvingGround.scene.json", "{");
  ASSERT_TRUE(RunMapStageEvent::Enter(""));
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_RunMap);
  StepUntil([] { return StageSubsystem::CurStateType() == StageType_Depot; });
  testing::internal::GetCapturedStderr();
}
