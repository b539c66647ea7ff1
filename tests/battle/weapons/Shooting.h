#pragma once

#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "engine/render/camera.h"
#include "tests/battle/Driving.h"

// Tanks on flat ground, with a camera and a trigger.
struct Shooting : Driving {
  static constexpr float kGround = 10;
  Shooting() {
    Ground([](float, float) { return kGround; });
    const auto eye = Add("Main Camera", GameActor::LAYER_DEFAULT, {0, 20, -20});
    eye->tag = "MainCamera";
    eye->Add<engine::Camera>();
    arena->PostInitVehicleManager();
  }
  // Waits for the guns, which are loaded some frames after their vehicles.
  void Begin() {
    Driving::Begin();
    const auto armed = [](const auto& one) {
      return one.second->ActivedWeapon && one.second->ActivedWeapon->MainWeaponSkill();
    };
    for (int i = 0; i < 100 && !std::ranges::all_of(arena->GetAllVehicles(), armed); ++i) Step(0.05);
    ASSERT_TRUE(std::ranges::all_of(arena->GetAllVehicles(), armed));
  }
  static BattleSkillBase& Gun(const Ref<VehicleBase>& vehicle) { return *vehicle->ActivedWeapon->MainWeaponSkill(); }
  // A frame in which the player holds the trigger.
  void Hold(const Ref<VehicleBase>& vehicle, double time) {
    Gun(vehicle).OnClientStartSkill();
    Gun(vehicle).OnClientTriggerSkill();
    Step(time);
  }
};
