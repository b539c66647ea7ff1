/*
 * Fills an arena with TestVehicles and runs it together with the UI. The constructor sets the
 * global state of the match first, then creates the vehicles and steps once. Begin is a separate
 * call, for tests that need the match started and the lockstep engine running offline. Look
 * replaces whatever screens are open with a new HUD.
 */
#pragma once

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/HudPanel.h"
#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "engine/input_script.h"
#include "io/input/InputSubsystem.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "tests/battle/TestBattle.h"
#include "tests/rig/UiRig.h"

// The HUD of a battle without server and models: twelve vehicles, of which the first is the player's, under any set of
// rules. Tests change the vehicles, raise BattleEvents and check the HUD.
//
//   HudRig hud(EBattleMode::EBattleModeKillCount);
//   hud.Vehicle(1).SetHp(500);
//   hud.Step(1);
//   EXPECT_EQ(hud.Text("VehicleHp"), "500");
//   hud.Look("status");   // screenshots
class HudRig : public UiRig {
public:
  // A spectator of a custom room watches the first vehicle instead of driving it.
  explicit HudRig(EBattleMode mode = EBattleMode::EBattleModeNormal, int vehicles = 12, bool guest = false)
      : UiRig(StageType_Arena,
              {Subsystem<InputSubsystem>("InputSubsystem"), Subsystem<VoiceChatSubSystem>("VoiceChatSubSystem")}) {
    ArenaMatch::Ins().BattleMode = ArenaMatch::Ins().OnlyBattleMode = mode;
    // The watched number 1 is the first vehicle of the loop below, where LocalPlayer is then false
    // for all.
    if (guest) {
      ArenaMatch::Ins().MatchMode = EMatchMode::EMatchModeCustom;
      GlobalDatas& player = GlobalDatas::Datas();
      player.IsLookBattle = player.CanLookEnemy = true;
      player.LookBattleRemote = 1;
    }
    Services::Ins().ShowBattleControls = &GameArenaManager::ShowArenaCanvas;
    // Has to be registered before the loop below creates vehicles of this type.
    VehicleClasses::Ins().make[EVehicleType::Vehicle_Razi] = [](const NewVehicle& made) {
      return std::make_shared<TestVehicle>(made);
    };
    arena.PreInitVehicleManager();
    // Odd numbers get camp 1, even ones camp 0: with twelve vehicles, 3, 5, 7, 9 and 11 are on the
    // side of the first.
    for (int id = 1; id <= vehicles; ++id) {
      const Ref<VehicleBase> made = arena.CreateRemoteVehicle({.VType = EVehicleType::Vehicle_Razi,
                                                               .ArenaCamp = id % 2,
                                                               .VehicleID = id,
                                                               .Name = "Player " + std::to_string(id),
                                                               .StdVehicleID = 12001,
                                                               .LocalPlayer = id == 1 && !guest,
                                                               .Race = mode == EBattleMode::EBattleModeRacingRazi});
      made->SetMaxHp(10000);
      made->SetHp(10000);
    }
    Step(0.3);
  }
  // Members outlive this body, so the screens go while arena still exists.
  ~HudRig() override { UISubsystem::ClearAllUI(); }

  // `id` runs from 1 to the constructor's `vehicles`; there is no vehicle 0.
  VehicleBase& Vehicle(int id) { return *arena.GetVehicle(id); }
  void Begin(float countdown = 0, float time = 600) {
    arena.OnArenaGameStart(countdown, time, -1);
    LockStepManager& engine = LockStepManager::Instance();
    // The only player joins before PrepareGame and reports the end of loading after it.
    engine.PlayOffline();
    engine.NewPlayerJoin();
    LockStepManager::SetMaxPlayerCount(1);
    engine.PrepareGame(0, 0, 50, 0);
    engine.NewPlayerLoadOver();
    Step(0.1);
  }
  void Play(const std::string& event, double seconds = 0.1) {
    engine::PlayInput(event);
    Step(seconds);
  }

  // Takes screenshots in three aspect ratios, as UiRig::Pictures does.
  void Look(const std::string& name, const std::function<void()>& show = {}) {
    Pictures(name, [&] {
      // Each run starts from a new HUD, so `show` comes last: what it opened earlier is cleared
      // here.
      UISubsystem::ClearAllUI();
      UISubsystem::PushUIPlugin<ArenaBattleUI>();
      Step(0.3);
      if (show) show();
    });
    // Pushes the HUD once more, so that the test can go on with it after the pictures.
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
    Step(0.3);
  }

  GameArenaManager arena;

protected:
  void Frame(double seconds) override {
    // Vehicles come first, so that the UI's frame finds them updated. Calls from UiRig's
    // constructor don't get here, as arena is constructed after the base.
    arena.UpdateVehicleManager();
    UiRig::Frame(seconds);
  }
};
