/*
 * Provides a battle whose vehicles have no models and whose orders record their own execution. A
 * test creates a TestBattle, picks PlayOffline or PlayOnline, hands TestOrders to the engine and
 * steps the game. TestOrder::runs then tells which orders ran, at which turns and with what delay.
 * Online, the test stands in for the server by calling Confirm.
 */
#pragma once

#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/FrameAction.h"
#include "battle/lockstep/FrameLogic.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/LogicState.h"
#include "battle/lockstep/NoAction.h"
#include "battle/vehicle/ActorProperty.h"
#include "battle/vehicle/KismitSubsystem.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/event/TimerSubsystem.h"
#include "tests/core/TestGame.h"
#include "tests/rig/Tables.h"

// A vehicle without models.
struct TestVehicle : VehicleBase {
  using VehicleBase::VehicleBase;
  ActorProperty properties;
  ActorProperty* GetActorProperty(const FrameLogic* = nullptr) override { return &properties; }
};

// An order that records when it ran. It is sent as a driving order.
class TestOrder : public FrameAction<TestOrder, PROTO_FRAME_SyncAction::CSMoveAndRotAction,
                                     PROTO_FRAME_SyncAction::SCMoveAndRotAction> {
public:
  struct Done {
    int order, guid, gameTurn, stepTurn, delay;
    friend bool operator==(const Done&, const Done&) = default;
  };
  // Shared by all orders, because the engine may run another object than the one the test made.
  // The constructor of TestBattle empties it, so create the battle before running orders.
  static inline std::vector<Done> runs;

  int m_eOrder = 0;
  ActionProcessPriority priority = ActionProcessPriority::Normal;
  // The order number is the one field listed for the record; priority isn't, so it is lost when an
  // order is read back from data.
  static void Fields(auto&& field, auto& action, auto& data) { field(action.m_eOrder, data.order); }

  static TestOrder Of(int guid, int order, int gameTurn = 0) {
    TestOrder made;
    made.m_iGuid = guid;
    made.m_eOrder = order;
    made.GameTurn = gameTurn;
    return made;
  }
  int GetActionType() const override { return m_eOrder; }
  ActionProcessPriority GetProcessPriority() const override { return priority; }
  void ProcessAction(int delayTime) override {
    const LockStepManager& engine = LockStepManager::Instance();
    // Both turn counters are read while the order runs, since they move on afterwards.
    runs.push_back({m_eOrder, m_iGuid, engine.GameTurn(), engine.LockStepTurnID(), delayTime});
  }
};

// A battle with the player's vehicle, which has the id 1. It runs offline, or online with confirmations by the test.
struct TestBattle : TestGame {
  TestBattle()
      : TestGame({Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<KismitSubsystem>("KismitSubsystem")}) {
    UseTables();
    TestOrder::runs.clear();
    // Has to be in place before the first vehicle is made below, which is of this type.
    VehicleClasses::Ins().make[::EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<TestVehicle>(made);
    };
    arena.emplace();
    arena->PreInitVehicleManager();
    Vehicle(1, true);
  }
  Ref<VehicleBase> Vehicle(int id, bool local = false) {
    return arena->CreateRemoteVehicle(
        {.VType = ::EVehicleType::Vehicle_Razi, .VehicleID = id, .StdVehicleID = 12001, .LocalPlayer = local});
  }
  LockStepManager& Engine() { return LockStepManager::Instance(); }

  void PlayOffline(int frameLength = 50) {
    Engine().PlayOffline();
    Engine().NewPlayerJoin();
    // One player is then enough to begin, and NewPlayerLoadOver can come last.
    LockStepManager::SetMaxPlayerCount(1);
    Engine().PrepareGame(0, 0, frameLength, 0);
    Engine().NewPlayerLoadOver();
    Step(0);  // the engine's component starts with the next frame
  }
  // With two players, since one player alone never begins online.
  void PlayOnline(int frameLength = 50) {
    LockStepManager::SetMaxPlayerCount(2);
    // One player joins here although two are expected.
    Engine().NewPlayerJoin();
    Engine().NewPlayerLoadOver();
    Engine().PrepareGame(0, 0, frameLength, 0);
    Step(0);
  }
  // Passes the engine an empty action of player 2 for the given turn.
  void Confirm(int turn);  // as the server does

  std::optional<GameArenaManager> arena;
};

inline void TestBattle::Confirm(int turn) {
  PROTO_FRAME_SyncAction::SCNoAction relayed;
  relayed.baseinfo.Make().player_guid = 2;
  relayed.particulData.Make().runtimeAverage = 10;
  auto action = std::make_shared<NoAction>();
  // Filled from a relayed record, so the action takes its values the way one from the network
  // does.
  action->InitFromData(relayed);
  Engine().ApplyAction(action, 2, turn);
}
