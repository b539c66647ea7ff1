#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "scene/camera/CameraFallow.h"

// The player behind the vehicle that he sees the battle through: his own, or one that he watches.
class VehicleLocalPlayer : public Tracked {
public:
  ~VehicleLocalPlayer() override;
  static VehicleLocalPlayer* LocalPlayer();  // null outside battles
  static Ref<VehicleBase> GetVehicle();      // the one that the camera follows

  void InitLocalPlayer(Ref<VehicleBase> Vehicle, bool bShowBattleUI, TFunctionCallback<bool> WatchViewChange);
  void DestoryLocalPlayer();
  void SwitchCameraTarget(Ref<VehicleBase> Vehicle);

  void PreUpdateLocalPlayer(float DeltaTime);  // before all vehicles: what the player does with his
  void PostUpdateLocalPlayer(float DeltaTime);
  void PreLateUpdateLocalPlayer(float /*DeltaTime*/) {}
  void PostLateUpdateLocalPlayer(float /*DeltaTime*/) {}

  // The buttons for sliding sideways.
  void OnShiftLeft(bool Shift) { bShiftLeft = Shift; }
  void OnShiftRight(bool Shift) { bShiftRight = Shift; }

private:
  Ref<VehicleBase> mVehicle;
  std::unique_ptr<CameraFallow> mCamFollow;
  bool bShiftLeft = false, bShiftRight = false;
};
