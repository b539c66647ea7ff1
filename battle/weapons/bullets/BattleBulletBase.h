#pragma once

#include "battle/lockstep/FrameLogicOwner.h"
#include "battle/visual/VehicleVisual.h"
#include "battle/weapons/bullets/BulletValues.h"
#include "engine/node.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <cstdint>
#include <string>

class BattlePropSkillBase;
class BattleSkillBase;
class VehicleBase;
struct StdBullet;

// What a bullet hit.
enum class EHitType : std::int32_t {
  HitType_None,
  HitType_Ground,
  HitType_Water,
  HitType_Bunker,
  HitType_Tree,
  HitType_Vehicle,
  HitType_SelfDestory,
  HitType_RaceBox,
  HitType_Bunker_Buff
};
using enum EHitType;

struct HitEnity {
  EHitType HitType = HitType_None;
  Ref<VehicleBase> HitVehicle;
  EHitSide HitSide = EHitSide::HitSide_None;
  PROTO_ARENA_LOGIC::EHitPoint HitPart = PROTO_ARENA_LOGIC::eHitPoint_side;
  EHitArmor HitArmor = EHitArmor::HitArmor_front;
  engine::Vec3 HitPos, HitNormal = engine::kUp;
  float Distance = 0;  // flown, metres
  int TrapId = -1;     // of a race box or of cover that a buff broke

  // For the server: what was hit, and where on a vehicle.
  PROTO_ARENA_LOGIC::EHitTargetType TargetType() const;
  PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO Info() const;
};

// The parameters of a launch. Some kinds of bullets need only a part of them.
struct BulletLaunch {
  Ref<VehicleBase> Owner{};  // empty if no vehicle fired it
  Ref<VehicleWeapon> Weapon{};
  Ref<VehicleBase> Target{};    // of guided ones
  Ref<engine::Node> FirePos{};  // the muzzle, which continues to move
  engine::Vec3 Start{}, Dir = engine::kForward, TargetPos{};
};

// Called for every shot, for the tutorial.
struct BulletEnd {
  Ref<VehicleBase> shooter, target;  // the target: empty when it hit something else
  Ref<BattleSkillBase> skill;
};

// Base of everything that flies or lies in a battle: shells, missiles, mines, crates. BulletManager creates and reuses
// them.
//
//   if (const BulletRef bullet = BulletManager::Spawn(row.id)) {
//     bullet->BattleSkill = this;
//     bullet->Values = BulletValues(weapon);
//     bullet->Fire({.Owner = vehicle, .Weapon = weapon, .FirePos = muzzle, .Dir = way});
//   }
//
// Each client simulates its own; only the one that fired tells the server what was hit.
class BattleBulletBase : public Tracked, public FrameLogicOwner {
public:
  virtual void InitBullet(const StdBullet& row, Ref<engine::Node> model);  // once, when it is made
  virtual void Spawn();                                                    // it leaves the pool
  virtual void Fire(const BulletLaunch& launch) = 0;
  virtual void UpdateBullet(float /*DeltaTime*/) {}      // in the battle's time
  virtual void LateUpdateBullet(float /*DeltaTime*/) {}  // each drawn frame, to be shown there: none may end in it
  virtual void DestroyBullet();                          // back into the pool. A second call does nothing
  void Vanish();                                         // the same without an explosion
  virtual Ref<VehicleBase> TargetVehicle() const { return {}; }  // the target of a guided one

  BulletValues Values;
  float GetBulletSpeed() const { return std::max(0.1f, Values.Speed); }
  float GetBulletMaxDistance() const { return Values.MaxDistance * 1.05f; }

  Ref<BattleSkillBase> BattleSkill;          // what fired it; empty for what the server laid
  Ref<BattlePropSkillBase> BattlePropSkill;  // the same for a racer's item
  std::uint32_t BulletTriggerTime = 0;       // on the shooter's clock, ms
  int GetBulletGUID() const { return bulletGuid_; }
  void SetRemoteBulletGUID(int Guid) { bulletGuid_ = Guid; }  // the server's number for it
  bool IsAlive() const { return alive_; }
  const HitEnity& GetHitEnity() const { return mHitEnity; }
  const StdBullet* GetBulletType() const { return bulletType_; }
  const Ref<engine::Node>& GetGameObject() const { return gameObj_; }
  const Ref<VehicleBase>& BulletOwer() const { return owner_; }
  void ChangeOwner(const Ref<VehicleBase>& owner) { owner_ = owner; }
  const Ref<VehicleWeapon>& WeaponOwer() const { return weapon_; }
  std::uint32_t Use() const { return use_; }  // grows when it goes back: for BulletRef
  engine::Vec3 Position;

  // Flash and bang at a muzzle, or at a point. `PlayParticle`: with the flash.
  void PlayFireEffect(const Ref<engine::Node>& ParticlePos, engine::Vec3 Pos, bool PlayParticle);

  // ---- for the logic that moves it
  int GetLogicOwnerGUID() const override { return -1; }
  void SetFrameLogicOwnerParamF(FrameParam param, float value) override;
  bool IsLogicOwnerMoving() override { return true; }

protected:
  void TriggerBulletFireCallback();  // notifies the skill
  virtual void TriggerBulletDestoryCallback();
  void TriggerBulletHitFinishedCallback();                    // a guided one has hit for good
  void PlayExploredEffect(const std::string& particle = {});  // at the hit position; empty: the row's own particles
  // Whether an explosion here damages a vehicle at that height: not from below a bridge.
  bool IsInValidDamageHeight(engine::Vec3 HitPos, engine::Vec3 TargetPos) const;
  virtual float ValidDamageHeight() const { return 8; }
  void Launched(const BulletLaunch& launch) {
    owner_ = launch.Owner;
    weapon_ = launch.Weapon;
  }
  void AssumeFarHit(engine::Vec3 from, engine::Vec3 dir);  // until it hits something, a wall far away counts as hit
  void AssumeGroundHit(engine::Vec3 place);                // the ground there counts as hit

  HitEnity mHitEnity;
  float mDefaultBulletScale = 0;  // the model's, along its length

private:
  void HideModel();

  const StdBullet* bulletType_ = nullptr;
  Ref<engine::Node> gameObj_;
  std::vector<Ref<engine::Renderer>> body_;  // what is hidden while its smoke drifts on; empty if it leaves none
  Ref<VehicleBase> owner_;
  Ref<VehicleWeapon> weapon_;
  int bulletGuid_ = 0;
  std::uint32_t use_ = 0;
  bool alive_ = false;
};
