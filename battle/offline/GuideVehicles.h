#pragma once

#include "base/Callback.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/movement/MoveProcessor.h"
#include "battle/vehicle/VehicleBase.h"

// The vehicles of the tutorial battle, and their control. There is no server: vehicles that the script drives get the
// same orders as a player's.
class GuideVehicles : public Tracked {
public:
  explicit GuideVehicles(GameArenaManager& arena) : arena_(arena) {}

  static constexpr int kEnemy = 900001, kOwn = 900002;  // StdVehicle, StdArenaGuideDamage

  void CreateDamagedEffect();                             // what burns on the map
  void CreateBurnVehicle(VoidFunctionCallback finished);  // wrecks along the road
  void InitVehicle(VoidFunctionCallback finished);        // the player's; once it has its weapons
  // It exists at once, its model is loaded later.
  Ref<VehicleBase> CreateGuideVehicle(engine::Vec3 Pos, float Angle, float FireAngle);

  Ref<VehicleBase> SelfVehicler;

  // ---- what a driver or gunner would do
  static void Drive(VehicleBase& vehicle, EMovementOpeation op);  // ask each frame: it sends only what is new
  // Fires a weapon by its place at a point. False while the vehicle has none there.
  static bool TriggerSkill(VehicleBase& vehicle, int SkillIndex, engine::Vec3 at);
  // The player's view glides there, their gun follows.
  static void LookAt(VehicleBase& vehicle, engine::Vec3 at, float seconds);

private:
  Ref<VehicleBase> Create(NewVehicle made, int paint, TFunctionCallback<VehicleBase&> loaded,
                          VoidFunctionCallback failed);

  GameArenaManager& arena_;
  int VEHICLE_ID = 11000;  // of the next one
};
