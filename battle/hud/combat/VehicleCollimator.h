#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/ui/label.h"

#include <array>

class BattlePropSkillBase;
class BattleSkillBase;
class VehicleCollimation;

// The crosshair of the vehicle that the camera follows, and the screen effects after hits and with few hit points.
class VehicleCollimator final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;
  void OnShow(bool shown) override;

private:
  void UpdateMarks(VehicleCollimation& aim, float seconds);
  void UpdateCircle(VehicleCollimation& aim, float seconds);
  void UpdateElevation();
  void UpdateDistance();
  void ShowLoading(std::size_t which, const BattleSkillBase* skill);
  const BattlePropSkillBase* Item() const;  // the racer's item that is being aimed
  void UpdateSkillState(const VehicleCollimation& aim);
  void ShowItem();
  void UpdateLock(const BattleSkillBase& skill);
  void ShowCorners(float locked, engine::Color color);  // locked: 0 to 1
  void UpdateBlood(float seconds);
  engine::Vec2 Units(engine::Vec3 pixel) const;  // from the middle of the screen

  Ref<VehicleBase> mVehicle;
  bool mLandsAtOnce = true;  // jump to the position for another vehicle, instead of moving there
  engine::Vec2 mFirePlace;   // of the gun's mark, units
  bool mStopped = false;     // something stands between the gun and the aimed enemy
  float mBlood = 0;          // strength of the screen effect after a hit, 0 to 1
  float mHeartTime = 0;      // s until the next heartbeat
  std::shared_ptr<const engine::Texture> mBloodTexture, mLowHpTexture;
  int mCachedDistance = -1;
  Ref<engine::Node> mCamera, mFire, mFirePos, mFacts, mLock, mConceal;
  Ref<engine::Sprite> mCircle, mFirePosSprite, mMark, mElevation, mRange;
  Ref<engine::Label> mDistance, mDistanceState, mAngle, mSkillCDState, mLockState, mWeaponState;
  struct Loading {
    Ref<engine::Label> time;
    Ref<engine::Sprite> ring;
  };
  std::array<Loading, 2> mLoading;  // guns that fire in turn are reloaded separately
  std::array<Ref<engine::Sprite>, 4> mCorners;
};
