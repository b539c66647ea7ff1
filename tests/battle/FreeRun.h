/*
 * Runs the map stage offline on a scene written by the fixture itself. The constructor writes and
 * opens the files, replaces a vehicle class and registers the stage event before it enters the
 * depot stage. Tests then go on with StepUntil and look at the arena through World.
 */
#pragma once

#include "battle/lockstep/LockStepManager.h"
#include "battle/stage/RunMapStageEvent.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "resources/ResourceSubsystem.h"
#include "scene/SceneSubsystem.h"
#include "tests/resources/GameFiles.h"
#include "tests/rig/Tables.h"
#include "tests/scene/SceneTest.h"

// Counts as loaded from the second frame on, like a vehicle whose model must be loaded.
struct LateVehicle : VehicleBase {
  explicit LateVehicle(const NewVehicle& made) : VehicleBase(made), loaded(made.ResFinishedCallback) {}
  void Update(float) override {
    // Equality makes the call happen once, in the second update, so code that expects a loaded
    // vehicle at once is caught.
    if (++frames == 2) loaded(this);
  }
  Callback<void(Ref<VehicleBase>)> loaded;
  int frames = 0;
};

// Drives on an empty map, without a server. Its vehicle is a LateVehicle.
struct FreeRun : SceneTest {
  FreeRun()
      : SceneTest({Subsystem<EventSubsystem>("EventSubsystem"), Subsystem<ResourceSubsystem>("ResourceSubsystem"),
                   Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<SceneSubsystem>("SceneSubsystem"),
                   Subsystem<StageSubsystem>("StageSubsystem")}) {
    files.Write("Scenes/ProvingGround.scene.json", R"({"nodes": [{"name": "Hill"}]})");
    files.Open();
    UseTables();
    VehicleClasses::Ins().make[EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<LateVehicle>(made);
    };
    RunMapStageEvent::RegisteRunMapStageEvent();
    StageSubsystem::EnterDepotStage();
  }
  static GameArenaManager& World() { return *RunMapStageEvent::Ins().mVehicleManager; }
  void StepUntil(const std::function<bool()>& done) {
    for (int i = 0; i < 500 && !done(); ++i) game.Step(0.05);
    // Gives up after 500 steps, which is 25 seconds of game time. The assertion ends just this
    // function, so the calling test goes on after a failure.
    ASSERT_TRUE(done());
  }
  GameFiles files;
};
