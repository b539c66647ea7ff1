#pragma once

#include "battle/vehicle/VehicleBase.h"

// Drives the player's vehicle: input, camera, crosshair.
class VehicleLocalPlayer : public Tracked {
public:
  void InitLocalPlayer(Ref<VehicleBase> Vehicle, bool /*bShowBattleUI*/, TFunctionCallback<bool> /*WatchViewChange*/) {
    vehicle_ = Vehicle;
  }
  void DestoryLocalPlayer() { vehicle_ = {}; }
  void PreUpdateLocalPlayer(float /*dt*/) {}
  void PostUpdateLocalPlayer(float /*dt*/) {}
  void PreLateUpdateLocalPlayer(float /*dt*/) {}
  void PostLateUpdateLocalPlayer(float /*dt*/) {}

private:
  Ref<VehicleBase> vehicle_;
};
