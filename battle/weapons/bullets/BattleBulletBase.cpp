/*
 * Carries a pooled bullet through its life, from being built to being handed back. InitBullet runs
 * once per model; Spawn then wipes the state of the last flight, the caller sets skill and values,
 * and the derived class's Fire and UpdateBullet do the flying. What it meets is kept in mHitEnity,
 * which the effects, the skill callbacks and the report to the server read. DestroyBullet ends the
 * flight, makes older references to it invalid and returns it to BulletManager. The skill
 * callbacks need the owner that Launched stores, so they come after it.
 */
#include "battle/weapons/bullets/BattleBulletBase.h"

#include "battle/lockstep/FrameLogicManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/DamageHeight.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/bullets/BulletUpdateLogic.h"
#include "battle/weapons/props/BattlePropSkillBase.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/event/MsgCommand.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/EffectRandom.h"
#include "engine/audio/source.h"
#include "engine/particles/system.h"
#include "engine/render/line.h"
#include "tables/rows_battle.h"

using engine::Vec3;

// MaxDistance takes the weapon's plain range; GetBulletMaxDistance adds 5 % to it, so a weapon
// that reaches 400 m lets its bullet fly 420 m. Values not listed here keep their defaults.
BulletValues::BulletValues(const VehicleWeapon& weapon)
    : Speed(weapon.BulletSpeed),
      MaxSpeed(weapon.BulletMaxSpeed),
      SpeedAccTime(weapon.BulletSpeedAccTime),
      AdjustSpeed(weapon.BulletAdjustSpeed),
      MaxDistance(weapon.FireDistanceMax),
      AimMissingAngle(weapon.MissileFollowAngle),
      AimMissingAngleAirAngleIncr(weapon.MissileFollowAngleAirAngleIncr),
      DamageRadius(weapon.WeaponDamageRadius),
      DamageCircleCount(weapon.WeaponDamageCircleCount),
      TriggerRadius(weapon.WeaponTriggerRadius) {}

// ---- HitEnity: what was hit

PROTO_ARENA_LOGIC::EHitTargetType HitEnity::TargetType() const {
  using namespace PROTO_ARENA_LOGIC;
  // Trees have no case of their own, so a hit on one is reported as EHitTargetTypeNone, the same
  // as no hit.
  switch (HitType) {
    case HitType_Ground: return EHitTargetTypeGround;
    case HitType_Water: return EHitTargetTypeWater;
    case HitType_Bunker: return EHitTargetTypeBunker;
    case HitType_Vehicle: return EHitTargetTypeVehicle;
    case HitType_SelfDestory: return EHitTargetTypeSelfDestory;
    case HitType_RaceBox: return EHitTargetTypeTrap;
    case HitType_Bunker_Buff: return EHitTargetTypeBreakable;
    default: return EHitTargetTypeNone;
  }
}

PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO HitEnity::Info() const {
  using namespace PROTO_ARENA_LOGIC;
  TCM_BULLET_HIT_INFO info;
  // All bits set stands for "no object": it remains for ground, water and plain cover. A TrapId
  // that was never found is -1 and converts to the same number.
  info.HitRemoteID = std::uint32_t(-1);
  info.HitPoint = eHitPoint_side;
  info.HitArmor = eHitArmor_left;
  if (HitVehicle) {
    info.HitRemoteID = std::uint32_t(HitVehicle->GetVehicleID());
    info.HitPoint = HitPart;
    info.HitArmor = PROTO_ARENA_LOGIC::EHitArmor(Num(HitArmor));
    info.HitParameter = std::uint32_t(Num(HitSide));
    if (const VehicleRace* race = HitVehicle->Race()) info.ranking = std::uint32_t(race->RaceRealRank());
  } else if (HitType == HitType_RaceBox || HitType == HitType_Bunker_Buff) {
    info.HitRemoteID = std::uint32_t(TrapId);
  }
  return info;
}

// ---- start and end

void BattleBulletBase::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  bulletType_ = &row;
  gameObj_ = model;
  mDefaultBulletScale = model->LocalScale().z;
  std::vector<Ref<engine::Renderer>> renderers;
  model->Collect(renderers, engine::Include::All);
  bool smokes = false;
  for (const auto& renderer : renderers) {
    renderer->casting = engine::ShadowCasting::Off;
    renderer->receivesShadow = false;
    const auto* particles = dynamic_cast<const engine::ParticleSystem*>(renderer.get());
    const bool trail = dynamic_cast<const engine::Trail*>(renderer.get());
    // A trail and particles that live in the world stay behind while the model flies on, so they
    // need time to fade after its end.
    smokes |= trail || (particles && particles->world);
    if (!particles && !trail) body_.push_back(renderer);
  }
  // An empty list tells HideModel that it can switch off the whole model at once.
  if (!smokes) body_.clear();
}

// A reused bullet still holds the skill, owner and values of its last flight, so all of them are
// cleared before the caller fills them in. The use count stays as it is: DestroyBullet has already
// raised it, and the new BulletRef is made with that number.
void BattleBulletBase::Spawn() {
  mHitEnity = {};
  bulletGuid_ = FRandom::RangedRandom(EffectRandom::Ins().random, 1, 1 << 30);
  BulletTriggerTime = 0;
  BattleSkill = nullptr;
  BattlePropSkill = nullptr;
  owner_ = nullptr;
  weapon_ = nullptr;
  Values = {};
  alive_ = true;
  gameObj_->SetActive(false);  // ends the smoke of its last flight
  gameObj_->SetActive(true);
  // HideModel may have switched these off one by one; activating the node doesn't bring them back.
  for (const auto& part : body_) part->SetEnabled(true);
}

