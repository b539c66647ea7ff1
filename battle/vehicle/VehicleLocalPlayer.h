#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/ForwardArrows.h"
#include "scene/camera/CameraFallow.h"

#include <memory>
#include <optional>

// The player behind the vehicle that they see the battle through: their own, or one that they watch. It owns the
// camera.
class VehicleLocalPlayer : public Tracked {
public:
  ~VehicleLocalPlayer() override;
  static VehicleLocalPlayer* LocalPlayer();  // null outside battles
  static Ref<VehicleBase> GetVehicle();      // the one that the camera follows
  // Degrees from the camera's way to the right, -180 to 180, as seen from the vehicle or from another place.
  static float DirectionOf(engine::Vec3 place, std::optional<engine::Vec3> from = {});

  void InitLocalPlayer(Ref<VehicleBase> Vehicle, bool bShowBattleUI, TFunctionCallback<bool> WatchViewChange);
  void DestoryLocalPlayer();
  void SwitchCameraTarget(Ref<VehicleBase> Vehicle);  // ends a spectator's free flight
  void Follow(const Ref<VehicleBase>& Vehicle);
  Ref<CameraFallow> GetCameraFallow() const { return camFollow_.get(); }

  // Through the scope and back; artillery looks from above instead. With `LerpUpdate` the view narrows little by
  // little.
  void DoCameraKickoff(bool LerpUpdate);
  void DoScrollCameraKickoff();  // when the player has come so near that they mean to, or far enough to leave it

  void PreUpdateLocalPlayer(float DeltaTime);  // before all vehicles: what the player does with theirs
  void PostUpdateLocalPlayer(float DeltaTime);
  void PreLateUpdateLocalPlayer(float DeltaTime);
  void PostLateUpdateLocalPlayer(float /*DeltaTime*/) {}

  // The buttons for sliding sideways.
  void OnShiftLeft(bool Shift) { shiftLeft_ = Shift; }
  void OnShiftRight(bool Shift) { shiftRight_ = Shift; }

private:
  void DoCameraTopview();
  void AddFloatingParticles();

  Ref<VehicleBase> vehicle_;
  std::unique_ptr<CameraFallow> camFollow_;
  Ref<engine::Node> floating_;  // snow, seeds or dust around the camera
  bool shiftLeft_ = false, shiftRight_ = false;
  ForwardArrows forwardArrows_;
  bool vehicleAliveFlag_ = false, vehicleDie_ = false;  // as seen last
};
