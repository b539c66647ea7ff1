/*
 * Lets tests drive vehicles through the real loading, lockstep and movement code. A test lays out
 * Ground and Blocks, creates its vehicles, calls Begin and then alternates Order with Step or Run.
 * Place and Heading read the result from the logic state, not from the scene. The constructor
 * prepares tables and vehicle classes before it makes the arena, which the helpers then share.
 */
#pragma once

#include "battle/arena/GameArenaManager.h"
#include "battle/arena/Register.h"
#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "engine/components.h"
#include "engine/terrain.h"
#include "resources/ResourceSubsystem.h"
#include "scene/SceneSubsystem.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"
#include "tests/scene/SceneTest.h"

#include <functional>

// The game's vehicles on ground that the test creates.
struct Driving : SceneTest {
  static constexpr int kKestrel = 12001, kFrame = 50;  // rows; ms of a game frame
  static constexpr float kSide = 256;                  // metres

  Driving()
      : SceneTest({Subsystem<EventSubsystem>("EventSubsystem"), Subsystem<ResourceSubsystem>("ResourceSubsystem"),
                   Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<SceneSubsystem>("SceneSubsystem")}) {
    UseTables();
    RegisterVehicles();
    LockStepSettings::Ins().playerDrives = false;
    arena.emplace();
    arena->PreInitVehicleManager();
  }
  // Runs before the base class is torn down, so the vehicles go while the subsystems still exist.
  ~Driving() override {
    if (arena) arena->DestroyVehicleManager();
  }

  // Ground around the origin, with a height in metres for each metre.
  void Ground(const std::function<float(float x, float z)>& height) {
    auto data = std::make_shared<engine::TerrainData>();
    // 257 points enclose 256 one-metre steps, so x and z run from -128 to 128. The points are
    // stored row by row, with x running fastest. A height of 32 becomes half of kFull, and
    // clamping to 64 keeps the value within 16 bits.
    data->side = 257;
    data->size = {kSide, 64, kSide};
    for (int z = 0; z < data->side; ++z)
      for (int x = 0; x < data->side; ++x)
        data->heights.push_back(
            std::uint16_t(engine::TerrainData::kFull / 64.f *
                          engine::Clamp(height(float(x) - kSide / 2, float(z) - kSide / 2), 0.f, 64.f)));
    const auto node = engine::Node::New("ground");
    // Terrain extends from its corner, so moving the node back by half a side puts the middle at
    // the origin.
    node->SetPosition({-kSide / 2, 0, -kSide / 2});
    node->Add<engine::Terrain>()->SetData(data);
  }
  static Ref<engine::Node> Block(engine::Vec3 at, engine::Vec3 size, int layer = GameActor::LAYER_BUNKER) {
    const auto node = Add("block", layer, at);
    node->Add<engine::BoxCollider>()->SetSize(size);
    return node;
  }

  // Every battle needs the player's vehicle, `mine`. This client computes the collisions of all vehicles, unless
  // `computesOthers` is false.
  int mine = 1;
  // Like mine, this is read when a vehicle is created, so a test has to set it before calling
  // Vehicle.
  bool computesOthers = true;
  Ref<VehicleBase> Vehicle(int id, engine::Vec3 at, float heading = 0, int row = kKestrel) {
    const Ref<VehicleBase> vehicle =
        arena->CreateRemoteVehicle({.VehicleID = id, .StdVehicleID = row, .LocalPlayer = id == mine});
    // Loading takes some frames. The limit of 100 turns a model that never loads into a failed
    // test, not an endless loop.
    for (int i = 0; i < 100 && !vehicle->VehicleResLoadFinished; ++i) game.Step();
    EXPECT_TRUE(vehicle->VehicleResLoadFinished);
    vehicle->SetLogicPosition(at);
    vehicle->SetLogicAngle(heading);
    vehicle->SynVheicleStateImmediate(0);
    // Starts from the ids registered so far, so that those of earlier vehicles are handed over
    // again with the new one.
    std::vector<int> computed = LockStepManager::Instance().GetRegistedCollideAIList();
    if (id != mine && computesOthers) computed.push_back(id);
    LockStepManager::Instance().RegistCollideAI(computed);
    return vehicle;
  }
  void Begin() {
    LockStepManager& engine = LockStepManager::Instance();
    engine.PlayOffline();
    engine.NewPlayerJoin();
    // With a limit of one, the single player who joined is enough for the battle to begin once
    // loading is over.
    LockStepManager::SetMaxPlayerCount(1);
    engine.PrepareGame(0, 0, kFrame, 0);
    engine.NewPlayerLoadOver();
    arena->OnArenaGameStart(0, 1000, -1);
    Run(0.2);
  }
  void Step(double time) {
    // The arena is updated by hand after the game's own step, with the late update last.
    game.Step(time);
    arena->UpdateVehicleManager();
    arena->LateUpdateVehicleManager();
  }
  void Run(double seconds, double frame = 0.05) {
    // Stopping half a frame early absorbs rounding in the sum: 0.2 seconds at 0.05 gives steps at
    // 0, 0.05, 0.1 and 0.15, and never a fifth.
    for (double t = 0; t < seconds - frame / 2; t += frame) Step(frame);
  }
  static void Order(const Ref<VehicleBase>& vehicle, ControlEvent order, int gear = 5) {
    MoveAndRotAction::ExcuteMoveAndRotAction(*vehicle, GetOrderEvt(gear, order));
  }
  // The position in the battle's logic.
  static engine::Vec3 Place(const Ref<VehicleBase>& vehicle) { return vehicle->Logic().position; }
  static float Heading(const Ref<VehicleBase>& vehicle) { return vehicle->Logic().angle; }

  // Empty until the constructor's body has set up what the arena needs.
  std::optional<GameArenaManager> arena;
};