// `dir` must have length 1, or the distance and the position wouldn't agree. Type, position and
// distance are replaced together; the normal stays.
void BattleBulletBase::AssumeFarHit(Vec3 from, Vec3 dir) {
  constexpr float kFar = 1000;  // metres
  mHitEnity.HitType = HitType_Bunker;
  mHitEnity.HitPos = from + dir * kFar;
  mHitEnity.Distance = kFar;
}

void BattleBulletBase::AssumeGroundHit(Vec3 place) {
  mHitEnity.HitType = HitType_Ground;
  mHitEnity.HitPos = place;
}

void BattleBulletBase::DestroyBullet() {
  // The flag is cleared before anything else, so a call that comes back here through the message
  // or the frame logic ends at once.
  if (!std::exchange(alive_, false)) return;
  if (StageSubsystem::IsGuideStage() && BattleSkill)
    StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Arean_BulletDestory),
                                        BulletEnd{owner_, mHitEnity.HitVehicle, BattleSkill});
  // From here on, each BulletRef of this flight yields null. It must precede HideModel, whose
  // timer remembers the new number.
  ++use_;
  if (auto* logic = FrameLogicManager::Instance().GetOwnerFrameLogicByType<BulletUpdateLogic>(*this))
    logic->OverLogic();
  if (gameObj_) HideModel();
  BulletManager::Destroy(*this);
}

// The smoke behind a missile doesn't vanish with it.
void BattleBulletBase::HideModel() {
  constexpr double kDrifts = 1.2;  // s
  // Without smoke nothing needs to outlive the hit.
  if (body_.empty()) return gameObj_->SetActive(false);
  for (const auto& part : body_) part->SetEnabled(false);
  // The node has to stay active, because deactivating it would end the smoke too. That is why the
  // sounds are stopped separately.
  engine::PlayParticles(*gameObj_, false);
  std::vector<Ref<engine::AudioSource>> sounds;
  gameObj_->Collect(sounds);
  for (const auto& sound : sounds) sound->Stop();
  // The bullet may fly again before the timer runs out. Say its use count is 5 when it is hidden:
  // if it is in flight again, alive_ is true; if that flight has ended too, the count is 6. In
  // both cases this timer does nothing, and the later one hides the model.
  TimerSubsystem::After(kDrifts, {*this, [this, use = use_] {
                                    if (!alive_ && use == use_ && gameObj_) gameObj_->SetActive(false);
                                  }});
}

// With HitType_None, PlayExploredEffect finds no row and shows nothing, and without a vehicle
// TriggerBulletHitFinishedCallback sends nothing. Both are set before DestroyBullet, since a
// derived class may call them there.
void BattleBulletBase::Vanish() {
  mHitEnity.HitType = HitType_None;
  mHitEnity.HitVehicle = nullptr;
  DestroyBullet();
}

// The frame logic moves the bullet through this call; `value` is the time step in seconds that
// UpdateBullet gets.
void BattleBulletBase::SetFrameLogicOwnerParamF(FrameParam param, float value) {
  if (param == FrameParam::BulletUpdate) UpdateBullet(value);
}

// ---- callbacks of the skill

void BattleBulletBase::TriggerBulletFireCallback() {
  // The two tests below are independent: a shooter that is both local and run by the AI gets both
  // callbacks.
  if (!owner_ || !BattleSkill) return;
  if (owner_->IsLocalVehicle()) BattleSkill->OnBulletSkillFireCallback(*this);
  if (owner_->IsAIController()) BattleSkill->OnAIBulletSkillFireCallback(*this);
}

void BattleBulletBase::TriggerBulletDestoryCallback() {
  // This comes before the test of the owner, so an item's skill hears of the end even if no
  // vehicle fired the bullet.
  if (BattlePropSkill) BattlePropSkill->OnBulletSkillDestoryCallback(*this);
  if (!owner_ || !BattleSkill) return;
  if (owner_->IsLocalVehicle() && BattleSkill->VehicleOwner()) BattleSkill->OnBulletSkillDestoryCallback(*this);
  if (owner_->IsAIController()) BattleSkill->OnAIBulletSkillDestroyCallback(*this);
}

void BattleBulletBase::TriggerBulletHitFinishedCallback() {
  // Hits on anything but a vehicle aren't reported here. Unlike in the callbacks above, only one
  // message is sent, and the AI's takes precedence.
  if (!owner_ || !BattleSkill || !mHitEnity.HitVehicle) return;
  const BattleSkillBase::HitInfos infos{mHitEnity.Info()};
  if (owner_->IsAIController())
    BattleSkill->SendToServerAIFinishSkill(infos);
  else if (owner_->IsLocalVehicle())
    BattleSkill->SendToServerFinishSkill(infos);
}

bool BattleBulletBase::IsInValidDamageHeight(Vec3 HitPos, Vec3 TargetPos) const {
  return IsInDamageHeight(HitPos, TargetPos, ValidDamageHeight());
}
