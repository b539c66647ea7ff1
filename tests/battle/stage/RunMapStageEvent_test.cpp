#include "battle/stage/RunMapStageEvent.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "resources/ResourceSubsystem.h"
#include "scene/SceneSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "tests/resources/GameFiles.h"
#include "tests/scene/SceneTest.h"

namespace {

// Is there from the second frame on, like one whose model must be loaded.
struct LateVehicle : VehicleBase {
  explicit LateVehicle(const NewVehicle& made) : VehicleBase(made), loaded(made.ResFinishedCallback) {}
  void Update(float) override {
    if (++frames == 2) loaded(this);
  }
  void SetPosition(engine::Vec3 pos) override { place = pos; }
  Callback<void(Ref<VehicleBase>)> loaded;
  engine::Vec3 place;
  int frames = 0;
};

struct FreeRun : SceneTest {
  FreeRun()
      : SceneTest({Subsystem<EventSubsystem>("EventSubsystem"), Subsystem<ResourceSubsystem>("ResourceSubsystem"),
                   Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<SceneSubsystem>("SceneSubsystem"),
                   Subsystem<StageSubsystem>("StageSubsystem")}) {
    files.Write("Scenes/ProvingGround.scene.json", R"({"nodes": [{"name": "Hill"}]})");
    files.Open();
    if (!TableSet::Game()) TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
    VehicleClasses::Ins().make[EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<LateVehicle>(made);
    };
    RunMapStageEvent::RegisteRunMapStageEvent();
    StageSubsystem::EnterDepotStage();
  }
  static GameArenaManager& World() { return *RunMapStageEvent::Ins().mVehicleManager; }
  void StepUntil(const std::function<bool()>& done) {
    for (int i = 0; i < 500 && !done(); ++i) game.Step(0.05);
    ASSERT_TRUE(done());
  }
  GameFiles files;
};

}  // namespace

TEST_F(FreeRun, LeadsToAMapCountsDownAndReturns) {
  for (const int id : {10001, 10002}) {
    ASSERT_TRUE(RunMapStageEvent::Enter("ProvingGround"));
    StepUntil([] { return World().IsGameStart(); });
    EXPECT_TRUE(GameArenaManager::IsRunMapMode());
    EXPECT_TRUE(engine::Find("Hill"));
    const auto vehicle = RefCast<LateVehicle>(World().GetLocalVehicle());
    EXPECT_EQ(vehicle->GetVehicleID(), id);
    const StdHelpClientMap& map = *RunMapStageEvent::Ins().StdHCM;
    EXPECT_EQ(vehicle->place, (engine::Vec3{map.BornPoint_x, map.BornPoint_y, map.BornPoint_z}));
    EXPECT_EQ(World().GetTimeToStartGame(), 5);
    EXPECT_FALSE(World().IsGameReady());
    const int frame = LockStepManager::Instance().GameTurn();
    for (int i = 0; i < 110; ++i) game.Step(0.05);
    EXPECT_TRUE(World().IsGameReady());
    EXPECT_GT(LockStepManager::Instance().GameTurn(), frame + 50);

    StageSubsystem::EnterDepotStage();
    EXPECT_FALSE(vehicle);
    EXPECT_FALSE(World().GetLocalVehicle());
    EXPECT_FALSE(LockStepManager::Instance().IsReady());
  }
}

TEST_F(FreeRun, AMapThatCantBeLoadedLeadsBack) {
  EXPECT_FALSE(RunMapStageEvent::Enter("Atlantis"));
  testing::internal::CaptureStderr();
  files.Write("Scenes/ProvingGround.scene.json", "{");
  ASSERT_TRUE(RunMapStageEvent::Enter(""));
  EXPECT_EQ(StageSubsystem::CurStateType(), StageType_RunMap);
  StepUntil([] { return StageSubsystem::CurStateType() == StageType_Depot; });
  testing::internal::GetCapturedStderr();
}
