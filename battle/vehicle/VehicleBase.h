#pragma once

#include "battle/arena/NewVehicle.h"
#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/lockstep/SyncFrameActionBase.h"
#include "scene/camera/FollowedVehicle.h"

#include <vector>

// A vehicle of a battle, or the one in the showroom.
class VehicleBase : public FollowedVehicle, public FrameLogicOwner, public FrameActionOwner {
public:
  explicit VehicleBase(const NewVehicle& made) : mVehicleID(made.VehicleID), bLocalVehicle(made.LocalPlayer) {}
  virtual void DestoryVechicle() {}

  int GetVehicleID() const { return mVehicleID; }
  bool IsLocalVehicle() const { return bLocalVehicle; }
  int ArenaCamp = 0, TeamId = 0;
  bool IsLookBattleMode = false, CanLookEnemy = false;
  bool VehicleResLoadFinished = false;
  bool IsReadyForCamera() const override { return VehicleResLoadFinished; }
  virtual void ApplyEffect(int /*EffectID*/, Ref<engine::Node> /*Target*/) {}  // once, with its sound: a tree falls

  virtual void SetPosition(engine::Vec3 /*pos*/) {}
  virtual void SetAngle(float /*angle*/) {}      // heading; angles are degrees
  virtual void SetFireAngle(float /*angle*/) {}  // of the turret
  void SetInitFireAngle(float /*angle*/) {}
  void SetMaxHp(int /*maxHp*/) {}
  void SetHp(int /*hp*/) {}
  virtual void InitLocalHud(const std::string& /*name*/, int /*title*/) {}

  virtual std::vector<Ref<engine::Node>> GetCollisionGameObject() const { return {}; }
  virtual void SynVheicleStateImmediate(float /*cameraYawAngle*/) {}
  void UpdateLocalHudSort(int /*index*/) {}
  static bool VehicleSortFunc(const VehicleBase& /*a*/, const VehicleBase& /*b*/) { return false; }  // farther ones first

  // As owner of logics and actions.
  int GetLogicOwnerGUID() const override { return mVehicleID; }
  int GetActionOwnerGUID() const override { return mVehicleID; }
  FrameLogicOwner* GetFrameLogicOwner() override { return this; }
  bool IsLogicOwnerLocal() const override { return bLocalVehicle; }
  bool IsActionOwnerLocal() const override { return bLocalVehicle; }

private:
  int mVehicleID;
  bool bLocalVehicle;
};
