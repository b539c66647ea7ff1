#pragma once

#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/bullets/FlyingBullet.h"

// A guided missile. It accelerates, turns towards its target as long as that is in front of it, and flies straight once
// it has lost it. Against protected targets it explodes near them, or follows their decoys.
class TargetRocketBullet : public FlyingBullet {
public:
  void Fire(const BulletLaunch& launch) override;
  void UpdateBullet(float DeltaTime) override;
  void LateUpdateBullet(float DeltaTime) override;
  Ref<VehicleBase> TargetVehicle() const override { return mTargetVehicle; }

protected:
  virtual std::uint32_t GetBulletTargetLayer() const;
  virtual bool IsEnableBulletAutoAimToTarget() const;
  void TriggerBulletDestoryCallback() override;

private:
  engine::Vec3 Steer(engine::Vec3& aim) const;
  bool NearProtected(engine::Vec3 at, engine::Vec3 aim);
  void OnSelfDestory(engine::Vec3 at, float distance);
  void Warn() const;

  Ref<VehicleBase> mTargetVehicle;
  BulletRef mNewTarget;  // a decoy
  engine::Vec3 mDir, mPos, mTargetPos, mStartCamPos;
  engine::Vec3 mCachedBulletDir;                        // the way it flies now
  float mBulletMoveDistance = 0, mMaxMoveDistance = 0;  // flown; from the start to the aim point
  float mBulletSpeedAccT = 0;                           // s since the launch
};
