#pragma once

#include "battle/offline/GuideTaskUI.h"
#include "battle/offline/GuideVehicles.h"
#include "scene/effects/ParticleManager.h"

struct BulletEnd;

// The script of the tutorial battle. In each step an officer says a line, one control is enabled, and the script waits
// until the player has used it. ArenaGuideManage.cpp has the table of all steps.
//
//   script.SetGuidStep(ArenaGuideManage::kFirst);
//   script.PreUpdate();     // each frame, before the vehicles move
class ArenaGuideManage : public Tracked {
public:
  explicit ArenaGuideManage(GameArenaManager& arena) : Vehicles(arena) {}
  ~ArenaGuideManage() override;

  static constexpr int kFirst = 30003, kLast = 30040;
  void SetGuidStep(int step);
  int CurGuideStep() const { return curGuideStep_; }
  void PreUpdate(float seconds);
  void OnBulletDestory(BulletEnd bullet);

  GuideVehicles Vehicles;

private:
  struct Step;
  static const Step kSteps[];
  const Step& Current() const;
  void ExecuteNextGuide() { SetGuidStep(curGuideStep_ + 1); }
  void NextAfter(double seconds);  // unless the script has continued by then
  void Talk(int row, float delay);
  void Open(std::uint32_t gates);
  void SetGuidePause(bool pause);

  // ---- driving
  void DriveIn();
  void DrivingIn();
  void Arrived();
  void ShowTarget();
  void WaitForPush();
  void DriveThere();
  void TurnThere();
  void Stand();
  bool IsThere();
  void RunTo(engine::Vec3 target);

  // ---- the first enemy
  void FirstEnemy();
  void TakeCover();
  void FindEnemy();
  void TurnGun();
  void AimAtEnemy();
  void SecondWeapon();
  void TakeSecondWeapon();
  void LookThroughScope();
  void FirstWeapon();

  // ---- the second one
  void SecondEnemy();
  void MissileComes();
  void GetReady();
  void FireMissile();
  void Evade();
  void MissileOver();
  void NextShot();
  void FightAlone();
  void Patrol();

  // ---- the end
  void DriveOff();
  void DrivingOff();
  void End();

  static void ShowTask(const GuideTaskUI::Task& task);
  void LeaveScope();
  Ref<VehicleBase> Target(const BulletEnd& bullet);
  void Hurt(const BulletEnd& bullet);
  void Kill(const BulletEnd& bullet);
  VehicleBase& Own() const { return *Vehicles.SelfVehicler; }

  int curGuideStep_ = 0;
  float seconds_ = 0, stepTime_ = 0;  // of this frame; since the step began
  bool guidePause_ = false;
  engine::Vec3 runToTargetPos_, cachedOwnPos_;
  float runDistance_ = 30;
  engine::Vec3 lastPlace_;
  float driven_ = 0;  // metres since then
  Ref<VehicleBase> firstEnemy_, secondEnemy_;
  ParticleObjectRef targetEffect_;  // marks the place to drive to
  float accTime_ = 0;               // s since the enemy's last shot
  int bulletCount_ = 0;             // hits with the second weapon
  int blocked_ = 0;                 // shots of this step that met something else
  bool hit_ = false;                // the player was hit
  bool toLeft_ = true;              // the second enemy's way
  float wait_ = 0;                  // s that it waits at the end of its way
  float search_ = 0;                // s since the player aimed at it
};
